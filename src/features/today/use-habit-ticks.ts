import { statusOn } from '@/features/habit-rows/streak-rules'
import { untick } from '@/features/habits/rule-ticks'
import { useTicks } from '@/features/habits/use-ticks'
import type { TodayData } from './use-today-data'

const UNSAVED = "That tick didn't save. Check your connection and try again."

/** Ticks today's habits. A tick shows once it is written. */
export function useHabitTicks(uid: string, today: string, { data, live, written }: TodayData['habits']) {
  const { errorOf, set } = useTicks(uid, { failed: UNSAVED, ready: live, written })

  const toggle = (habitId: string) => {
    const habit = data?.habits.find(({ id }) => id === habitId)
    if (!habit) return undefined
    const wasDone = statusOn(habit.logs, today) === 'done'
    if (!wasDone) return set(habitId, today, 'done')
    return set(habitId, today, null, () => untick(uid, habitId, today, data?.ruleTicks?.[habitId]))
  }

  return { errorOf, toggle }
}
