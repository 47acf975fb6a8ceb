/** A member's tick of the circle's habit on a day. */
export type Tick = { userId: string; date: string }

/** For how many days up to yesterday each member did the habit, and nobody missed it. */
export type Runs = { byMember: ReadonlyMap<string, number>; together: number }

export type BoardRow = { userId: string; doneToday: boolean; away: boolean; streak: number }

export type Board = {
  rows: BoardRow[]
  /** For how many days nobody has missed it. Today counts once everybody has done it who isn't away. */
  run: number
}

/** Who did the habit today, and for how long. Ticks of friends who are a day ahead wait for that day. */
export function board(
  memberIds: readonly string[],
  ticks: readonly Tick[],
  today: string,
  away: ReadonlySet<string>,
  runs: Runs | null,
): Board {
  const done = new Set(ticks.filter(({ date }) => date === today).map(({ userId }) => userId))
  const rows = memberIds.map((userId) => {
    const doneToday = done.has(userId)
    const streak = runs ? (runs.byMember.get(userId) ?? 0) + (doneToday ? 1 : 0) : 0
    return { userId, doneToday, away: away.has(userId), streak }
  })
  const here = rows.filter((row) => !row.away)
  const isFull = here.length > 0 && here.every(({ doneToday }) => doneToday)
  return { rows, run: runs ? runs.together + (isFull ? 1 : 0) : 0 }
}

/** How far today has come. Who is away isn't waited for; `uid` tells whether the one who is left is oneself. */
export function boardSummary(rows: readonly BoardRow[], uid: string): string {
  const here = rows.filter(({ away }) => !away)
  const done = here.filter(({ doneToday }) => doneToday).length
  if (rows.length === 0) return 'Nobody here yet'
  if (here.length === 0) return 'Everyone is away today'
  if (done === 0) return 'Nobody has yet today'
  if (done < here.length) return `${done} of ${here.length} have done it today`
  return here.length === 1 && here[0]?.userId === uid ? 'You have done it today' : 'Everyone has done it today'
}

export function streakLine(days: number): string | null {
  if (days <= 0) return null
  return days === 1 ? 'One day, together' : `${days} days, nobody missing`
}
