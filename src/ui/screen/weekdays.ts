import { WEEKDAYS } from '@/core/days'

/** Adds or removes a weekday. The empty set means every day, so all seven become it. */
export function toggleDay(days: readonly number[], day: number): number[] {
  const rest = days.filter((one) => one !== day)
  const next = rest.length < days.length ? rest : [...days, day]
  return next.length === WEEKDAYS.length ? [] : next.sort((a, b) => a - b)
}
