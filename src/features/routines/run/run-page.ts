import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isId } from '@/core/ids'
import type { HabitEffect } from '../answer-step'
import { awayOn, type RoutineAway } from '../away-rules'
import { lighterUntil } from '../routine-flags'
import type { Routine, RoutineRunRecord } from '../routine-rules'
import { loadAways } from '../routines-store'
import { loadRun, moodOn } from '../runs-store'
import { loadWhole } from '../save-routine'

/** A routine on a day. `runs` holds the day's run, once there is one. */
export type RunPage = { routine: Routine | null; runs: RoutineRunRecord[] }

export async function loadRunPage(routineId: string, day: string): Promise<Answer<RunPage>> {
  if (!isId(routineId)) return { state: 'ready', value: { routine: null, runs: [] } }
  const [routine, run] = await Promise.all([loadWhole(routineId), loadRun(routineId, day)])
  if (routine.state !== 'ready') return routine
  if (run.state !== 'ready') return run
  return { state: 'ready', value: { routine: routine.value, runs: run.value ? [run.value] : [] } }
}

/** A habit's name, and what stands in its row of the day. */
export type DayHabit = { name: string; status: string | null }

/** What the run's screen can do without. */
export type RunExtras = {
  mood: { mood: string | null; hard: boolean }
  habits: Record<string, DayHabit>
  away: RoutineAway | null
  lighterUntil: string | null
}

/** What a step has just kept, or found kept, is known before the day is read anew. */
export function withHabit(extras: RunExtras, { kind, habitId }: HabitEffect): RunExtras {
  const habit = extras.habits?.[habitId]
  if (!habit || (kind !== 'kept' && kind !== 'already')) return extras
  return { ...extras, habits: { ...extras.habits, [habitId]: { ...habit, status: 'done' } } }
}

export async function loadRunExtras(uid: string, routineId: string, day: string, isToday: boolean): Promise<RunExtras> {
  const [mood, habits, aways, until] = await Promise.all([
    isToday ? moodOn(uid, day) : { mood: null, hard: false },
    loadDayHabits(uid, day),
    isToday ? loadAways(uid, day) : null,
    isToday ? lighterUntil(uid) : null,
  ])
  // What the phone keeps of the day stays, and with it that the routine rests.
  if (!habits || aways?.state === 'failed') throw new Error('The day was not read')
  return {
    mood,
    habits,
    away: aways?.state === 'ready' ? awayOn(aways.value, routineId, day) : null,
    lighterUntil: until,
  }
}

async function loadDayHabits(uid: string, day: string): Promise<Record<string, DayHabit> | null> {
  const rows = backend.from('habits').select('id, name, habit_logs(status)').eq('user_id', uid)
  const found = await ask(rows.eq('habit_logs.date', day))
  if (found.state !== 'ready') return null
  return Object.fromEntries(
    found.value.map(({ id, name, habit_logs }) => [id, { name, status: habit_logs[0]?.status ?? null }]),
  )
}
