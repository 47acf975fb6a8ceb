/**
 * Local calendar days, written "YYYY-MM-DD". Their arithmetic runs at noon UTC, where no change of the clocks can move a
 * day.
 */
export type DayPart = 'Morning' | 'Afternoon' | 'Evening' | 'Anytime'

export const DAY_PARTS: DayPart[] = ['Morning', 'Afternoon', 'Evening', 'Anytime']

/** A day without a change of the clocks. */
export const DAY_MS = 86_400_000

const two = (n: number) => String(n).padStart(2, '0')

function split(day: string): [year: number, month: number, date: number] {
  const [year = Number.NaN, month = 1, date = 1] = day.split('-').map(Number)
  return [year, month, date]
}

/** The local day of an instant. */
export const isoDay = (at: Date): string => `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())}`

export function shiftDay(day: string, days: number): string {
  const [year, month, date] = split(day)
  const noon = new Date(Date.UTC(year, month - 1, date + days, 12))
  return `${noon.getUTCFullYear()}-${two(noon.getUTCMonth() + 1)}-${two(noon.getUTCDate())}`
}

/** The text itself when it names a day of the calendar, else null. */
export function parseDay(text: string | null | undefined): string | null {
  return text && /^\d{4}-\d\d-\d\d$/.test(text) && shiftDay(text, 0) === text ? text : null
}

/** A local day's first instant and the next day's: filter with `from` included and `to` left out. */
export function dayWindow(day: string): { from: string; to: string } {
  const [year, month, date] = split(day)
  return {
    from: new Date(year, month - 1, date).toISOString(),
    to: new Date(year, month - 1, date + 1).toISOString(),
  }
}

export function partOf(at: string | null | undefined): DayPart {
  const hour = at ? new Date(at).getHours() : Number.NaN
  if (Number.isNaN(hour)) return 'Anytime'
  if (hour < 12) return 'Morning'
  return hour < 17 ? 'Afternoon' : 'Evening'
}

/** "9:05 am", or an empty text for what is no instant. */
export function clockTime(at: string): string {
  const time = new Date(at)
  const hour = time.getHours()
  if (Number.isNaN(hour)) return ''
  return `${hour % 12 || 12}:${two(time.getMinutes())} ${hour < 12 ? 'am' : 'pm'}`
}

/** A whole number with a comma between the thousands. */
export const grouped = (n: number): string => String(Math.round(n)).replace(/\B(?=(\d{3})+$)/g, ',')
