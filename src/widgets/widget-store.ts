import { backend } from '@/core/data/backend'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { outboxOf } from '@/core/data/outbox'
import { createdDay, isoDay, sundayOf } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { habitCounts, habitRow } from '@/features/habit-rows/habit-today'
import { untick } from '@/features/habits/rule-ticks'
import { tickToday } from '@/features/habits/ticks-store'
import { loadRun } from '@/features/journal/run-store'
import { waitingPages } from '@/features/journal/tab/journal-rules'
import { addCheckin, type CheckinRow, listCheckins, waitingCheckins, withWaiting } from '@/features/moods/checkin-store'
import type { Mood } from '@/features/moods/mood-rules'
import { newestCheckin } from '@/features/moods/mood-signal-rules'
import { store } from '@/platform/store'
import type { DaySnapshot, WidgetSnapshot } from './snapshot-rules'

// Widgets run outside of any screen, mostly while the app is closed: each call reads the session and the store afresh.

/** Both belong to whoever is signed in: `core/data/phone-keys.ts` names them. */
const SNAPSHOT_KEY = 'wendlow.widgets.snapshot.v1'
const MOOD_KEY = 'wendlow.widgets.mood.v1'
/** "1" keeps names and moods off the home screen. */
export const PRIVATE_KEY = 'wendlow.widgets.private'

const SHOWN_HABITS = 4
const MOST_HABITS = 100
const SAME_TAP_MS = 60_000

export async function signedInUser(): Promise<string> {
  const { data } = await backend.auth.getSession()
  return data.session?.user.id ?? ''
}

async function readJson<T>(key: string): Promise<T | null> {
  try {
    return JSON.parse((await store.get(key)) ?? 'null')
  } catch {
    return null
  }
}

const isHidden = async (): Promise<boolean> => (await store.get(PRIVATE_KEY).catch(() => null)) === '1'

/** What was last drawn for the person who is signed in now. */
export async function cachedSnapshot(uid?: string): Promise<DaySnapshot | null> {
  const kept = await readJson<{ uid: string; snapshot: DaySnapshot }>(SNAPSHOT_KEY)
  return kept?.uid && kept.uid === (uid ?? (await signedInUser())) ? kept.snapshot : null
}

/** How things stand now. Without an answer, what this phone last knew of today. */
export async function loadWidgetData(): Promise<WidgetSnapshot> {
  const uid = await signedInUser().catch(() => null)
  if (uid === '') return { state: 'signedOut' }
  if (uid === null) return { state: 'unavailable' }
  const today = isoDay(new Date())
  const [hidden, found] = await Promise.all([isHidden(), readDay(uid, today).catch(() => null)])
  if (!found) {
    const kept = await cachedSnapshot(uid)
    return kept?.day === today ? { ...(await withQueued(uid, kept)), hidden } : { state: 'unavailable' }
  }
  const snapshot: DaySnapshot = { state: 'ok', day: today, ...found, hidden }
  store.set(SNAPSHOT_KEY, JSON.stringify({ uid, snapshot })).catch(() => {})
  return snapshot
}

/** A page and a mood that were written here since, and wait for a connection. */
async function withQueued(uid: string, day: DaySnapshot): Promise<DaySnapshot> {
  const items = await outboxOf(uid)
  const isQueued = !day.pageWritten && waitingPages(items).some(({ key }) => key === day.day)
  const mood = newestMood(waitingCheckins(items), day.day) ?? day.mood
  return { ...day, mood, ...(isQueued && { pageWritten: true, streak: day.streak + 1 }) }
}

const newestMood = (checkins: readonly CheckinRow[], day: string): string | null =>
  newestCheckin(checkins.filter(({ local_date }) => local_date === day))?.mood ?? null

async function readDay(uid: string, today: string): Promise<Omit<DaySnapshot, 'state' | 'day' | 'hidden'> | null> {
  const [run, habits, logs, checkins] = await Promise.all([
    loadRun(uid, today),
    backend
      .from('habits')
      .select('id, name, frequency, custom_days, created_at')
      .eq('user_id', uid)
      .is('archived_at', null)
      .order('sort_order')
      .limit(MOST_HABITS),
    backend
      .from('habit_logs')
      .select('habit_id, date, status')
      .eq('user_id', uid)
      .gte('date', sundayOf(today))
      .lte('date', today),
    listCheckins(uid, today),
  ])
  if (!run || habits.error || logs.error) return null
  const rows = habits.data.flatMap(({ id, name, frequency, custom_days, created_at }) => {
    const days = logs.data.filter(({ habit_id }) => habit_id === id)
    const habit = { id, name, frequency, customDays: custom_days, logs: days }
    return createdDay(created_at) <= today ? [habitRow(habit, today)] : []
  })
  const counts = habitCounts(rows)
  const offered = rows.filter((row) => habitCounts([row]).owed > 0)
  return {
    pageWritten: run.written,
    streak: run.days,
    habits: offered.slice(0, SHOWN_HABITS).map(({ habit: { id, name }, done }) => ({ id, name, done })),
    due: counts.owed,
    done: counts.done,
    mood: newestMood(withWaiting(checkins.rows, await outboxOf(uid)), today),
  }
}

/** Ticks a habit's today or takes the tick back, by the same road as the app's screens. */
export async function setHabit(habitId: string, done: boolean): Promise<boolean> {
  const uid = await signedInUser()
  const today = isoDay(new Date())
  if (!uid) return false
  return (await (done ? tickToday : untick)(uid, habitId, today)).state === 'ready'
}

const inTurn = oneAtATime()

/**
 * Saves a mood. A closed app answers a tap only after seconds, so that people tap again: within a minute that is the same
 * check-in.
 */
export async function setMood(mood: Mood): Promise<boolean> {
  const uid = await signedInUser()
  if (!uid) return false
  const id = await inTurn(() => tapId(uid, mood))
  const input = { mood, energy: null, tags: [], note: '', source: 'today' }
  return (await addCheckin(uid, input, id)).state === 'ready'
}

async function tapId(uid: string, mood: Mood): Promise<string> {
  const last = await readJson<{ uid: string; mood: string; id: string; at: number }>(MOOD_KEY)
  const since = Date.now() - (last?.at ?? 0)
  if (last?.uid === uid && last.mood === mood && since >= 0 && since < SAME_TAP_MS) return last.id
  const id = uuidv4()
  await store.set(MOOD_KEY, JSON.stringify({ uid, mood, id, at: Date.now() })).catch(() => {})
  return id
}
