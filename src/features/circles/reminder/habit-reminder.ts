import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { isoDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { type EndNudge, layNudges, type NudgeWish } from '@/features/notifications/nudges'
import { store } from '@/platform/store'
import { circlePath } from '../circle-link'
import { loadMyCircles } from '../my-circles'
import { type Away, habitInSentence, reminderMoments } from './reminder-rules'

// Whoever wants is reminded of a circle's habit every day at a time of their own. The phone keeps the times.

export type HabitReminder = { on: boolean; hour: number; minute: number }

/** What its reminders say, and whether today needs one. */
export type CircleHabit = { name: string; habit: string; isDone: boolean }

export const HABIT_REMINDER_DEFAULT: HabitReminder = { on: false, hour: 20, minute: 0 }

const choiceKey = (uid: string, circleId: string) => `wendlow:circle:habit-reminder:${uid}:${circleId}`
/** The circles of which one is reminded. */
const indexKey = (uid: string) => `wendlow:circle:habit-reminder-on:${uid}`

const inTurn = oneAtATime()

/** Throws when the phone can't read it: what is laid and kept then stays. */
async function readJson(key: string): Promise<unknown> {
  const text = await store.get(key)
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

async function readIndex(uid: string): Promise<string[]> {
  const ids = await readJson(indexKey(uid))
  return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : []
}

const within = (value: unknown, most: number): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= most

export async function loadHabitReminder(uid: string, circleId: string): Promise<HabitReminder> {
  const { on, hour, minute } = ((await readJson(choiceKey(uid, circleId))) ?? {}) as Partial<HabitReminder>
  return {
    on: on === true,
    hour: within(hour, 23) ? hour : HABIT_REMINDER_DEFAULT.hour,
    minute: within(minute, 59) ? minute : HABIT_REMINDER_DEFAULT.minute,
  }
}

/**
 * Keeps the choice, and lays its reminders by what the person sees of the circle: they hold also without a connection. False when the
 * phone can't keep it. Ask for the permission first.
 */
export async function saveHabitReminder(
  uid: string,
  circleId: string,
  choice: HabitReminder,
  circle: CircleHabit,
): Promise<boolean> {
  try {
    await inTurn(() => keep(uid, circleId, choice))
  } catch {
    return false
  }
  await layNudges(keyOf(circleId), choice.on ? weekOf(circleId, choice, circle, isoDay(new Date())) : [])
  // The server also knows of days away, and nobody waits for its answers.
  void syncCircleReminders(uid)
  return true
}

async function keep(uid: string, circleId: string, choice: HabitReminder): Promise<void> {
  const others = (await readIndex(uid)).filter((id) => id !== circleId)
  await store.set(choiceKey(uid, circleId), JSON.stringify(choice))
  const ids = choice.on ? [...others, circleId] : others
  await (ids.length > 0 ? store.set(indexKey(uid), JSON.stringify(ids)) : store.remove(indexKey(uid)))
}

const keyOf = (circleId: string) => `circle:${circleId}`

function weekOf(
  circleId: string,
  choice: HabitReminder,
  { name, habit, isDone }: CircleHabit,
  today: string,
  away: readonly Away[] = [],
): NudgeWish[] {
  const chat = `/chat/${circleId}?kind=circle`
  const content = {
    title: name.trim() || 'Your circle',
    body: `Your habit today: ${habitInSentence(habit)}.`,
    data: { url: hasPath(chat) ? chat : circlePath(circleId) },
  }
  return reminderMoments(choice, today, isDone, away).map((at) => ({
    kind: 'circle',
    own: true,
    key: keyOf(circleId),
    at,
    content,
  }))
}

/**
 * Lays the reminders by what the circles keep now: after a change of habit they speak of the new one, and whoever is no
 * longer in a circle isn't reminded of it.
 */
export const syncCircleReminders = (uid: string): Promise<unknown> =>
  layNudges('circle:', (end) => remindersOf(uid, end))

async function remindersOf(uid: string, end: EndNudge): Promise<NudgeWish[] | null> {
  const index = uid ? await readIndex(uid) : []
  if (index.length === 0) return []
  const today = isoDay(new Date())
  const spans = backend.from('circle_away').select('circle_id, from_date, until_date').eq('user_id', uid)
  const [circles, away] = await Promise.all([
    loadMyCircles(today),
    ask(spans.or(`until_date.is.null,until_date.gte.${today}`)),
  ])
  // To somebody else the server shows none of them, which mustn't look as if one had left.
  const { data } = await backend.auth.getSession()
  if (circles.state !== 'ready' || away.state !== 'ready' || data.session?.user.id !== uid) return null

  const wishes: NudgeWish[] = []
  for (const circleId of index) {
    const choice = await loadHabitReminder(uid, circleId)
    const circle = circles.value.find(({ id }) => id === circleId)
    if (!circle) await inTurn(() => keep(uid, circleId, { ...choice, on: false })).catch(() => {})
    if (!circle?.habit || !choice.on) continue
    const { name, habit } = circle
    if (habit.mine) end(keyOf(circleId), today)
    const gone = away.value.filter(({ circle_id }) => circle_id === circleId)
    const spansHere = gone.map(({ from_date, until_date }) => ({ from: from_date, until: until_date }))
    wishes.push(...weekOf(circleId, choice, { name, habit: habit.name, isDone: habit.mine }, today, spansHere))
  }
  return wishes
}
