import type { OutboxItem } from '@/core/data/outbox'
import { daysBetween, monthDays } from '@/core/days'
import type { DayNumbers } from '@/features/health/day-numbers-store'
import { moodValence, VALENCE_COLOR, VALENCE_LABEL } from '@/features/moods/mood-rules'
import type { IconName } from '@/ui/icon'
import { storedNumbers } from '../diary/number-rules'
import { type GonePages, isPageGone } from '../gone-pages'
import type { KeptPage } from '../kept-pages'
import type { PageNumbers } from '../page-store'
import { waitingPages } from '../tab/journal-rules'

/** A day that has a page. */
export type YearDay = { date: string; mood: string | null; numbers: DayNumbers | null; prayed?: boolean }
export type YearDays = ReadonlyMap<string, YearDay>
/** The days that have a page; for water also those on which only glasses were counted. */
export type Year = { days: YearDays; water: YearDays; read: number }

/** Without the pages that were deleted since: what the phone kept of a year still has them. */
export function withoutDeleted({ days, water, read }: Year, gone: GonePages): Year {
  // Days that have glasses alone stay.
  const isLeft = ([date]: [string, YearDay]) => !days.has(date) || !isPageGone(gone, date, read)
  return { days: new Map([...days].filter(isLeft)), water: new Map([...water].filter(isLeft)), read }
}

type Written = { date: string; mood: string | null; numbers: PageNumbers }

/** With what was written on this phone. What that leaves open of a day's numbers stays as it is known. */
function withWritten({ days, water, read }: Year, pages: readonly Written[]): Year {
  const written = pages.map(({ date, mood, numbers: own }): [string, YearDay] => {
    const said = Object.fromEntries(Object.entries(own).filter(([, value]) => value !== null))
    return [date, { date, mood, numbers: { ...own, ...water.get(date)?.numbers, ...said, date } }]
  })
  return { days: new Map([...days, ...written]), water: new Map([...water, ...written]), read }
}

/** With the pages that were saved since the year was read: without a network it isn't read again. */
export function withSavedPages(known: Year, kept: readonly KeptPage[], gone: GonePages, year: number): Year {
  const since = kept.filter(
    ({ date, at }) => date.startsWith(`${year}-`) && at > known.read && !isPageGone(gone, date, at),
  )
  return withWritten(
    known,
    since.map(({ date, page }) => ({ date, mood: page.mood, numbers: storedNumbers(page.metrics) })),
  )
}

/** With the pages that wait on this phone to be sent. */
export function withWaitingPages(known: Year, outbox: readonly OutboxItem[], year: number): Year {
  const waiting = waitingPages(outbox).filter(({ key }) => key.startsWith(`${year}-`))
  return withWritten(
    known,
    waiting.map(({ key, data }) => ({ date: key, mood: data.page.mood, numbers: data.numbers })),
  )
}

/** A way of colouring the year. */
export type Lens = {
  key: 'mood' | 'sleep' | 'water' | 'screen' | 'friends' | 'prayed'
  label: string
  icon: IconName
  /** Palest first, by day and by night. Each colour reaches up to its bound, the last without end. */
  ramp: readonly string[]
  night: readonly string[]
  bounds: readonly number[]
  unit: string
  hint: string
}

const MOOD: Lens = {
  key: 'mood',
  label: 'Mood',
  icon: 'happy-outline',
  ramp: [],
  night: [],
  bounds: [],
  unit: '',
  hint: 'Each square is a day, coloured by how it felt.',
}

export const LENSES: readonly Lens[] = [
  MOOD,
  {
    key: 'sleep',
    label: 'Sleep',
    icon: 'moon-outline',
    ramp: ['#C9D6EE', '#9BB2DF', '#6E8ECB', '#4568AB'],
    night: ['#798791', '#697D96', '#546F97', '#3D5C92'],
    bounds: [5, 6.5, 8],
    unit: 'h',
    hint: 'Darker means more sleep. Under 5h is the palest square.',
  },
  {
    key: 'water',
    label: 'Water',
    icon: 'water-outline',
    ramp: ['#C7E5E6', '#96D0D2', '#63B6BA', '#3B939A'],
    night: ['#788F8C', '#668F8E', '#4C8B8C', '#357F84'],
    bounds: [1, 2, 3],
    unit: 'L',
    hint: 'Darker means more water. Under 1L is the palest square.',
  },
  {
    key: 'screen',
    label: 'Screen',
    icon: 'phone-portrait-outline',
    ramp: ['#EED9C4', '#E0B591', '#CE8E5F', '#AE6A3B'],
    night: ['#8E887A', '#947F66', '#976F4C', '#935E36'],
    bounds: [2, 4, 7],
    unit: 'h',
    hint: 'Chill plus work screen time. Darker means more hours on a screen.',
  },
  {
    key: 'friends',
    label: 'Friends',
    icon: 'people-outline',
    ramp: ['#E7D6EC', '#CDAFD8', '#AE87C0', '#8B60A2'],
    night: ['#8A8790', '#887B92', '#816A90', '#76568A'],
    bounds: [1, 2, 4],
    unit: 'h',
    hint: 'Darker means more time spent with people.',
  },
]

