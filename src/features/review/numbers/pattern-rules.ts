import { shiftDay } from '@/core/days'
import { type MoodValence, moodValence } from '@/features/moods/mood-rules'

/** A day with a page, a check-in or numbers. */
export type PatternDay = {
  date: string
  hasPage: boolean
  checkins: number
  /** How its moods were on the whole, from 1 for rough to 5 for great. */
  score: number | null
  sleepHrs: number | null
  waterLitres: number | null
  friendsHrs: number | null
  chillScreenHrs: number | null
  /** Of all its check-ins, repeats included. */
  tags: string[]
}

export type Pattern = {
  key: string
  text: string
  detail: string
  /** With it the mood was better. */
  better: boolean
  difference: number
  withDays: number
  withoutDays: number
}

type Factor = {
  key: string
  /** Null: the day doesn't say. */
  has: (day: PatternDay) => boolean | null
  /** Begins the sentence. */
  when: string
}

export const PATTERN_WINDOW_DAYS = 90
/** So many days with something, and as many without it, make a pattern. */
export const MIN_DAYS = 3
const MIN_DIFFERENCE = 0.5
const MOST = 5

const MOOD_SCORES: Record<MoodValence, number> = { great: 5, good: 4, neutral: 3, low: 2, rough: 1 }
const MOOD_WORDS = ['rough', 'low', 'okay', 'good', 'great'] as const

const mean = (values: number[]): number | null =>
  values.length > 0 ? values.reduce((sum, value) => sum + value, 0) / values.length : null

const known = <T>(values: (T | null)[]): T[] => values.filter((value): value is T & {} => value !== null)

export function dayScore(moods: (string | null | undefined)[]): number | null {
  const valences = known(moods.map((mood) => moodValence(mood)))
  return mean(valences.map((valence) => MOOD_SCORES[valence]))
}

const atLeast = (value: number | null, least: number) => (value === null ? null : value >= least)

const FACTORS: Factor[] = [
  {
    key: 'sleep7',
    has: (day) => atLeast(day.sleepHrs, 7),
    when: 'On days with 7 hours or more of sleep on your pages',
  },
  { key: 'water2', has: (day) => atLeast(day.waterLitres, 2), when: 'On days you drank 2 litres of water or more' },
  {
    key: 'friends',
    has: ({ friendsHrs }) => (friendsHrs === null ? null : friendsHrs > 0),
    when: 'On days you spent time with friends',
  },
  {
    key: 'screen3',
    has: (day) => atLeast(day.chillScreenHrs, 3),
    when: 'On days with 3 hours or more of chill screen time',
  },
]

function tagFactors(days: readonly PatternDay[]): Factor[] {
  const uses = new Map<string, number>()
  for (const { tags } of days) for (const tag of new Set(tags)) uses.set(tag, (uses.get(tag) ?? 0) + 1)
  return [...uses]
    .filter(([, count]) => count >= MIN_DAYS)
    .map(([tag]) => ({
      key: `tag:${tag}`,
      has: ({ tags }) => tags.includes(tag),
      when: `On days you tagged ${tag.toLowerCase()}`,
    }))
}

/** What tended to go with better and lower days, the clearest first. */
export function findPatterns(days: readonly PatternDay[], window = PATTERN_WINDOW_DAYS): Pattern[] {
  const found = [...FACTORS, ...tagFactors(days)].flatMap(({ key, has, when }) => {
    const scores = (wanted: boolean) => known(days.filter((day) => has(day) === wanted).map(({ score }) => score))
    const [yes, no] = [scores(true), scores(false)]
    const difference = (mean(yes) ?? 0) - (mean(no) ?? 0)
    if (Math.min(yes.length, no.length) < MIN_DAYS || Math.abs(difference) < MIN_DIFFERENCE) return []
    const better = difference > 0
    return {
      key,
      text: `${when}, your mood tended to be ${better ? 'better' : 'lower'}.`,
      detail: `${yes.length} days with, ${no.length} without, in the last ${window} days.`,
      better,
      difference,
      withDays: yes.length,
      withoutDays: no.length,
    }
  })
  const weight = ({ difference, withDays, withoutDays }: Pattern) =>
    Math.abs(difference) * Math.sqrt(Math.min(withDays, withoutDays))
  return found.sort((a, b) => weight(b) - weight(a)).slice(0, MOST)
}

// Two weeks side by side ---------------------------------------------------------------------------------------------

export type CompareRow = { label: string; now: string; before: string }

/** Half of a tenth goes up, also where the sum of a mean fell a hair short of it. */
const oneDecimal = (value: number) => (Math.round(value * 10 + 1e-9) / 10).toFixed(1)

function moodWord(score: number): string {
  const place = Math.min(MOOD_WORDS.length, Math.max(1, Math.round(score))) - 1
  return MOOD_WORDS[place] ?? 'okay'
}

/** The last seven days, today included, beside the seven before. What neither of them has is left out. */
export function compareWeeks(days: readonly PatternDay[], today: string): CompareRow[] {
  const [first, split] = [shiftDay(today, -13), shiftDay(today, -6)]
  const sides = [
    days.filter(({ date }) => date >= split && date <= today),
    days.filter(({ date }) => date >= first && date < split),
  ]
  const row = (
    label: string,
    value: (side: PatternDay[]) => number | null,
    say: (value: number) => string,
    none = '',
  ) => {
    const values = sides.map(value)
    if (!values.some((one) => one !== null)) return []
    const [now = none, before = none] = values.map((one) => (one === null ? none : say(one)))
    return [{ label, now, before }]
  }
  const count = (label: string, of: (side: PatternDay[]) => number) =>
    row(label, (side) => of(side) || null, String, '0')
  const average = (label: string, of: (day: PatternDay) => number | null, say: (value: number) => string) =>
    row(label, (side) => mean(known(side.map(of))), say, 'none yet')
  return [
    ...count('Pages written', (side) => side.filter(({ hasPage }) => hasPage).length),
    ...average('Mood, on average', ({ score }) => score, moodWord),
    ...count('Check ins', (side) => side.reduce((sum, { checkins }) => sum + checkins, 0)),
    ...average(
      'Sleep on your pages, on average',
      ({ sleepHrs }) => sleepHrs,
      (hours) => `${oneDecimal(hours)} h`,
    ),
    ...average(
      'Water, on average',
      ({ waterLitres }) => waterLitres,
      (litres) => `${oneDecimal(litres)} L`,
    ),
  ]
}
