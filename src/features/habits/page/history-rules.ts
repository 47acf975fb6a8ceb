import { dateWords } from '@/core/date-words'
import { createdDay, daysBetween, shiftDay, sundayOf } from '@/core/days'
import {
  completionRate,
  earlierDay,
  type HabitLog,
  longestStreak,
  rateLabel,
  scheduleFrom,
  streak,
} from '@/features/habit-rows/streak-rules'
import type { Plan } from '@/features/plan-rows/plans-store'
import { planLastDay } from '@/features/plan-rows/progress-rules'
import { planDayOn } from '@/features/plan-rows/rests-rules'

export const WEEKS = 17

/** The Sunday that begins the history. */
export const firstSunday = (today: string): string => shiftDay(sundayOf(today), -7 * (WEEKS - 1))

/** Where a day stands in the history: a column for each week, Sunday at the top. Null: it isn't in it. */
export function placeOf(day: string, today: string): { column: number; row: number } | null {
  const at = daysBetween(firstSunday(today), day)
  return at >= 0 && day <= today ? { column: Math.floor(at / 7), row: at % 7 } : null
}

/** The day at a place, for a finger that may have missed it a little. Null: that day is still to come. */
export function dayAt(column: number, row: number, today: string): string | null {
  const within = (place: number, last: number) => Math.min(last, Math.max(0, Math.floor(place)))
  const day = shiftDay(firstSunday(today), within(column, WEEKS - 1) * 7 + within(row, 6))
  return day <= today ? day : null
}

/** One step back or forward from the chosen day. With none chosen it begins today. */
export function stepFrom(day: string | null, step: -1 | 1, today: string): string {
  const next = day ? shiftDay(day, step) : today
  return placeOf(next, today) ? next : (day ?? today)
}

type Dated = { frequency: string | null; custom_days: number[] | null; created_at: string; archived_at: string | null }

/** A habit's runs and how much of it was kept. */
export function numbersOf(habit: Dated, logs: HabitLog[], today: string) {
  const schedule = scheduleFrom(habit.frequency, habit.custom_days)
  // Put away, it asked for nothing more.
  const last = habit.archived_at ? earlierDay(today, createdDay(habit.archived_at)) : today
  const rate = completionRate(logs, createdDay(habit.created_at), last, schedule)
  return {
    weekly: schedule.kind === 'weekly',
    current: streak(logs, today, schedule),
    longest: longestStreak(logs, schedule),
    rate,
    rateWords: rateLabel(rate, schedule),
    done: logs.filter(({ status }) => status === 'done').length,
    skipped: logs.some(({ status }) => status === 'skipped'),
  }
}

/** Where a plan stands. */
export function planState(plan: Plan, today: string): string {
  if (plan.completedAt) return 'Finished'
  if (today < plan.startDate) return `Starts ${dateWords(plan.startDate, 'date')}`
  if (today > planLastDay(plan)) return 'Ended'
  const day = planDayOn(plan, today)
  return day === null ? 'A rest day' : `Day ${day} of ${plan.durationDays}`
}

/** The plans a habit can belong to: those that aren't finished, and its own. The latest come first. */
export const planChoices = (plans: Plan[], current: string | null): Plan[] =>
  plans
    .filter(({ id, completedAt }) => !completedAt || id === current)
    .sort((a, b) => (a.startDate < b.startDate ? 1 : a.startDate > b.startDate ? -1 : 0))
