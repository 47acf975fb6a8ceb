import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { writeOver } from '@/core/data/write-over'
import { SETS, toSet } from '../log/lookups'
import type { PastWorkout } from './past-rules'

export type PastPage = { workouts: PastWorkout[]; hasMore: boolean }

/** So many of a person's workouts after the newest `from`, with all that was lifted. */
export const loadWorkouts = async (uid: string, from: number, count: number): Promise<Answer<PastPage>> =>
  mapAnswer(
    await ask(
      backend
        .from('activity_sessions')
        .select(`id, local_date, started_at, label, duration_s, note, intensity, activity_exercises(id, name, ${SETS})`)
        .eq('user_id', uid)
        .eq('kind', 'gym')
        .order('local_date', { ascending: false })
        .order('created_at', { ascending: false })
        .order('sort_order', { referencedTable: 'activity_exercises' })
        .order('set_number', { referencedTable: 'activity_exercises.activity_sets' })
        // One more tells whether there are earlier ones.
        .range(from, from + count),
    ),
    (rows) => ({
      workouts: rows.slice(0, count).map(({ activity_exercises, ...workout }) => ({
        ...workout,
        exercises: activity_exercises.map(({ id, name, activity_sets }) => ({
          id,
          name,
          sets: activity_sets.map(toSet),
        })),
      })),
      hasMore: rows.length > count,
    }),
  )

export type WorkoutName = { name: string }

const labelOf = ({ name = '' }: Partial<WorkoutName>) => ({ label: name.trim() || null })

/** Gives a workout its name, unless another one than those that the person has `seen` stands there. */
export const nameWorkout = (id: string, words: WorkoutName, seen: readonly Partial<WorkoutName>[]) =>
  writeOver('activity_sessions', id, labelOf(words), { seen: seen.map(labelOf) })
