import { backend } from '@/core/data/backend'
import { noteOnce } from '@/core/data/missing'
import { countedFrom, readAll, readNewest } from '@/core/data/reads'
import { updateOne } from '@/core/data/writes'
import { isoDay } from '@/core/days'
import type { HabitLog } from './streak-rules'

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
        .order('id')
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

export type Logs = Map<string, HabitLog[]>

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

/** Makes a habit part of a plan, or of none. */
export const linkHabitToPlan = (habitId: string, planId: string | null) =>
  updateOne('habits', habitId, { plan_id: planId })
