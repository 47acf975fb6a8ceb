import { backend } from '@/core/data/backend'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { type Habit, loadHabitRows, loadLogs, localToday } from '@/features/growth/growth-store'
import { addDays } from '@/features/growth/streak-rules'
import { askForReminders } from '@/features/notifications/nudges'
import { quietRequest } from '@/features/notifications/quiet-filter'
import { cancelNotice, layNotice, type NoticeTap } from '@/platform/notifications'
import { store } from '@/platform/store'
import { type HabitExtras, loadHabitExtras } from './kinds-store'
import { type HabitReminderData, type HabitTime, instantOf, reminderDays } from './reminder-rules'

/** Buttons on reminders wait until it is settled what they write. */
export const HABIT_BUTTONS_READY = false
export const HABIT_CATEGORY = 'wendlow-habit'
export const DONE_ACTION = 'habit-done'
export const NOT_TODAY_ACTION = 'habit-not-today'

/** Times are kept on this phone alone. `ids` names the notifications that were laid last. */
type StoredHabitTime = HabitTime & { ids: string[] }

const timeKey = (habitId: string) => `wendlow:habit-remind:${habitId}`
const indexKey = (uid: string) => `wendlow:habit-remind:index:${uid}`

const inTurn = oneAtATime()
const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []

async function readJson(key: string): Promise<unknown> {
  try {
    return JSON.parse((await store.get(key)) ?? 'null')
  } catch {
    return null
  }
}

/** The habits that have a reminder on this phone. */
const readIndex = async (uid: string): Promise<string[]> => texts(await readJson(indexKey(uid)))

const writeIndex = (uid: string, ids: string[]): Promise<void> =>
  store.set(indexKey(uid), JSON.stringify([...new Set(ids)]))

async function readStored(habitId: string): Promise<StoredHabitTime | null> {
  const { hour, minute, ids } = ((await readJson(timeKey(habitId))) ?? {}) as Partial<StoredHabitTime>
  if (typeof hour !== 'number' || typeof minute !== 'number') return null
  return { hour, minute, ids: texts(ids) }
}

const writeStored = (habitId: string, stored: StoredHabitTime): Promise<void> =>
  store.set(timeKey(habitId), JSON.stringify(stored))

const ignore = () => {}

async function cancelAll(ids: string[]): Promise<void> {
  for (const id of ids) await cancelNotice(id).catch(ignore)
}

export async function loadHabitTime(habitId: string): Promise<HabitTime | null> {
  const stored = await readStored(habitId)
  return stored && { hour: stored.hour, minute: stored.minute }
}

/** Reminds of a habit daily at a time. "denied": notifications are off for the app. */
export async function setHabitTime(
  uid: string,
  habitId: string,
  { hour, minute }: HabitTime,
): Promise<'ok' | 'denied' | 'failed'> {
  if (!uid) return 'failed'
  if (!(await askForReminders())) return 'denied'
  try {
    await inTurn(async () => {
      const ids = (await readStored(habitId))?.ids ?? []
      await writeStored(habitId, { hour, minute, ids })
      await writeIndex(uid, [...(await readIndex(uid)), habitId])
    })
  } catch {
    return 'failed'
  }
  await syncHabitReminders(uid)
  return 'ok'
}

export const clearHabitTime = (uid: string, habitId: string): Promise<void> =>
  inTurn(() => clearNow(uid, habitId)).catch(ignore)

async function clearNow(uid: string, habitId: string): Promise<void> {
  await cancelAll((await readStored(habitId))?.ids ?? [])
  await store.remove(timeKey(habitId)).catch(ignore)
  const index = await readIndex(uid)
  await writeIndex(
    uid,
    index.filter((id) => id !== habitId),
  ).catch(ignore)
}

let waiting: { uid: string; run: Promise<void> } | null = null

/**
 * Lays every reminder of this phone anew, by what is ticked, skipped, paused and archived now. Call it after such a
 * write, and don't wait for it: many calls in a row cost one more run at most.
 */
export function syncHabitReminders(uid: string): Promise<void> {
  if (!uid) return Promise.resolve()
  if (waiting?.uid === uid) return waiting.run
  const run = inTurn(() => {
    if (waiting?.run === run) waiting = null
    return sync(uid)
  }).catch(ignore)
  waiting = { uid, run }
  return run
}

async function sync(uid: string): Promise<void> {
  const index = await readIndex(uid)
  if (index.length === 0) return
  const today = localToday()
  // This week's logs are enough, and those of the days to come.
  const [rows, logs, extras] = await Promise.all([
    loadHabitRows(uid),
    loadLogs(uid, addDays(today, -6)),
    loadHabitExtras(uid),
  ])
  // Of somebody else's habits the server shows none, which mustn't look as if they were gone.
  const { data } = await backend.auth.getSession()
  if (!rows || !logs || data.session?.user.id !== uid) return
  const habits = new Map(rows.rows.map((row) => [row.id, { ...row, logs: logs.get(row.id) ?? [] }]))
  for (const habitId of index) {
    const stored = await readStored(habitId)
    if (!stored) continue
    const habit = habits.get(habitId)
    if (!habit) {
      await clearNow(uid, habitId)
      continue
    }
    await cancelAll(stored.ids)
    const ids = await arm(habit, extras.state === 'ok' ? extras.byId.get(habitId) : undefined, stored, today)
    await writeStored(habitId, { ...stored, ids }).catch(ignore)
  }
}

/** Lays a habit's reminders and answers their identifiers. One that can't be laid is left out. */
async function arm(habit: Habit, extras: HabitExtras | undefined, time: HabitTime, today: string): Promise<string[]> {
  const categoryIdentifier = (await ensureHabitCategory()) ? HABIT_CATEGORY : undefined
  const ids: string[] = []
  for (const date of reminderDays(habit, extras, time, today, Date.now())) {
    const data: HabitReminderData = {
      kind: 'habit',
      habitId: habit.id,
      name: habit.name,
      date,
      url: `/habit/${habit.id}`,
    }
    const body = habit.cue?.trim() || 'Ready when you are.'
    try {
      const request = await quietRequest({
        identifier: `habit:${habit.id}:${date}`,
        content: { title: habit.name, body, data, categoryIdentifier },
        trigger: { date: instantOf(date, time) },
      })
      ids.push(await layNotice(request))
    } catch {
      // The other days are still laid.
    }
  }
  return ids
}

/** Whether reminders may carry buttons. */
export const ensureHabitCategory = async (): Promise<boolean> => HABIT_BUTTONS_READY

/** Whether a tap was on a reminder's button, and is dealt with. */
export const handleHabitResponse = async (_tap: NoticeTap): Promise<boolean> => HABIT_BUTTONS_READY
