import { daysBetween, parseDay, shiftDay } from '@/core/days'
import { QUESTIONS, type RamadanQuestion, SPARE_QUESTIONS } from './questions'

// The month follows the person, not a calendar: countries and mosques begin and end it on different days.

export type RamadanYear = {
  hijriYear: number
  /** As the person confirmed it. */
  firstFastOn: string
  eidOn: string | null
}

export type Fasting = 'fasted' | 'not_today'

export type RamadanDay = {
  onDate: string
  fasting: Fasting | null
  /** Of this date's evening. */
  taraweeh: boolean
  quranPages: number | null
}

/** The evenings' questions wait until then. */
export const ASK_FROM_HOUR = 17
const ASK_EVENINGS = 3
const QADR_NIGHTS = [21, 23, 25, 27, 29]
const NEAR_DAYS = 60
const CHECK_DAYS = 3
const NOT_STARTED_DAYS = 30

const FIRST_YEAR = 1448
/** When the first fasts are expected, from that year on, by the calendar of Umm al-Qura. */
const EXPECTED = `
  2027-02-08 2028-01-28 2029-01-16 2030-01-05 2030-12-26 2031-12-16 2032-12-04 2033-11-23
  2034-11-12 2035-11-01 2036-10-21 2037-10-10 2038-09-30 2039-09-19 2040-09-08 2041-08-28
  2042-08-17 2043-08-06 2044-07-26 2045-07-16 2046-07-05 2047-06-25 2048-06-13 2049-06-02
  2050-05-22 2051-05-12 2052-04-30 2053-04-20 2054-04-09 2055-03-30 2056-03-18 2057-03-07
  2058-02-24 2059-02-14 2060-02-04 2061-01-23 2062-01-12 2063-01-01 2063-12-21 2064-12-10
  2065-11-29 2066-11-19 2067-11-09 2068-10-28 2069-10-17 2070-10-06 2071-09-25 2072-09-14
  2073-09-03 2074-08-24 2075-08-13 2076-08-01 2077-07-21
`
  .trim()
  .split(/\s+/)

export const expectedFirstFast = (hijriYear: number): string | null => EXPECTED[hijriYear - FIRST_YEAR] ?? null

/** The year whose Ramadan is expected within two months of a date. */
export function ramadanNear(date: string): { hijriYear: number; expected: string } | null {
  if (!parseDay(date)) return null
  const at = EXPECTED.findIndex((expected) => Math.abs(daysBetween(date, expected)) <= NEAR_DAYS)
  const expected = EXPECTED[at]
  return expected ? { hijriYear: FIRST_YEAR + at, expected } : null
}

/** 30 days until Eid is confirmed. */
export const monthLength = ({ firstFastOn, eidOn }: RamadanYear): number =>
  eidOn ? Math.min(30, Math.max(29, daysBetween(firstFastOn, eidOn))) : 30

export const eidOf = (year: RamadanYear): string => shiftDay(year.firstFastOn, monthLength(year))

/** The Ramadan that isn't over yet, as the person confirmed it, or else as it is expected. */
export function ramadanToCome(years: readonly RamadanYear[], today: string): RamadanYear | null {
  const all = EXPECTED.map((firstFastOn, at): RamadanYear => {
    const hijriYear = FIRST_YEAR + at
    return years.find((year) => year.hijriYear === hijriYear) ?? { hijriYear, firstFastOn, eidOn: null }
  })
  return all.find((year) => eidOf(year) > today) ?? null
}

function placeIn(year: RamadanYear, date: string, first: number): number | null {
  if (!parseDay(date) || !parseDay(year.firstFastOn)) return null
  const place = daysBetween(year.firstFastOn, date) + first
  return place >= 1 && place <= monthLength(year) ? place : null
}

/** Which day of fasting a date is. */
export const fastDayOn = (year: RamadanYear, date: string): number | null => placeIn(year, date, 1)

/** Which night begins on a date's evening: each comes before its day. */
export const nightOn = (year: RamadanYear, date: string): number | null => placeIn(year, date, 2)

export const nightDate = ({ firstFastOn }: RamadanYear, night: number): string => shiftDay(firstFastOn, night - 2)

/** From the eve until Eid, both with it. */
export const isShownOn = (year: RamadanYear, date: string): boolean =>
  parseDay(date) !== null &&
  parseDay(year.firstFastOn) !== null &&
  shiftDay(year.firstFastOn, -1) <= date &&
  date <= eidOf(year)

/** The person's year that a date belongs to; they come newest first. */
export const ramadanOf = (years: readonly RamadanYear[], date: string): RamadanYear | null =>
  years.find((year) => isShownOn(year, date)) ?? null

export function stripTitle(year: RamadanYear, date: string): string | null {
  const day = fastDayOn(year, date)
  if (day) return `Ramadan, day ${day}`
  if (date === shiftDay(year.firstFastOn, -1)) return 'Ramadan begins tomorrow'
  return date === eidOf(year) ? 'Eid mubarak' : null
}

// The moon and Eid -----------------------------------------------------------------------------------------------------

