import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { daysBetween, shiftDay } from '@/core/days'
import type { HabitLog } from './streak-rules'

/** Days in a row with the same word, as [word, first day, how many]: ten kept years are one. */
export type Stretch = [status: string, from: string, days: number]

/** Days that stand in their order. */
export function toStretches(logs: readonly HabitLog[]): Stretch[] {
  const stretches: Stretch[] = []
  let next = ''
  for (const { date, status } of logs) {
    const last = stretches.at(-1)
    if (last && date === next && last[0] === status) last[2] += 1
    else stretches.push([status, date, 1])
    next = shiftDay(date, 1)
  }
  return stretches
}

export const toDays = (stretches: readonly Stretch[]): HabitLog[] =>
  stretches.flatMap(([status, from, days]) =>
    Array.from({ length: days }, (_, later) => ({ date: shiftDay(from, later), status })),
  )

/** What was logged from one day until before another, by the habit's id and oldest first. Without ids: of all habits. */
export async function loadPast(from: string, before: string, habitIds?: string[]) {
  const answer = await ask(backend.rpc('habit_past', { _from: from, _before: before, _habits: habitIds }))
  if (answer.state !== 'ready') return null
  const past = new Map<string, Stretch[]>()
  for (const { habit_id, status, days } of answer.value) {
    const stretches = past.get(habit_id) ?? []
    for (const [, first = '', end = ''] of days.matchAll(/\[([\d-]+),([\d-]+)\)/g))
      stretches.push([status, first, daysBetween(first, end)])
    past.set(habit_id, stretches)
  }
  return new Map(
    [...past].map(([id, stretches]) => [id, toDays(stretches.sort((a, b) => (a[1] < b[1] ? -1 : 1)))] as const),
  )
}
