import { shiftDay } from '@/core/days'

/**
 * How many members checked in on a goal on a day, and whether oneself. `everybody` says whether all did who were members then:
 * null while the day still goes on for one who hasn't, in another part of the world.
 */
export type GoalDay = { date: string; count: number; mine: boolean; everybody: boolean | null }

export type GoalFigures = {
  iCheckedIn: boolean
  doneBy: number
  /** For how many days up to today or yesterday one has checked in oneself, and everybody did. */
  myStreak: number
  jointStreak: number
  /** Today and the six days before, the oldest first. */
  week: GoalDay[]
}

/** `needed` is how many members the circle has: today waits for all of them, also for who came today. */
export function goalFigures(days: readonly GoalDay[], needed: number, today: string): GoalFigures {
  const byDate = new Map(days.map((day) => [day.date, day]))
  const on = (date: string): GoalDay => {
    const day = byDate.get(date) ?? { date, count: 0, mine: false, everybody: false }
    return date === today ? { ...day, everybody: day.count >= Math.max(1, needed) } : day
  }
  /** Days that aren't decided count neither for nor against it. */
  const run = (counts: (day: GoalDay) => boolean | null) => {
    let length = counts(on(today)) ? 1 : 0
    for (let ago = 1; ; ago++) {
      const counted = counts(on(shiftDay(today, -ago)))
      if (counted === false) return length
      if (counted) length++
    }
  }
  const { mine, count } = on(today)
  return {
    iCheckedIn: mine,
    doneBy: count,
    myStreak: run((day) => day.mine),
    jointStreak: run((day) => day.everybody),
    week: Array.from({ length: 7 }, (_, at) => on(shiftDay(today, at - 6))),
  }
}

/** The days with one's own check-in of a day, which may be among them already. */
export function checkedIn(days: readonly GoalDay[], day: string): readonly GoalDay[] {
  const { count = 0, mine = false, everybody = null } = days.find(({ date }) => date === day) ?? {}
  if (mine) return days
  return [...days.filter(({ date }) => date !== day), { date: day, count: count + 1, mine: true, everybody }]
}
