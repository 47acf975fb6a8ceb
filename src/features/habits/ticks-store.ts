import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { createdDay, shiftDay } from '@/core/days'

/** One habit on one day: there is at most one row for both. */
export type HabitLogRow = Database['public']['Tables']['habit_logs']['Row']

/** What is said of a habit's day; null while it is open. */
export type DayStatus = 'done' | 'skipped' | null

/** A day as somebody writes it by hand. */
type DayWrite = Database['public']['Tables']['habit_logs']['Insert'] & { user_id: string }

/** How many days before today can still be set. */
export const BACKFILL_DAYS = 2

/** A tick and its way back follow each other. */
export const dayOf = (habitId: string, date: string) => `habit ${habitId} ${date}`

/**
 * Writes a habit's day over whatever stands there, as the person's own. A server that knows no rules gets it without
 * saying so.
 */
export async function writeDay(day: DayWrite): Promise<Answer<unknown>> {
  const write = (row: DayWrite) =>
    ask(backend.from('habit_logs').upsert(row, { onConflict: 'habit_id,date' }), isMissingSchema)
  return surely<unknown>(dayOf(day.habit_id, day.date), async () => {
    const saved = await write({ ...day, ticked_by_rule: false, rule_id: null })
    return saved.state === 'missing' ? write(day) : saved
  })
}

export const NOBODY = failed('refused', 'Nobody is signed in')

const writeToday = async (uid: string, habitId: string, day: string, status: string) =>
  uid ? writeDay({ habit_id: habitId, user_id: uid, date: day, status, note: null }) : NOBODY

export const tickToday = (uid: string, habitId: string, day: string): Promise<Answer<unknown>> =>
  writeToday(uid, habitId, day, 'done')

export const skipToday = (uid: string, habitId: string, day: string): Promise<Answer<unknown>> =>
  writeToday(uid, habitId, day, 'skipped')

/** What was said of a habit's day, such as why it was skipped; null also where that can't be read. */
export async function wordsOn(habitId: string, date: string): Promise<string | null> {
  const log = await ask(backend.from('habit_logs').select('note').match({ habit_id: habitId, date }).maybeSingle())
  return log.state === 'ready' ? (log.value?.note ?? null) : null
}

/** For whoever is in turn already. */
export const deleteDay = async (uid: string, habitId: string, date: string): Promise<Answer<unknown>> =>
  uid ? ask(backend.from('habit_logs').delete().match({ habit_id: habitId, user_id: uid, date })) : NOBODY

/** Opens a habit's day again, whatever stands there. */
export const clearDay = (uid: string, habitId: string, date: string): Promise<Answer<unknown>> =>
  surely(dayOf(habitId, date), () => deleteDay(uid, habitId, date))

/** The days before today that can still be set, newest first. */
export const backfillDates = (today: string): string[] =>
  Array.from({ length: BACKFILL_DAYS }, (_, n) => shiftDay(today, -n - 1))

/** Whether a day can still be set. With the habit's instant of creation, not the days before it. */
export const canBackfill = (day: string, today: string, createdAt?: string): boolean =>
  backfillDates(today).includes(day) && (!createdAt || day >= createdDay(createdAt))