export function askingEvenings(hijriYear: number): string[] {
  const expected = expectedFirstFast(hijriYear)
  return expected ? Array.from({ length: ASK_EVENINGS }, (_, at) => shiftDay(expected, at - 1)) : []
}

type Asked = { date: string; hour: number; notYet: readonly string[] }

/** Whether to ask for the new moon. */
export const isMoonDue = (hijriYear: number, confirmed: boolean, { date, hour, notYet }: Asked): boolean =>
  !confirmed && hour >= ASK_FROM_HOUR && askingEvenings(hijriYear).includes(date) && !notYet.includes(date)

/** Nobody has answered in the evenings when it was asked. */
export function isNotStarted(hijriYear: number, confirmed: boolean, today: string): boolean {
  const expected = expectedFirstFast(hijriYear)
  const last = askingEvenings(hijriYear).at(-1)
  return !confirmed && !!expected && !!last && today > last && today <= shiftDay(expected, NOT_STARTED_DAYS)
}

/** A typed first fast that lies far from the expected one. */
export function needsCheck(hijriYear: number, firstFastOn: string): boolean {
  const expected = expectedFirstFast(hijriYear)
  return !!expected && parseDay(firstFastOn) !== null && Math.abs(daysBetween(expected, firstFastOn)) > CHECK_DAYS
}

/** Whether to ask for Eid, and whether it can be later still: the month has no 31st day. */
export function eidDue(year: RamadanYear, { date, hour, notYet }: Asked): { due: boolean; canWait: boolean } {
  const day = year.eidOn || hour < ASK_FROM_HOUR ? null : fastDayOn(year, date)
  const canWait = day === 29 && !notYet.includes(date)
  return { due: canWait || day === 30, canWait }
}

/** From the evening before Eid. */
export function isYourRamadanDue(year: RamadanYear, today: string, hour: number): boolean {
  const eid = eidOf(year)
  return today === eid || (hour >= ASK_FROM_HOUR && today === shiftDay(eid, -1))
}

// Questions ------------------------------------------------------------------------------------------------------------

export const isQadrNight = (night: number | null): boolean => night !== null && QADR_NIGHTS.includes(night)

export const QADR_WORDS = 'A night many people look for. Some stay up, some rest. Either is fine.'

/** On a hard day a light question stands in for one that touches loss. */
export function questionOfNight(night: number, heavy: boolean): RamadanQuestion | null {
  const question = QUESTIONS[night - 1] ?? null
  if (!heavy || !question?.tender) return question
  const tender = QUESTIONS.filter((one) => one.tender)
  return SPARE_QUESTIONS[tender.indexOf(question) % SPARE_QUESTIONS.length] ?? null
}

export type Asking = { night: number; question: RamadanQuestion; isEidMorning: boolean }

/** What a date asks. After 29 days the last question comes on the morning of Eid. */
export function questionOn(year: RamadanYear, date: string, heavy: boolean): Asking | null {
  const night = nightOn(year, date)
  const question = night && questionOfNight(night, heavy)
  if (question) return { night, question, isEidMorning: false }
  const last = QUESTIONS[29]
  if (!last || date !== year.eidOn || monthLength(year) !== 29) return null
  return { night: 30, question: last, isEidMorning: true }
}

/**
 * Nobody knew on the last evening that the month has 29 days: the question that comes on the morning of Eid was asked then, too.
 * Null on any other day.
 */
export const eveningBefore = (year: RamadanYear, date: string): string | null =>
  questionOn(year, date, false)?.isEidMorning ? shiftDay(date, -1) : null

export const questionById = (id: number): RamadanQuestion | null =>
  [...QUESTIONS, ...SPARE_QUESTIONS].find((question) => question.id === id) ?? null

// Words ----------------------------------------------------------------------------------------------------------------

type Marks = Pick<RamadanDay, 'fasting' | 'taraweeh' | 'quranPages'>

/** "Fasted, taraweeh, read 12 pages"; null for a day without any of it. */
export function ramadanLine({ fasting, taraweeh, quranPages }: Marks): string | null {
  const pages = quranPages ?? 0
  const parts = [
    fasting === 'fasted' && 'fasted',
    taraweeh && 'taraweeh',
    pages > 0 && `read ${pages} ${pages === 1 ? 'page' : 'pages'}`,
  ]
  const line = parts.filter(Boolean).join(', ')
  return line ? line.charAt(0).toUpperCase() + line.slice(1) : null
}

export function ramadanFigures(days: readonly RamadanDay[]): string[] {
  const pages = days.reduce((sum, { quranPages }) => sum + Math.max(0, quranPages ?? 0), 0)
  const figures: [string, number][] = [
    ['Quran pages', pages],
    ['Taraweeh nights', days.filter(({ taraweeh }) => taraweeh).length],
    ['Days you marked fasted', days.filter(({ fasting }) => fasting === 'fasted').length],
  ]
  return figures.filter(([, count]) => count > 0).map(([words, count]) => `${words}: ${count}`)
}
