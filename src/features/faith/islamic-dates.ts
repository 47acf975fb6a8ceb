import { daysBetween, parseDay, shiftDay, weekdayOf } from '@/core/days'
import type { RamadanYear } from './ramadan/ramadan-rules'

// The arithmetical Islamic calendar, bent to the person: in their own Ramadan it follows the days that they confirmed.

export type IslamicDate = { year: number; month: number; day: number }

export const ISLAMIC_MONTHS = [
  'Muharram',
  'Safar',
  'Rabi al-Awwal',
  'Rabi al-Thani',
  'Jumada al-Ula',
  'Jumada al-Akhirah',
  'Rajab',
  "Sha'ban",
  'Ramadan',
  'Shawwal',
  'Dhu al-Qadah',
  'Dhu al-Hijjah',
]
const SHABAN = 8
const RAMADAN = 9
const SHAWWAL = 10

const MARKS = {
  jumuah: "Jumu'ah",
  ramadan_first: 'Ramadan begins',
  qadr: 'A night many people look for',
  eid_fitr: 'Eid al-Fitr',
  eid_adha: 'Eid al-Adha',
  shab_e_barat: 'Shab-e-Barat',
}
export type MarkKey = keyof typeof MARKS

/** A day on which the two calendars are known to meet: 1 Muharram 1390. */
const ANCHOR = '1970-03-09'
/** Days from 1 Muharram 1 to the first day of a year. */
const daysBefore = (year: number) => (year - 1) * 354 + Math.floor((3 + 11 * year) / 30)
const FIRST = daysBefore(1390)
const daysBeforeMonth = (month: number) => Math.ceil(29.5 * (month - 1))

export function toIslamic(date: string): IslamicDate | null {
  const known = parseDay(date.slice(0, 10))
  if (!known) return null
  const since = daysBetween(ANCHOR, known) + FIRST
  const year = Math.floor((30 * since + 10646) / 10631)
  const inYear = since - daysBefore(year)
  const month = Math.min(12, Math.ceil((inYear - 29) / 29.5) + 1)
  return { year, month, day: inYear - daysBeforeMonth(month) + 1 }
}

export const fromIslamic = ({ year, month, day }: IslamicDate): string =>
  shiftDay(ANCHOR, daysBefore(year) + daysBeforeMonth(month) + day - 1 - FIRST)

export type DateOptions = {
  ramadan?: Pick<RamadanYear, 'hijriYear' | 'firstFastOn' | 'eidOn'> | null
  /** By how many days the moon is seen earlier or later where the person lives. */
  moonShift?: number
}

/** The person's own Ramadan that lies nearest to a date: the months around it follow that one. */
export function nearestRamadan(years: readonly RamadanYear[], date: string): RamadanYear | null {
  const distance = ({ firstFastOn }: RamadanYear) => Math.abs(daysBetween(firstFastOn, date))
  const [nearest = null] = [...years].sort((a, b) => distance(a) - distance(b))
  return nearest
}

/** The date as the person keeps it. */
export function islamicDate(date: string, { ramadan, moonShift = 0 }: DateOptions = {}): IslamicDate | null {
  const shift = Math.min(1, Math.max(-1, Math.round(Number(moonShift)) || 0))
  const usual = toIslamic(shiftDay(date, shift))
  const first = ramadan && parseDay(ramadan.firstFastOn)
  if (!usual || !first) return usual
  const year = ramadan.hijriYear
  const day = date.slice(0, 10)
  const eid = ramadan.eidOn && ramadan.eidOn > first ? ramadan.eidOn : shiftDay(first, 30)
  const sinceEid = daysBetween(eid, day)
  if (day >= first && day < eid) return { year, month: RAMADAN, day: Math.min(30, daysBetween(first, day) + 1) }
  if (sinceEid >= 0 && sinceEid <= 28) return { year, month: SHAWWAL, day: sinceEid + 1 }
  // Their month began later than the calendar's.
  const isEarly = day < first && daysBetween(day, first) <= 30 && usual.month === RAMADAN && usual.year === year
  return isEarly ? { year, month: SHABAN, day: 30 } : usual
}

export const islamicLabel = ({ year, month, day }: IslamicDate): string =>
  [day, ISLAMIC_MONTHS[month - 1], year].filter(Boolean).join(' ')

type MarkOptions = DateOptions & {
  jumuah?: boolean
  /** On a hard day nothing asks for more. */
  heavy?: boolean
  shabEBarat?: boolean
}

/** What is special about a day. */
export function islamicMarks(
  date: string,
  { jumuah = true, heavy = false, shabEBarat = false, ...options }: MarkOptions = {},
): { key: MarkKey; label: string }[] {
  const on = islamicDate(date, options)
  if (!on) return []
  const is = (month: number, ...days: number[]) => on.month === month && days.includes(on.day)
  const found: Record<MarkKey, boolean> = {
    jumuah: jumuah && isFriday(date),
    ramadan_first: is(RAMADAN, 1),
    // The evening before begins each.
    qadr: !heavy && is(RAMADAN, 20, 22, 24, 26, 28),
    eid_fitr: is(SHAWWAL, 1),
    eid_adha: is(12, 10),
    shab_e_barat: shabEBarat && is(SHABAN, 15),
  }
  return (Object.keys(MARKS) as MarkKey[]).filter((key) => found[key]).map((key) => ({ key, label: MARKS[key] }))
}

export const isFriday = (date: string): boolean => parseDay(date.slice(0, 10)) !== null && weekdayOf(date) === 5
