import { statusOn } from '@/features/habit-rows/streak-rules'
import { untick } from '@/features/habits/rule-ticks'
import { useTicks } from '@/features/habits/use-ticks'
import { withHabitDay } from './today-store'
import type { TodayData } from './use-today-data'

const UNSAVED = "That tick didn't save. Check your connection and try again."

/** Ticks today's habits. What is ticked here or elsewhere shows ahead of its write. */
export function useHabitTicks(uid: string, today: string, { data, live, written }: TodayData['habits']) {
  const { errorOf, set, tick, waiting } = useTicks(uid, { failed: UNSAVED, ready: live, written })
  const shown = data && waiting.reduce((now, { habitId, day, status }) => withHabitDay(now, habitId, day, status), data)

  const toggle = (habitId: string) => {
    const habit = shown?.habits.find(({ id }) => id === habitId)
    if (!habit) return undefined
    const status = statusOn(habit.logs, today)
    if (status !== 'done') return tick(habitId, today, status === 'skipped')
    return set(habitId, today, null, () => untick(uid, habitId, today, data?.ruleTicks?.[habitId]))
  }

  return { shown, errorOf, toggle }
}
