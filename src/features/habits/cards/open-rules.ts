import { createdDay, shiftDay } from '@/core/days'
import type { HabitFacts } from '@/core/places'
import { isDue, scheduleFrom, statusOn } from '@/features/habit-rows/streak-rules'

const AFTER_WRITING = /^\s*after i write(?!\w)/i

/** The habits that yesterday asked for and that were left open. A weekly one has the whole week. */
export function openYesterday(habits: readonly HabitFacts[], today: string): HabitFacts[] {
  const yesterday = shiftDay(today, -1)
  return habits.filter(({ frequency, customDays, createdAt, logs }) => {
    const schedule = scheduleFrom(frequency, customDays)
    const asked = createdDay(createdAt) <= yesterday && schedule.kind !== 'weekly' && isDue(schedule, yesterday)
    return asked && statusOn(logs, yesterday) === null
  })
}

/** The habits planned for after today's page ("After I write …"). */
export const plannedAfterPage = (habits: readonly HabitFacts[], today: string): HabitFacts[] =>
  habits.filter(
    ({ frequency, customDays, cue }) =>
      AFTER_WRITING.test(cue ?? '') && isDue(scheduleFrom(frequency, customDays), today),
  )
