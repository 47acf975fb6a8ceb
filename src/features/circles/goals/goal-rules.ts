import { shiftDay } from '@/core/days'

/** How many members checked in on a goal on a day, and whether oneself. */
export type GoalDay = { date: string; count: number; mine: boolean }

export type GoalFigures = {
  iCheckedIn: boolean
  doneBy: number
  /** For how many days up to today or yesterday one has checked in oneself, and everybody did. */
  myStreak: number
  jointStreak: number
  /** Today and the six days before, the oldest first. */
  week: GoalDay[]
}

/** `needed` is how many members the circle has. */
export function goalFigures(days: readonly GoalDay[], needed: number, today: string): GoalFigures {
  const byDate = new Map(days.map((day) => [day.date, day]))
  const on = (date: string): GoalDay => byDate.get(date) ?? { date, count: 0, mine: false }
  const run = (counts: (day: GoalDay) => boolean) => {
    const from = counts(on(today)) ? 0 : 1
    let length = 0
    while (counts(on(shiftDay(today, -from - length)))) length++
    return length
  }
  const { mine, count } = on(today)
  return {
    iCheckedIn: mine,
    doneBy: count,
    myStreak: run((day) => day.mine),
    jointStreak: run((day) => day.count >= Math.max(1, needed)),
    week: Array.from({ length: 7 }, (_, at) => on(shiftDay(today, at - 6))),
  }
}

/** The days with one's own check-in of today. */
export function checkedIn(days: readonly GoalDay[], today: string): GoalDay[] {
  const count = days.find(({ date }) => date === today)?.count ?? 0
  return [...days.filter(({ date }) => date !== today), { date: today, count: count + 1, mine: true }]
}
