import type { PostgrestError } from '@supabase/supabase-js'
import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing'

// The numbers that a person notes beside a diary page. Everybody who needs them reads them here.

export const DAY_NUMBER_KEYS = [
  'weight_kg',
  'calories',
  'sleep_hrs',
  'water_litres',
  'sleep_at',
  'wake_at',
  'screen_chill_hrs',
  'screen_work_hrs',
  'friends_hrs',
] as const

export type DayNumberKey = (typeof DAY_NUMBER_KEYS)[number]

/** Bedtime and waking are texts like "23:30". */
type ClockKey = 'sleep_at' | 'wake_at'
export type DayNumbers = {
  date: string
  /** When the page was last written whose numbers these are; an older server doesn't say. */
  updated_at?: string
} & { [K in DayNumberKey]: (K extends ClockKey ? string : number) | null }

/** The backend's own error, so that callers can tell a lost connection. */
export type ReadError = Pick<PostgrestError, 'message' | 'code'> | null

const isClock = (key: DayNumberKey): key is ClockKey => key === 'sleep_at' || key === 'wake_at'

function readRow(row: Record<string, unknown>): DayNumbers {
  const values = DAY_NUMBER_KEYS.map((key) => {
    const value = row[key]
    if (value === null || value === undefined || value === '') return [key, null]
    if (isClock(key)) return [key, String(value)]
    const number = Number(value)
    return [key, Number.isFinite(number) ? number : null]
  })
  const written = typeof row.updated_at === 'string' ? { updated_at: row.updated_at } : {}
  return { date: String(row.date ?? ''), ...written, ...Object.fromEntries(values) }
}

/** What the two ways to ask have in common. */
// biome-ignore lint/suspicious/noExplicitAny: the client's builders differ in type, not in use
type Query = any
type Shape = (query: Query) => Query

/** Once the procedure has answered, the server has it, and what it refuses is a real failure. */
let procedureAnswered = false

async function read(uid: string, from: string | null, to: string | null, shape: Shape = (query) => query) {
  const answer = ({ data, error }: { data: unknown; error: ReadError }): { rows: DayNumbers[]; error: ReadError } =>
    error ? { rows: [], error } : { rows: Array.isArray(data) ? data.map(readRow) : [], error: null }
  try {
    const called = await shape(backend.rpc('my_day_numbers', { _from: from, _to: to }))
    if (!called.error) procedureAnswered = true
    if (procedureAnswered || !isMissing(called.error)) return answer(called)

    let rows = backend
      .from('journal_entries')
      .select(`date, updated_at, ${DAY_NUMBER_KEYS.join(', ')}`)
      .eq('user_id', uid)
    if (from) rows = rows.gte('date', from)
    if (to) rows = rows.lte('date', to)
    return answer(await shape(rows))
  } catch (error) {
    return answer({ data: null, error: { code: '', message: error instanceof Error ? error.message : String(error) } })
  }
}

/** The numbers between two days, both included; null leaves a side open. */
export const loadDayNumbers = (uid: string, from: string | null, to: string | null) => read(uid, from, to)

export async function loadDayNumbersOn(
  uid: string,
  date: string,
): Promise<{ row: DayNumbers | null; error: ReadError }> {
  const { rows, error } = await read(uid, date, date)
  return { row: rows.find((row) => row.date === date) ?? null, error }
}

export async function latestWeightKg(uid: string): Promise<{ weightKg: number | null; error: ReadError }> {
  const { rows, error } = await read(uid, null, null, (query) =>
    query.not('weight_kg', 'is', null).order('date', { ascending: false }).limit(1),
  )
  const kg = rows[0]?.weight_kg ?? 0
  return { weightKg: kg > 0 ? kg : null, error }
}

export const emptyNumbers = (date: string): DayNumbers => readRow({ date })

export const byDate = (rows: DayNumbers[]): Map<string, DayNumbers> => new Map(rows.map((row) => [row.date, row]))
