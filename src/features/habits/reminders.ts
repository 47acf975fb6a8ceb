import { backend } from '@/core/data/backend'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { isoDay, shiftDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { type Habit, loadHabitRows, loadLogs, localToday } from '@/features/habit-rows/habits-store'
import {
  askForReminders,
  cancelNudgeKeys,
  type EndNudge,
  layNudges,
  moveNudges,
  type NudgeWish,
} from '@/features/notifications/nudges'
import type { NoticeTap } from '@/platform/notifications'
import { store } from '@/platform/store'
import { type HabitExtras, loadHabitExtras } from './kinds-store'
import { type HabitReminderData, type HabitTime, instantOf, reminderDays } from './reminder-rules'

/** Buttons on reminders wait until it is settled what they write. */
export const HABIT_BUTTONS_READY = false
export const HABIT_CATEGORY = 'wendlow-habit'
export const DONE_ACTION = 'habit-done'
export const NOT_TODAY_ACTION = 'habit-not-today'

/** Times are kept on this phone alone. */
const timeKey = (habitId: string) => `wendlow:habit-remind:${habitId}`
const indexKey = (uid: string) => `wendlow:habit-remind:index:${uid}`

const inTurn = oneAtATime()
/** How many times were chosen: a habit that comes back from the archive has its own again before older reads are answered. */
let chosen = 0
const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []

/** Rejects when the phone can't read its store: what isn't known must neither be cancelled nor written over. */
async function readJson(key: string): Promise<unknown> {
  const text = await store.get(key)
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** The habits that have a reminder on this phone. */
const readIndex = async (uid: string): Promise<string[]> => texts(await readJson(indexKey(uid)))

/** Under which keys a person's times are kept. */
export const timeKeysOf = async (uid: string): Promise<string[]> =>
  (await readIndex(uid).catch((): string[] => [])).map(timeKey)

const writeIndex = (uid: string, ids: string[]): Promise<void> =>
  store.set(indexKey(uid), JSON.stringify([...new Set(ids)]))

const ignore = () => {}

export const loadHabitTime = (habitId: string): Promise<HabitTime | null> => readTime(habitId).catch(() => null)

async function readTime(habitId: string): Promise<HabitTime | null> {
  const { hour, minute } = ((await readJson(timeKey(habitId))) ?? {}) as Partial<HabitTime>
  return typeof hour === 'number' && typeof minute === 'number' ? { hour, minute } : null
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
      chosen += 1
      await store.set(timeKey(habitId), JSON.stringify({ hour, minute }))
      await writeIndex(uid, [...(await readIndex(uid)), habitId])
    })
  } catch {
    return 'failed'
  }
  // That asks the server for the habits, and nobody has to wait for it.
  void syncHabitReminders(uid)
  await moveNudges(`habit:${habitId}`, (at) => instantOf(isoDay(at), { hour, minute }))
  return 'ok'
}

/** Forgets a habit's time, with the reminders that it laid. */
export async function clearHabitTime(uid: string, habitId: string): Promise<void> {
  await inTurn(() => forget(uid, habitId)).catch(ignore)
  void syncHabitReminders(uid)
  await cancelNudgeKeys(`habit:${habitId}`)
}

async function forget(uid: string, habitId: string): Promise<void> {
  await store.remove(timeKey(habitId)).catch(ignore)
  const index = await readIndex(uid)
  await writeIndex(
    uid,
    index.filter((id) => id !== habitId),
  )
}

/** Lays every habit's reminders by what is ticked, skipped, paused and archived now. For nobody it takes them away. */
export const syncHabitReminders = (uid: string): Promise<unknown> => layNudges('habit:', (end) => remindersOf(uid, end))

async function remindersOf(uid: string, end: EndNudge): Promise<NudgeWish[] | null> {
  const before = chosen
  const index = uid ? await readIndex(uid).catch(() => null) : []
  if (!index) return null
  if (index.length === 0) return []
  const today = localToday()
  // This week's logs are enough, and those of the days to come.
  const [rows, logs, extras] = await Promise.all([
    loadHabitRows(uid),
    loadLogs(uid, shiftDay(today, -6)),
    loadHabitExtras(uid),
  ])
  // Of somebody else's habits the server shows none, which mustn't look as if they were gone.
  const { data } = await backend.auth.getSession()
  if (!rows || !logs || data.session?.user.id !== uid) return null
  // Nobody is reminded of a habit that may be paused.
  if (extras.state === 'failed') return null
  const habits = new Map(rows.rows.map((row) => [row.id, { ...row, logs: logs.get(row.id) ?? [] }]))
  const wishes: NudgeWish[] = []
  for (const habitId of index) {
    const habit = habits.get(habitId)
    const time = await readTime(habitId).catch(() => undefined)
    if (time === undefined) return null
    if (habit?.logs.some(({ date, status }) => date === today && status !== 'missed')) end(`habit:${habitId}`, today)
    if (!habit) await inTurn(async () => before === chosen && forget(uid, habitId)).catch(ignore)
    else if (time)
      wishes.push(...remindersFor(habit, extras.state === 'ready' ? extras.value.get(habitId) : undefined, time, today))
  }
  return wishes
}

const remindersFor = (habit: Habit, extras: HabitExtras | undefined, time: HabitTime, today: string): NudgeWish[] =>
  reminderDays(habit, extras, time, today, Date.now()).map((date) => {
    const { id: habitId, name } = habit
    const page = `/habit/${habitId}`
    const url = hasPath(page) ? page : '/habits'
    const data: HabitReminderData = { kind: 'habit', habitId, name, date, url }
    const body = habit.cue?.trim() || 'Ready when you are.'
    return {
      kind: 'habit',
      own: true,
      key: `habit:${habitId}`,
      at: instantOf(date, time),
      content: { title: name, body, data },
    }
  })

/** Whether reminders may carry buttons. */
export const ensureHabitCategory = async (): Promise<boolean> => HABIT_BUTTONS_READY

/** Whether a tap was on a reminder's button, and is dealt with. */
export const handleHabitResponse = async (_tap: NoticeTap): Promise<boolean> => HABIT_BUTTONS_READY
