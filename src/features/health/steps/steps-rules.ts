import { shiftDay } from '@/core/days'

// Which number of steps a day has, and how the days stand to the goal.

export type StepsTotal = { total: number | null; source: 'health_connect' | 'live' | 'manual' | null }

type Known = {
  healthConnect: number | null
  /** Typed, or walked with the app. */
  manual: number | null
  /** Counted by the phone's sensor since it was asked to. */
  liveSinceStart: number
}

/** The phone's health records count the whole day; to anything else the sensor's steps are added. */
export function resolveDisplayTotal({ healthConnect, manual, liveSinceStart }: Known): StepsTotal {
  if (healthConnect !== null) return { total: healthConnect, source: 'health_connect' }
  if (liveSinceStart > 0) return { total: (manual ?? 0) + liveSinceStart, source: 'live' }
  return manual === null ? { total: null, source: null } : { total: manual, source: 'manual' }
}

type Series = readonly { date: string; value: number | null }[]
export type GoalDot = { date: string; state: 'met' | 'rest' | 'unknown' | 'open' }

const valueOn = (series: Series, day: string) => series.findLast(({ date }) => date === day)?.value ?? null

function stateOf(day: string, value: number | null, goal: number, restDays: readonly string[], today: string) {
  if (value !== null && goal > 0 && value >= goal) return 'met'
  if (restDays.includes(day)) return 'rest'
  return value === null && day !== today ? 'unknown' : 'open'
}

/** The last seven days, today last. */
export const weekDots = (series: Series, goal: number, restDays: readonly string[], today: string): GoalDot[] =>
  [6, 5, 4, 3, 2, 1, 0].map((ago) => {
    const date = shiftDay(today, -ago)
    return { date, state: stateOf(date, valueOn(series, date), goal, restDays, today) }
  })

export function weekLine(dots: readonly GoalDot[]): string | null {
  const met = dots.filter(({ state }) => state === 'met').length
  return met === 0 ? null : `${met} of the last 7 days at your goal`
}

const LONGEST_RUN = 400

/** The days at goal up to today. Days of rest, days without a number and a today that still goes on don't end them. */
export function runOf(series: Series, goal: number, restDays: readonly string[], today: string): number {
  if (!(goal > 0)) return 0
  const values = new Map(series.map(({ date, value }) => [date, value]))
  let run = 0
  for (let ago = 0; ago < LONGEST_RUN; ago++) {
    const day = shiftDay(today, -ago)
    const state = stateOf(day, values.get(day) ?? null, goal, restDays, today)
    if (state === 'met') run += 1
    else if (state === 'open' && day !== today) break
  }
  return run
}

const MOST_RESTS = 2

/** Of any seven days two may be for rest. */
export function canRestToday(restDays: readonly string[], today: string): boolean {
  const lately = restDays.filter((day) => day >= shiftDay(today, -6) && day <= today)
  return !restDays.includes(today) && lately.length < MOST_RESTS
}
