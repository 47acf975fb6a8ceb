import { shiftDay } from '@/core/days'

/** A member's tick of the circle's habit on a day. */
export type Tick = { userId: string; date: string }

/** The run of days that ends today or yesterday. A day to come ends it: the phone's clock has been changed. */
export function streakEndingNow(days: string[], today: string): number {
  const ticked = new Set(days)
  const latest = [...ticked].sort().at(-1)
  if (latest !== today && latest !== shiftDay(today, -1)) return 0
  let run = 0
  while (ticked.has(shiftDay(latest, -run))) run++
  return run
}

export type BoardRow = { userId: string; doneToday: boolean; streak: number }

/** Who did the habit today, and each one's own run. Friends who are a day ahead keep theirs. */
export function board(memberIds: string[], ticks: Tick[], today: string): BoardRow[] {
  const days = new Map<string, string[]>()
  for (const { userId, date } of ticks) {
    if (date <= today) days.set(userId, [...(days.get(userId) ?? []), date])
  }
  return memberIds.map((userId) => {
    const own = days.get(userId) ?? []
    return { userId, doneToday: own.includes(today), streak: streakEndingNow(own, today) }
  })
}

/** How far today has come. The rows of those who are away are left out; `uid` tells whether the one row left is one's own. */
export function boardSummary(rows: BoardRow[], uid: string): string {
  const done = rows.filter(({ doneToday }) => doneToday).length
  if (rows.length === 0) return 'Nobody here yet'
  if (done === 0) return 'Nobody has yet today'
  if (done < rows.length) return `${done} of ${rows.length} have done it today`
  return rows.length === 1 && rows[0]?.userId === uid ? 'You have done it today' : 'Everyone has done it today'
}

export function streakLine(days: number): string | null {
  if (days <= 0) return null
  return days === 1 ? 'One day, together' : `${days} days, nobody missing`
}
