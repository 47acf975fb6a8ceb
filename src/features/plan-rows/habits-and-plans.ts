import { sharing } from '@/core/data/sharing'
import { shiftDay, sundayOf } from '@/core/days'
import {
  type Habit,
  type HabitRow,
  type Logs,
  loadHabitRows,
  loadLogs,
  localToday,
} from '@/features/habit-rows/habits-store'
import { earlierDay, runsPast, scheduleFrom } from '@/features/habit-rows/streak-rules'
import { loadPast } from '@/features/habit-rows/stretches'
import { mayHavePlans, type Plan, planExtrasReady, readPlans } from './plans-store'

/** A person's habits and plans. A half that couldn't be loaded is empty, and its `…Loaded` false. */
export type Growth = {
  habits: Habit[]
  plans: Plan[]
  planLinkReady: boolean
  cueReady: boolean
  planExtrasReady: boolean
  habitsLoaded: boolean
  plansLoaded: boolean
}

const LOG_DAYS = 60
const YEAR = 365
const FIRST_DAY = '1970-01-01'

/** The person's habits with at least `logDays` days of logs, and their plans. Null: nothing could be loaded. */
export const loadGrowth = (uid: string, { logDays = LOG_DAYS } = {}): Promise<Growth | null> => readGrowth(uid, logDays)

/** Habits, plans and the latest logs at once; then older logs where they are needed. */
const readGrowth = sharing(async (uid: string, logDays: number): Promise<Growth | null> => {
  if (!uid) return null
  const today = localToday()
  const latestFrom = earlierDay(shiftDay(today, -logDays), sundayOf(today))
  const latestLogs = loadLogs(uid, latestFrom)
  const [stored, plans] = await Promise.all([loadHabitRows(uid), readPlans(uid)])

  /** The logs between a day and the latest ones. A habit has at most one a day. */
  const logsSince = async (from: string): Promise<Logs | null> =>
    !stored || from >= latestFrom ? new Map() : loadPast(from, latestFrom)
  /** The whole past of the habits whose runs go on before the latest logs: nobody's hundred days show as sixty. */
  const loadPastOfRuns = async (): Promise<Logs | null> => {
    const latest = await latestLogs
    const rows = (stored?.rows ?? []).filter((row) =>
      runsPast(latest?.get(row.id) ?? [], latestFrom, today, scheduleFrom(row.frequency, row.customDays)),
    )
    if (rows.length === 0) return new Map()
    return loadPast(
      FIRST_DAY,
      latestFrom,
      rows.map(({ id }) => id),
    )
  }
  // While the plans can't be read nobody knows where theirs begin. A year will do for most.
  const linkedFrom = plans || !mayHavePlans() ? firstLinkedDay(plans ?? [], stored?.rows ?? []) : shiftDay(today, -YEAR)

  const [latest, earlier, past] = await Promise.all([latestLogs, logsSince(linkedFrom), loadPastOfRuns()])
  const habitsLoaded = stored !== null && latest !== null && earlier !== null && past !== null
  if (!habitsLoaded && !plans) return null
  return {
    habits: habitsLoaded
      ? stored.rows.map((row) => ({
          ...row,
          logs: [...(past.get(row.id) ?? earlier.get(row.id) ?? []), ...(latest.get(row.id) ?? [])],
        }))
      : [],
    plans: plans ?? [],
    planLinkReady: habitsLoaded && stored.planLinkReady,
    cueReady: habitsLoaded && stored.cueReady,
    planExtrasReady: plans !== null && planExtrasReady(),
    habitsLoaded,
    plansLoaded: plans !== null,
  }
})

/** The first day of all plans that a habit belongs to: their progress counts from there. */
function firstLinkedDay(plans: Plan[], habits: HabitRow[]): string {
  const linked = new Set(habits.map(({ planId }) => planId))
  return plans.filter(({ id }) => linked.has(id)).reduce((day, plan) => earlierDay(day, plan.startDate), '9999-12-31')
}

/** The new record, with the old one's half where its own couldn't be loaded. */
export function mergeGrowth(old: Growth | null, next: Growth | null): Growth | null {
  if (!old || !next) return next ?? old
  const { habits, planLinkReady, cueReady } = next.habitsLoaded ? next : old
  const { plans, planExtrasReady } = next.plansLoaded ? next : old
  return {
    habits,
    planLinkReady,
    cueReady,
    plans,
    planExtrasReady,
    habitsLoaded: old.habitsLoaded || next.habitsLoaded,
    plansLoaded: old.plansLoaded || next.plansLoaded,
  }
}
