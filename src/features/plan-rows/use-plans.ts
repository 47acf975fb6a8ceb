import { useEffect, useRef } from 'react'
import { forgetCopiesBut } from '@/core/data/copies'
import { useLoad } from '@/core/data/use-load'
import type { Habit } from '@/features/habit-rows/habits-store'
import { loadGrowth } from './habits-and-plans'
import type { Plan } from './plans-store'

export type MyPlans = {
  /** The latest to begin first. */
  plans: Plan[]
  /** Those that belong to a plan. */
  habits: Habit[]
  /** The habits are of the same load as the plans. */
  isWhole?: boolean
}

/** The person's plans with what their progress is counted from. Habits that can't be loaded anew stay as they were. */
export function usePlans(uid: string) {
  const habits = useRef<Habit[]>([])
  const load = useLoad<MyPlans>(
    uid ? `plans:${uid}` : null,
    async () => {
      const found = await loadGrowth(uid)
      if (!found?.plansLoaded) throw new Error("The plans couldn't be loaded")
      void forgetCopiesBut(
        uid,
        'plan',
        found.plans.map(({ id }) => id),
      )
      return {
        plans: [...found.plans].sort((a, b) => (a.startDate < b.startDate ? 1 : a.startDate > b.startDate ? -1 : 0)),
        habits: found.habitsLoaded ? found.habits.filter(({ planId }) => planId) : habits.current,
        isWhole: found.habitsLoaded,
      }
    },
    ['plans', 'plan_members', 'plan_tasks', 'habits', 'habit_logs'],
    'plans',
  )
  const shown = load.data?.habits
  useEffect(() => {
    if (shown) habits.current = shown
  }, [shown])
  return load
}
