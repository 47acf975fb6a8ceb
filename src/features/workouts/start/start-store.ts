import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { toDoAgain } from '../typed-workout'

export type RecentWorkout = { id: string; label: string | null; local_date: string; exercises: number }

export type Earlier = {
  /** The last workouts to do again. */
  workouts: RecentWorkout[]
  /** What the latest ones were called, newest first. They tell how far somebody is in a program. */
  labels: (string | null)[]
}

export const loadEarlier = async (uid: string): Promise<Answer<Earlier>> =>
  mapAnswer(
    await ask(
      backend
        .from('activity_sessions')
        .select('id, label, local_date, activity_exercises!inner(name, sort_order)')
        .eq('user_id', uid)
        .eq('kind', 'gym')
        .order('created_at', { ascending: false })
        .limit(20),
    ),
    (rows) => ({
      workouts: toDoAgain(rows),
      labels: rows.map(({ label }) => label),
    }),
  )
