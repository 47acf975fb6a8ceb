import { DAY_MS } from '@/core/days'
import type { MoodValence } from '@/features/moods/mood-rules'
import { averageOf, dateStart, formatMinutes, grouped, type MetricKey, numbersOf, oneDecimal } from './health-rules'

// This week against last week, a month of weights, and the sentences about them.

export type WeekComparison = { thisWeek: number; lastWeek: number; diff: number; days: number }

/** The last seven days against the seven before. Null when too few of either week have a number. */
export function weekCompare(values: (number | null)[], minDays = 4): WeekComparison | null {
  if (values.length < 14) return null
  const [before, now] = [numbersOf(values.slice(-14, -7)), numbersOf(values.slice(-7))]
  const [lastWeek, thisWeek] = [averageOf(before), averageOf(now)]
  if (before.length < minDays || now.length < minDays || lastWeek === null || thisWeek === null) return null
  return { thisWeek, lastWeek, diff: thisWeek - lastWeek, days: now.length }
}

/** The same of what grows all day: what today can still make up for isn't less than last week yet. */
export function comparedSoFar(values: (number | null)[], minDays?: number): WeekComparison | null {
  const comparison = weekCompare(values, minDays)
  const today = values.at(-1) ?? null
  if (!comparison || today === null || comparison.diff >= 0) return comparison
  const open = Math.max(0, comparison.lastWeek - today) / comparison.days
  return { ...comparison, diff: Math.min(0, comparison.diff + open) }
}

type Sentence = {
  /** A smaller change counts as none. */
  threshold: number
  head: (thisWeek: number) => string
  amount: (diff: number) => string
  words: [more: string, less: string]
}

const SENTENCES: Partial<Record<MetricKey | 'exercise', Sentence>> = {
  steps: {
    threshold: 300,
    head: (n) => `You walked ${grouped(n)} steps a day this week`,
    amount: grouped,
    words: ['more', 'fewer'],
  },
  sleep: {
    threshold: 10,
    head: (n) => `You slept ${formatMinutes(n)} a night this week`,
    amount: formatMinutes,
    words: ['more', 'less'],
  },
  restingHr: {
    threshold: 2,
    head: (n) => `Your resting heart rate averaged ${Math.round(n)} this week`,
    amount: (diff) => String(Math.round(diff)),
    words: ['higher', 'lower'],
  },
  exercise: {
    threshold: 5,
    head: (n) => `You moved on purpose for ${formatMinutes(n * 7)} this week`,
    amount: (diff) => formatMinutes(diff * 7),
    words: ['more', 'less'],
  },
}

export function highlight(metric: MetricKey | 'exercise', comparison: WeekComparison | null): string | null {
  const sentence = SENTENCES[metric]
  if (!comparison || !sentence) return null
  const { thisWeek, lastWeek, diff } = comparison
  if (metric === 'exercise' && thisWeek <= 0) return null
  const change = Math.abs(diff)
  const head = sentence.head(thisWeek)
  // In a week without any somebody may not have been here yet.
  if (lastWeek === 0) return `${head}.`
  if (change < sentence.threshold || change < Math.abs(lastWeek) * 0.05) return `${head}, about the same as last week.`
  return `${head}, ${sentence.amount(change)} ${sentence.words[diff > 0 ? 0 : 1]} than last week.`
}

/** Less than this is no change of weight, in kilograms. */
const SAME_WEIGHT = 0.3

const kgLine = (diff: number) => `${oneDecimal(Math.abs(diff))} kg ${diff > 0 ? 'higher' : 'lower'}`

export type WeightPoint = { date: string; kg: number }

/** The first weight against the last, once three weeks lie between them. */
export function weightChange(points: WeightPoint[]): string | null {
  const known = points.filter(({ kg }) => Number.isFinite(kg) && kg > 0).sort((a, b) => (a.date < b.date ? -1 : 1))
  const [first, last] = [known.at(0), known.at(-1)]
  if (!first || !last) return null
  const days = Math.round((dateStart(last.date).getTime() - dateStart(first.date).getTime()) / DAY_MS)
  if (days < 21) return null
  const change = last.kg - first.kg
  if (Math.abs(change) < SAME_WEIGHT) return `Your weight is about the same as ${days} days ago.`
  return `Your weight is ${kgLine(change)} than ${days} days ago.`
}

/** A month of weights, oldest first: its last week against its first. */
export function weeklyWeightLine(days: { value: number | null }[]): string {
  const values = days.map(({ value }) => value)
  const [then, now] = [averageOf(values.slice(0, 7)), averageOf(values.slice(-7))]
  if (values.length < 21 || then === null || now === null) return 'Not enough weigh-ins yet to see a trend.'
  if (Math.abs(now - then) < SAME_WEIGHT) return 'Your weekly average is about the same as a month ago.'
  return `Your weekly average is ${kgLine(now - then)} than a month ago.`
}

export type WeekBlock = { label: string; average: number | null; counted: number; days: number }

/** Days, oldest first, cut into weeks from the end; the newest week comes first. */
export function blocks(days: { value: number | null }[], size = 7): WeekBlock[] {
  const cut: WeekBlock[] = []
  for (let after = 0; after < days.length; after += size) {
    const end = days.length - after
    const values = days.slice(Math.max(0, end - size), end).map(({ value }) => value)
    const label = after === 0 ? `Last ${values.length} days` : `${after + 1} to ${after + values.length} days ago`
    cut.push({ label, average: averageOf(values), counted: numbersOf(values).length, days: values.length })
  }
  return cut
}

/** The line under today's steps. A low day and a morning are left in peace. */
export function stepsLine(
  steps: number | null,
  goal: number,
  valence: MoodValence | null,
  hour: number,
): string | null {
  if (steps === null) return null
  if (steps >= goal) return 'Goal reached for today.'
  if (valence === 'low' || valence === 'rough' || hour < 12) return null
  return `${grouped(goal - steps)} to your goal.`
}
