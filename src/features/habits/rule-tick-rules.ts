import type { Measured } from '@/core/day/measured'
import { createdDay } from '@/core/days'
import { grouped } from '@/core/numbers'

/** Steps, minutes of moving, or metres walked and run in a day. */
export type RuleMetric = 'steps' | 'active_min' | 'distance_m'

/** A habit's rule: it ticks the habit when the day's number reaches the threshold. */
export type HabitRuleRow = {
  id: string
  habit_id: string
  metric: string
  threshold: number
  active: boolean
  created_at: string
}

export type RuleNumbers = Measured

export const RULE_METRICS: RuleMetric[] = ['steps', 'active_min', 'distance_m']

/** The threshold that is offered when a metric is picked. */
export const RULE_DEFAULT: Record<RuleMetric, number> = { steps: 8000, active_min: 30, distance_m: 3000 }

/** Whether a day's log was written by a rule, also by one that is gone. */
export const isRuleTick = (row: { ticked_by_rule?: boolean | null; rule_id?: string | null }): boolean =>
  row.ticked_by_rule === true || !!row.rule_id

/** A day's log that a rule wrote. Without a `ruleId` the rule was removed since. */
export type MadeTick = { logId: string; ruleId: string | null }

/** A habit or rule on a day, for the sets of `ticksDue`. */
export const onDay = (id: string, day: string): string => `${id} ${day}`

export type RuleTick = { ruleId: string; habitId: string; date: string }

type Situation = {
  numbers: RuleNumbers
  /** Habits that have a log of the day, whatever it says. */
  logged: Set<string>
  /** Rules whose tick was taken back that day. */
  skipped: Set<string>
  days: string[]
  /** Habits that the day asks for. */
  due: Set<string>
}

/** What the numbers tick: each habit once a day at most, by the first of its rules that is reached. */
export function ticksDue(rules: HabitRuleRow[], { numbers, logged, skipped, days, due }: Situation): RuleTick[] {
  const ticks = new Map<string, RuleTick>()
  for (const date of days) {
    for (const { id, habit_id, metric, threshold, active, created_at } of rules) {
      const number = numbers[date]?.[metric as RuleMetric]
      const reached =
        active &&
        // No rule speaks of a day before it was made.
        createdDay(created_at) <= date &&
        RULE_METRICS.includes(metric as RuleMetric) &&
        Number.isFinite(threshold) &&
        threshold > 0 &&
        Number.isFinite(number) &&
        Number(number) >= threshold
      const habit = onDay(habit_id, date)
      if (!reached || !due.has(habit) || logged.has(habit) || ticks.has(habit) || skipped.has(onDay(id, date))) continue
      ticks.set(habit, { ruleId: id, habitId: habit_id, date })
    }
  }
  return [...ticks.values()]
}

export function ruleText(metric: string, threshold: number | string): string {
  const value = Number(threshold)
  if (metric === 'steps') return `When my steps reach ${grouped(value)} in a day`
  if (metric === 'active_min') return `When I move for ${Math.round(value)} minutes in a day`
  if (metric === 'distance_m') return `When I walk or run ${Math.round(value / 100) / 10} km in a day`
  return 'When my number is reached'
}

const BOUNDS: Record<RuleMetric, { from: number; to: number; words: string }> = {
  steps: { from: 100, to: 100_000, words: 'Between 100 and 100,000 steps.' },
  active_min: { from: 1, to: 600, words: 'Between 1 and 600 minutes.' },
  distance_m: { from: 0.1, to: 200, words: 'Between 0.1 and 200 km.' },
}

/** What is wrong with a typed threshold; a distance is typed in kilometres. */
export function ruleThresholdProblem(metric: RuleMetric, value: number | null): string | null {
  if (value === null || !Number.isFinite(value) || value <= 0) return 'Enter a number.'
  const { from, to, words } = BOUNDS[metric]
  return value < from || value > to ? words : null
}
