import { operate, type Person } from '../../backend/testing.ts'

/** The server dates rows by its own clock. This dates a table's by what they tell of: an expression over their columns. */
export async function dateRows(me: Person, table: string, instant: string, owner = 'user_id'): Promise<void> {
  const { supabaseUrl } = me.client as unknown as { supabaseUrl: string }
  await operate(`update ${table} set created_at = ${instant} where ${owner} = $1`, [me.id], supabaseUrl)
}

/** The same date so many years earlier; of a 29 February the day before it. */
export const yearsBefore = (day: string, years: number): string =>
  `${Number(day.slice(0, 4)) - years}${day.slice(4).replace('02-29', '02-28')}`

/** So many days after a day, or before it. */
export const shiftDay = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T12:00Z`) + days * 86_400_000).toISOString().slice(0, 10)

export const mondayOf = (day: string): string => shiftDay(day, -((new Date(`${day}T12:00Z`).getUTCDay() + 6) % 7))
