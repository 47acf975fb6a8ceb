import { shiftDay } from '@/core/days'

/** A member's tick of the circle's habit on a day. */
export type Tick = { userId: string; date: string }

/** The days on which every member ticked, oldest first. Ticks of people who aren't members don't count. */
export function fullDays(memberIds: string[], ticks: Tick[]): string[] {
  const members = new Set(memberIds)
  const byDay = new Map<string, Set<string>>()
  for (const { userId, date } of ticks) {
    if (members.has(userId)) byDay.set(date, (byDay.get(date) ?? new Set()).add(userId))
  }
  return [...byDay].flatMap(([day, who]) => (who.size === members.size ? [day] : [])).sort()
}

/** The run of days that ends today or yesterday. A day to come ends it: the phone's clock has been changed. */
export function streakEndingNow(days: string[], today: string): number {
  const ticked = new Set(days)
  const latest = [...ticked].sort().at(-1)
  if (latest !== today && latest !== shiftDay(today, -1)) return 0
  let run = 0
  while (ticked.has(shiftDay(latest, -run))) run++
  return run
}

/** For how many days nobody has missed the circle's habit. */
export const circleStreak = (memberIds: string[], ticks: Tick[], today: string): number =>
  streakEndingNow(fullDays(memberIds, ticks), today)
