import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { daysBetween, shiftDay } from '@/core/days'
import type { HabitLog } from './streak-rules'

/** Days in a row with the same word, as [word, first day, how many]: ten kept years are one. */
export type Stretch = [status: string, from: string, days: number]

/** Habits go through the same years: each day's next one is worked out once for all of them. */
const nextDays = new Map<string, string>()

function dayAfter(day: string): string {
  const known = nextDays.get(day)
  if (known) return known
  const next = shiftDay(day, 1)
  nextDays.set(day, next)
  return next
}

/** Days that stand in their order. */
export function toStretches(logs: readonly HabitLog[]): Stretch[] {
  const stretches: Stretch[] = []
  let next = ''
  for (const { date, status } of logs) {
    const last = stretches.at(-1)
    if (last && date === next && last[0] === status) last[2] += 1
    else stretches.push([status, date, 1])
    next = dayAfter(date)
  }
  return stretches
}

export function toDays(stretches: readonly Stretch[]): HabitLog[] {
  const logs: HabitLog[] = []
  for (const [status, from, days] of stretches) {
    for (let [date, left] = [from, days]; left > 0; left--, date = dayAfter(date)) logs.push({ date, status })
  }
  return logs
}

/** Stretches as the server answers them, "{[2024-01-01,2026-03-07)}", as days by the habit's id, oldest first. */
export function daysByHabit(rows: readonly { habit_id: string; status: string; days: string }[]) {
  const past = new Map<string, Stretch[]>()
  for (const { habit_id, status, days } of rows) {
    const stretches = past.get(habit_id) ?? []
    for (const [, first = '', end = ''] of days.matchAll(/\[([\d-]+),([\d-]+)\)/g))
      stretches.push([status, first, daysBetween(first, end)])
    past.set(habit_id, stretches)
  }
  return new Map(
    [...past].map(([id, stretches]) => [id, toDays(stretches.sort((a, b) => (a[1] < b[1] ? -1 : 1)))] as const),
  )
}

/** What was logged from one day until before another, by the habit's id and oldest first. Without ids: of all habits. */
export async function loadPast(from: string, before: string, habitIds?: string[]) {
  const answer = await ask(backend.rpc('habit_past', { _from: from, _before: before, _habits: habitIds }))
  return answer.state === 'ready' ? daysByHabit(answer.value) : null
}
