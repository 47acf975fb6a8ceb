import { backend } from '@/core/data/backend'
import type { Failure } from '@/core/data/missing'
import { noteOnce } from '@/core/data/missing-growth'
import { isoDay } from '@/core/days'
import { mayHavePlans, type Plan, planExtrasReady, readPlans } from './growth-plans'
import { changeRow, countedFrom, readAll, readNewest, sharing } from './growth-reads'
import { addDays, earlierDay, type HabitLog, runsPast, scheduleFrom, weekStart } from './streak-rules'
import { loadPast } from './stretches'

export type { Plan } from './growth-plans'

export type HabitRow = {
  id: string
  name: string
  icon: string | null
  color: string | null
  frequency: string
  customDays: number[]
  isPublic: boolean
  sortOrder: number
  createdAt: string
  planId: string | null
  cue: string | null
}

/** A habit that isn't archived, with its days, oldest first. */
export type Habit = HabitRow & { logs: HabitLog[] }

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

type StoredHabit = {
  id: string
  name: string
  icon: string | null
  color: string | null
  frequency: string | null
  custom_days: number[] | null
  sort_order: number | null
  created_at: string | null
  is_public?: boolean | null
  plan_id?: string | null
  cue?: string | null
}

const BASE = 'id, name, icon, color, frequency, custom_days, sort_order, created_at'
const COLUMNS = [`${BASE}, is_public, plan_id, cue`, `${BASE}, is_public, plan_id`, `${BASE}, is_public`, BASE]
const LOG_DAYS = 60
const YEAR = 365
const MAX_CUE = 120
const FIRST_DAY = '1970-01-01'

let cueMissing = false

/** The phone's local day now. While drawing, `useToday` tells it. */
export const localToday = (): string => isoDay(new Date())

export async function loadHabitRows(uid: string) {
  const answer = await readNewest<StoredHabit>(
    COLUMNS,
    cueMissing ? 1 : 0,
    (columns) =>
      backend
        .from('habits')
        .select(columns)
        .eq('user_id', uid)
        .is('archived_at', null)
        .order('sort_order')
        .order('created_at')
        .returns<StoredHabit[]>(),
    (what) => {
      if (what === 0) {
        cueMissing = true
        noteOnce('habits.cue', '[growth] habits.cue is not in the database yet, habit cues stay hidden')
      }
      if (what === 1)
        noteOnce('habits.plan_id', '[growth] habits.plan_id is not in the database yet, plan links stay hidden')
    },
  )
  return answer && { rows: answer.rows.map(habitOf), planLinkReady: answer.set < 2, cueReady: answer.set === 0 }
}

const habitOf = (row: StoredHabit): HabitRow => ({
  id: row.id,
  name: row.name,
  icon: row.icon,
  color: row.color,
  frequency: row.frequency ?? 'daily',
  customDays: row.custom_days ?? [],
  isPublic: row.is_public ?? false,
  sortOrder: row.sort_order ?? 0,
  createdAt: row.created_at ?? new Date().toISOString(),
  planId: row.plan_id ?? null,
  cue: row.cue ?? null,
})

type Logs = Map<string, HabitLog[]>

/** The logged days of all habits from a day on, by the habit's id and oldest first. */
export async function loadLogs(uid: string, from: string): Promise<Logs | null> {
  const { rows, failed } = await readAll((start, end) =>
    backend
      .from('habit_logs')
      .select('habit_id, date, status', countedFrom(start))
      .eq('user_id', uid)
      .gte('date', from)
      // Newest first: should there be more than are ever read, the oldest are left out.
      .order('date', { ascending: false })
      .order('id')
      .range(start, end),
  )
  if (failed) return null
  const logs: Logs = new Map()
  for (const { habit_id, date, status } of rows) {
    const entry = { date, status: status ?? 'done' }
    const list = logs.get(habit_id)
    if (list) list.push(entry)
    else logs.set(habit_id, [entry])
  }
  for (const list of logs.values()) list.reverse()
  return logs
}

/** The person's habits with at least `logDays` days of logs, and their plans. Null: nothing could be loaded. */
export const loadGrowth = (uid: string, { logDays = LOG_DAYS } = {}): Promise<Growth | null> => readGrowth(uid, logDays)

/** Habits, plans and the latest logs at once; then older logs where they are needed. */
const readGrowth = sharing(async (uid: string, logDays: number): Promise<Growth | null> => {
  if (!uid) return null
  const today = localToday()
  const latestFrom = earlierDay(addDays(today, -logDays), weekStart(today))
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
  const linkedFrom = plans || !mayHavePlans() ? firstLinkedDay(plans ?? [], stored?.rows ?? []) : addDays(today, -YEAR)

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

/** Makes a habit part of a plan, or of none, and answers what went wrong. */
export const linkHabitToPlan = (habitId: string, planId: string | null): Promise<Failure> =>
  changeRow('habits', habitId, { plan_id: planId })

/** Writes when and where a habit is done, and answers what went wrong. */
export const saveHabitCue = (habitId: string, cue: string | null): Promise<Failure> =>
  changeRow('habits', habitId, { cue: cue?.trim().slice(0, MAX_CUE) || null })