/** Offered to whoever notes their prayers. */
export const PRAYED: Lens = {
  key: 'prayed',
  label: 'Prayed',
  icon: 'sparkles-outline',
  ramp: ['#D9C79E'],
  night: ['#8E8366'],
  bounds: [],
  unit: '',
  hint: 'A marked square is a day you noted a prayer. Only you can see this.',
}

/** The days that have a page, with those on which a prayer was noted. */
export function withPrayed(days: YearDays, dates: readonly string[]): YearDays {
  const all = new Map(days)
  for (const date of dates) all.set(date, { mood: null, numbers: null, ...days.get(date), date, prayed: true })
  return all
}

type Paper = { isNight: boolean; lineStrong: string }

const rampOf = (lens: Lens, { isNight }: Paper) => (isNight ? lens.night : lens.ramp)

/** Time on a screen, at leisure and at work; null when neither was noted. */
export function screenHours({ screen_chill_hrs: chill, screen_work_hrs: work }: DayNumbers): number | null {
  return chill === null && work === null ? null : (chill ?? 0) + (work ?? 0)
}

export function lensValue(lens: Lens, { numbers }: YearDay): number | null {
  if (!numbers) return null
  if (lens.key === 'sleep') return numbers.sleep_hrs
  if (lens.key === 'water') return numbers.water_litres
  if (lens.key === 'screen') return screenHours(numbers)
  return lens.key === 'friends' ? numbers.friends_hrs : null
}

/** The colour of a day that has a page. */
export function cellColor(lens: Lens, day: YearDay, look: Paper): string {
  if (lens.key === 'mood') {
    const valence = moodValence(day.mood)
    return valence ? VALENCE_COLOR[valence] : look.lineStrong
  }
  if (lens.key === 'prayed') return (day.prayed && rampOf(lens, look)[0]) || look.lineStrong
  const value = lensValue(lens, day)
  if (value === null) return look.lineStrong
  const at = lens.bounds.findIndex((bound) => value < bound)
  return rampOf(lens, look).at(at) ?? look.lineStrong
}

/** What each colour stands for. */
export function legendOf(lens: Lens, look: Paper): { color: string; label: string }[] {
  const none = { color: look.lineStrong, label: lens.key === 'mood' ? 'no mood set' : 'not tracked' }
  if (lens.key === 'mood') {
    const felt = (['great', 'good', 'neutral', 'low', 'rough'] as const).map((valence) => ({
      color: VALENCE_COLOR[valence],
      label: VALENCE_LABEL[valence],
    }))
    return [...felt, none]
  }
  if (lens.key === 'prayed') {
    return [
      { color: rampOf(lens, look)[0] ?? '', label: 'a prayer noted' },
      { color: look.lineStrong, label: 'a page' },
    ]
  }
  const { bounds, unit } = lens
  const steps = rampOf(lens, look).map((color, at) => {
    if (at === 0) return { color, label: `under ${bounds[0]}${unit}` }
    const upTo = bounds[at]
    return { color, label: upTo === undefined ? `${bounds[at - 1]}${unit}+` : `${bounds[at - 1]} to ${upTo}${unit}` }
  })
  return [...steps, none]
}

/** The days in a row with a page, within the year. */
export function longestRun(days: YearDays): number {
  let [longest, run, last] = [0, 0, '']
  for (const date of [...days.keys()].sort()) {
    run = last && daysBetween(last, date) === 1 ? run + 1 : 1
    longest = Math.max(longest, run)
    last = date
  }
  return longest
}

/** The month with the most days that felt good, 0 to 11; the earlier of two, and null when there is none. */
export function brightestMonth(days: YearDays): number | null {
  const bright = Array.from({ length: 12 }, () => 0)
  for (const { date, mood } of days.values()) {
    const valence = moodValence(mood)
    const month = Number(date.slice(5, 7)) - 1
    if (valence === 'great' || valence === 'good') bright[month] = (bright[month] ?? 0) + 1
  }
  const most = Math.max(...bright)
  return most === 0 ? null : bright.indexOf(most)
}

/** The mean with one decimal place. */
export function averageOf(lens: Lens, days: YearDays): number | null {
  const values = [...days.values()].map((day) => lensValue(lens, day)).filter((value) => value !== null)
  if (values.length === 0) return null
  return Math.round((values.reduce((sum, value) => sum + value, 0) / values.length) * 10) / 10
}

/** How many of the year's days so far have a page, in per cent. Pages that were written ahead don't count yet. */
export function coverageOf(year: number, days: YearDays, today: string): number {
  const last = `${year}-12-31`
  const end = today < last ? today : last
  const passed = Math.max(1, daysBetween(`${year}-01-01`, end) + 1)
  const logged = [...days.keys()].filter((date) => date <= end).length
  return Math.round((logged / passed) * 100)
}

/** The days of a month of this year, 0 to 11. */
export const lengthOfMonth = (year: number, month: number): number =>
  Number(monthDays(`${year}-${String(month + 1).padStart(2, '0')}`).to.slice(8))

export const dateOf = (year: number, month: number, day: number): string =>
  [year, String(month + 1).padStart(2, '0'), String(day).padStart(2, '0')].join('-')
