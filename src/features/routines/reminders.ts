import { isoDay, parseTime, shiftDay } from '@/core/days'
import { type EndNudge, layNudges, type NudgeWish } from '@/features/notifications/nudges'
import { noticePermission } from '@/platform/notifications'
import { awayOn, type RoutineAway, ramadanOn } from './away-rules'
import { ensureRoutineButtons, ROUTINE_CATEGORY, reminderData } from './notices'
import { type Routine, reminderBody, routineOnDay, stepsForDay } from './routine-rules'
import { loadRamadanTimes } from './routines-store'
import { isRunDone } from './today/card-rules'
import { knownTodayRoutines } from './today/today-store'

/** Today and the days after it for which reminders are laid. */
export const REMIND_DAYS_AHEAD = 14

type Times = { aways: readonly RoutineAway[]; ramadanAt: string | null; today: string; finished: boolean }

/** When a routine is reminded of, by day. A day without steps, on a break, or finished already has none. */
export function reminderTimes(routine: Routine, { aways, ramadanAt, today, finished }: Times) {
  const days = Array.from({ length: REMIND_DAYS_AHEAD }, (_, later) => shiftDay(today, later))
  return days.flatMap((day) => {
    const time = (ramadanOn(aways, day) && parseTime(ramadanAt)) || parseTime(routine.remindAt)
    const steps = stepsForDay(routine.steps, day).length
    const isOff = !routineOnDay(routine, day) || awayOn(aways, routine.id, day) || (finished && day === today)
    if (!time || steps === 0 || isOff) return []
    const at = new Date(`${day}T00:00:00`)
    at.setHours(time.hour, time.minute)
    return { at, steps }
  })
}

const keyOf = (routineId: string) => `routine:${routineId}`

/** Null where they can't be told. */
async function allReminders(uid: string, end?: EndNudge): Promise<NudgeWish[] | null> {
  if (!uid || !(await noticePermission()).granted) return []
  const today = isoDay(new Date())
  const [found, ramadan] = await Promise.all([knownTodayRoutines(uid, today), loadRamadanTimes(uid)])
  if (found.state !== 'ready') return found.state === 'missing' ? [] : null
  if (ramadan.state === 'failed') return null
  const { routines, aways, runs } = found.value
  const buttons = await ensureRoutineButtons()
  return routines.flatMap((routine) => {
    const { id, name, emoji } = routine
    const finished = runs.some((run) => run.routineId === id && isRunDone(routine, run, today))
    if (finished) end?.(keyOf(id), today)
    const times = reminderTimes(routine, {
      aways,
      ramadanAt: ramadan.state === 'ready' ? (ramadan.value[id] ?? null) : null,
      today,
      finished,
    })
    return times.map(
      ({ at, steps }): NudgeWish => ({
        kind: 'routine',
        own: true,
        key: keyOf(id),
        at,
        content: {
          title: emoji ? `${emoji} ${name}` : name,
          body: reminderBody(name, steps),
          data: reminderData(id),
          ...(buttons ? { categoryIdentifier: ROUTINE_CATEGORY } : {}),
        },
      }),
    )
  })
}

/**
 * Lays the reminders of every routine as they are now, and takes back all others: of routines that were put away, also on
 * another phone. While something can't be read, what is laid stays. For nobody it takes them all away.
 */
export const syncRoutineReminders = (uid: string): Promise<number> =>
  layNudges('routine:', (end) => allReminders(uid, end))

/** Lays those of a routine that was just saved. False where the phone takes none of them. */
export async function remindOf(uid: string, routineId: string): Promise<boolean> {
  if (!(await noticePermission()).granted) return false
  const now = new Date()
  const wishes = (await allReminders(uid))?.filter(({ key, at }) => key === keyOf(routineId) && at > now) ?? []
  return wishes.length === 0 || (await layNudges(keyOf(routineId), wishes)) > 0
}
