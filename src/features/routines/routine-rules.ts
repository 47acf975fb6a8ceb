import { within } from '@/core/cut-text'
import { parseTime, timeLabel, weekdayOf } from '@/core/days'

export type RoutinePart = 'morning' | 'evening' | 'anytime'
export type RoutineKind = 'routine' | 'skincare'

/** Weekdays are numbers from Sunday, 0 to 6, in ascending order; none is every day. */
export type Routine = {
  id: string
  name: string
  part: RoutinePart
  kind: RoutineKind
  emoji: string | null
  /** The moment that it comes after. */
  anchor: string | null
  days: number[]
  /** "07:30", or null for no reminder. */
  remindAt: string | null
  sortOrder: number
  archivedAt: string | null
  /** The local day on which it was made. Nothing was due before. */
  createdOn: string
  /** In their order, without those that were removed. */
  steps: RoutineStep[]
}

export type RoutineStep = {
  id: string
  routineId: string
  title: string
  minutes: number | null
  note: string | null
  days: number[]
  /** Kept in the lighter version. */
  essential: boolean
  productId: string | null
  /** What of the product shows with its step. */
  product: { name: string; category: string; actives: string[] } | null
  habitId: string | null
  habitName: string | null
  sortOrder: number
}

export type StepStatus = 'done' | 'skipped'

export type StepAnswer = {
  status: StepStatus
  at: string
  /** The habit that this answer ticked, and the log that it made. */
  tickedHabitId: string | null
  tickedHabitLogId: string | null
}

/** One routine on one day. There is at most one for both. */
export type RoutineRunRecord = {
  /** Empty while the run is on this phone only. */
  id: string
  routineId: string
  localDate: string
  startedAt: string
  finishedAt: string | null
  lighter: boolean
  note: string | null
  /** By the step's id. */
  steps: Record<string, StepAnswer>
}

/** As much of a run as weeks and months need. */
export type RunDay = {
  routineId: string
  localDate: string
  finished: boolean
  /** Finished, or with a step done. One whose steps were all skipped doesn't count. */
  didSomething: boolean
}

/** After all others. Those that were put away have left gaps. */
export const placeAfter = (routines: readonly Pick<Routine, 'sortOrder'>[]): number =>
  Math.max(-1, ...routines.map(({ sortOrder }) => sortOrder)) + 1

export const PARTS: RoutinePart[] = ['morning', 'evening', 'anytime']

export const PART_REMIND_AT: Record<RoutinePart, string> = { morning: '07:30', evening: '21:30', anytime: '12:00' }

const PART_LABEL: Record<RoutinePart, string> = { morning: 'Morning', evening: 'Evening', anytime: 'Any time' }

export const partLabel = (part: RoutinePart): string => PART_LABEL[part]

/** What an hour of the day is called where only two parts are told apart. */
export const partNow = (hour: number): RoutinePart => (hour < 15 ? 'morning' : 'evening')

export const ANCHORS = [
  'After I wake up',
  'After I brush my teeth',
  'After my first tea or coffee',
  'After Fajr',
  'After lunch',
  'When I get home',
  'After Isha',
  'Before bed',
]

const WEEKDAY_SHORT = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']

export const sortedDays = (days: readonly number[]): number[] => [...new Set(days)].sort((a, b) => a - b)

/** "Every day", "Weekdays", or "Mon, Wed, Fri". */
export function daysLabel(days: readonly number[]): string {
  const sorted = sortedDays(days)
  const all = sorted.join('')
  if (all === '' || all === '0123456') return 'Every day'
  if (all === '12345') return 'Weekdays'
  return all === '06' ? 'Weekends' : sorted.map((day) => WEEKDAY_SHORT[day]).join(', ')
}

/** "7:30 am" of a stored time, or an empty text. */
export function timeWords(stored: string | null): string {
  const time = parseTime(stored)
  return time ? timeLabel(time.hour, time.minute) : ''
}

export const onDay = (days: readonly number[], day: string): boolean =>
  days.length === 0 || days.includes(weekdayOf(day))

/** Whether a routine is one of the day's, breaks aside. */
export const routineOnDay = (routine: Pick<Routine, 'archivedAt' | 'days'>, day: string): boolean =>
  !routine.archivedAt && onDay(routine.days, day)

export const stepsForDay = (steps: readonly RoutineStep[], day: string): RoutineStep[] =>
  steps.filter((step) => onDay(step.days, day)).sort((a, b) => a.sortOrder - b.sortOrder)

/** The steps of the lighter version; null where there is none, because all steps or no step would be left. */
export function lighterSteps<T extends { essential: boolean }>(steps: readonly T[]): T[] | null {
  const essential = steps.filter((step) => step.essential)
  return essential.length > 0 && essential.length < steps.length ? essential : null
}

type Answers = Pick<RoutineRunRecord, 'steps'> | null

/** The first step without an answer. */
export const nextStep = (run: Answers, steps: readonly RoutineStep[]): RoutineStep | null =>
  steps.find(({ id }) => !run?.steps[id]) ?? null

export type Progress = { done: number; skipped: number; total: number; answered: number; complete: boolean }

export function progress(run: Answers, steps: readonly Pick<RoutineStep, 'id'>[]): Progress {
  const count = (status: StepStatus) => steps.filter(({ id }) => run?.steps[id]?.status === status).length
  const [done, skipped, total] = [count('done'), count('skipped'), steps.length]
  const answered = done + skipped
  return { done, skipped, total, answered, complete: total > 0 && answered >= total }
}

export const stepCount = (count: number): string => (count === 1 ? '1 step' : `${count} steps`)

/** Null when a step doesn't say how long it takes. */
export function totalMinutes(steps: readonly { minutes: number | null }[]): number | null {
  if (steps.length === 0 || steps.some(({ minutes }) => !minutes)) return null
  return steps.reduce((sum, { minutes }) => sum + (minutes ?? 0), 0)
}

/** "3 steps · about 12 min". */
export function routineSummary(steps: readonly { minutes: number | null }[]): string {
  if (steps.length === 0) return 'No steps yet'
  const minutes = totalMinutes(steps)
  return minutes ? `${stepCount(steps.length)} · about ${minutes} min` : stepCount(steps.length)
}

/** How a day's run is told in a line. */
export function runSentence(name: string, { done, total }: { done: number; total: number }, lighter: boolean): string {
  const routine = within(name)
  if (lighter) return `${routine}, the lighter version`
  if (total > 0 && done >= total) return `${routine}, all ${stepCount(total)}`
  return done === 0 ? `${routine}, started` : `${routine}, ${done} of ${stepCount(total)}`
}

export const reminderBody = (name: string, steps: number): string =>
  `${within(name)} is ready when you are.${steps > 0 ? ` ${stepCount(steps)}.` : ''}`
