import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { createdDay } from '@/core/days'
import { addDays, isDue, scheduleFrom } from '@/features/growth/streak-rules'

/** One habit on one day: there is at most one row for both. */
export type HabitLogRow = Database['public']['Tables']['habit_logs']['Row']

/** What is said of a habit's day; null while it is open. */
export type DayStatus = 'done' | 'skipped' | null

/** A day as somebody writes it by hand. */
type DayWrite = Database['public']['Tables']['habit_logs']['Insert'] & { user_id: string }

/** How many days before today can still be set. */
export const BACKFILL_DAYS = 2
const MOST_HABITS = 100
const AFTER_WRITING = /^\s*after i write(?!\w)/i

/**
 * Writes a habit's day over whatever stands there, as the person's own. A server that knows no rules gets it without
 * saying so.
 */
export async function writeDay(day: DayWrite): Promise<boolean> {
  const write = (row: DayWrite) => backend.from('habit_logs').upsert(row, { onConflict: 'habit_id,date' })
  const { error } = await write({ ...day, ticked_by_rule: false, rule_id: null })
  if (!isMissingSchema(error)) return !error
  return !(await write(day)).error
}

async function clearDay(uid: string, habitId: string, date: string): Promise<boolean> {
  const { error } = await backend
    .from('habit_logs')
    .delete()
    .eq('habit_id', habitId)
    .eq('user_id', uid)
    .eq('date', date)
  return !error
}

const writeToday = async (uid: string, habitId: string, day: string, status: string) =>
  uid !== '' && writeDay({ habit_id: habitId, user_id: uid, date: day, status, note: null })

export const tickToday = (uid: string, habitId: string, day: string): Promise<boolean> =>
  writeToday(uid, habitId, day, 'done')

export const skipToday = (uid: string, habitId: string, day: string): Promise<boolean> =>
  writeToday(uid, habitId, day, 'skipped')

export const clearToday = async (uid: string, habitId: string, day: string): Promise<boolean> =>
  uid !== '' && clearDay(uid, habitId, day)

/** The days before today that can still be set, newest first. */
export const backfillDates = (today: string): string[] =>
  Array.from({ length: BACKFILL_DAYS }, (_, n) => addDays(today, -n - 1))

/** Whether a day can still be set. With the habit's instant of creation, not the days before it. */
export const canBackfill = (day: string, today: string, createdAt?: string): boolean =>
  backfillDates(today).includes(day) && (!createdAt || day >= createdDay(createdAt))

type PastDay = { uid: string; habitId: string; date: string; status: DayStatus; today: string }

/** Sets one of the days before today, or clears it with the status null. */
export async function setPastStatus({ uid, habitId, date, status, today }: PastDay): Promise<boolean> {
  if (!uid || !canBackfill(date, today)) return false
  if (status === null) return clearDay(uid, habitId, date)
  return writeDay({
    habit_id: habitId,
    user_id: uid,
    date,
    status,
    note: null,
    completed_at: new Date().toISOString(),
  })
}

export type OpenHabit = { id: string; name: string; icon: string | null }

async function habitsLoggedOn(uid: string, day: string): Promise<Set<string> | null> {
  const { data, error } = await backend.from('habit_logs').select('habit_id').eq('user_id', uid).eq('date', day)
  return error ? null : new Set(data.map(({ habit_id }) => habit_id))
}

/** The habits that yesterday asked for and that were left open. */
export async function loadOpenYesterday(uid: string, today: string): Promise<OpenHabit[] | null> {
  if (!uid) return null
  const yesterday = addDays(today, -1)
  const [{ data: habits }, logged] = await Promise.all([
    backend
      .from('habits')
      .select('id, name, icon, frequency, custom_days, created_at, archived_at')
      .eq('user_id', uid)
      .is('archived_at', null)
      .order('sort_order')
      .limit(MOST_HABITS),
    habitsLoggedOn(uid, yesterday),
  ])
  if (!habits || !logged) return null
  return habits
    .filter(({ id, frequency, custom_days, created_at }) => {
      const schedule = scheduleFrom(frequency, custom_days)
      const open = !logged.has(id) && createdDay(created_at) <= yesterday
      return open && schedule.kind !== 'weekly' && isDue(schedule, yesterday)
    })
    .map(({ id, name, icon }) => ({ id, name, icon }))
}

/** The habits planned for after today's page ("After I write …") that are still open. */
export async function loadAfterPageHabits(uid: string, today: string): Promise<OpenHabit[] | null> {
  if (!uid) return null
  const [{ data: habits }, logged] = await Promise.all([
    backend
      .from('habits')
      .select('id, name, icon, frequency, custom_days, cue')
      .eq('user_id', uid)
      .is('archived_at', null)
      .not('cue', 'is', null)
      .order('sort_order')
      .limit(MOST_HABITS),
    habitsLoggedOn(uid, today),
  ])
  if (!habits || !logged) return null
  return habits
    .filter(
      ({ id, frequency, custom_days, cue }) =>
        !logged.has(id) && AFTER_WRITING.test(cue ?? '') && isDue(scheduleFrom(frequency, custom_days), today),
    )
    .map(({ id, name, icon }) => ({ id, name, icon }))
}
