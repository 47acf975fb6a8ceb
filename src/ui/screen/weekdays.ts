/** By weekday number, from Sunday. */
export const DAYS = [
  { letter: 'S', name: 'Sunday' },
  { letter: 'M', name: 'Monday' },
  { letter: 'T', name: 'Tuesday' },
  { letter: 'W', name: 'Wednesday' },
  { letter: 'T', name: 'Thursday' },
  { letter: 'F', name: 'Friday' },
  { letter: 'S', name: 'Saturday' },
]

/** Adds or removes a weekday. The empty set means every day, so all seven become it. */
export function toggleDay(days: readonly number[], day: number): number[] {
  const rest = days.filter((one) => one !== day)
  const next = rest.length < days.length ? rest : [...days, day]
  return next.length === DAYS.length ? [] : next.sort((a, b) => a - b)
}
