import { sundayOf } from '@/core/days'
import { type HabitLog, type HabitSchedule, isDue, scheduleFrom, statusOn, streak } from './streak-rules'

type HabitDays = { frequency: string; customDays: number[]; logs: HabitLog[] }

export type HabitToday<H = HabitDays> = {
  habit: H
  schedule: HabitSchedule
  done: boolean
  skipped: boolean
  /** Today isn't asked for, and nothing was said about it. */
  restDay: boolean
  /** A weekly habit that was kept earlier this week. */
  weeklyKept: boolean
  run: number
}

export function habitRow<H extends HabitDays>(habit: H, today: string): HabitToday<H> {
  const { logs } = habit
  const schedule = scheduleFrom(habit.frequency, habit.customDays)
  const status = statusOn(logs, today)
  const sunday = sundayOf(today)
  const keptBefore = logs.some((log) => log.status === 'done' && log.date >= sunday && log.date < today)
  return {
    habit,
    schedule,
    done: status === 'done',
    skipped: status === 'skipped',
    restDay: status === null && !isDue(schedule, today),
    weeklyKept: schedule.kind === 'weekly' && status !== 'done' && keptBefore,
    run: streak(logs, today, schedule),
  }
}

type RowState = Pick<HabitToday, 'done' | 'skipped' | 'restDay' | 'weeklyKept'>

/** Today, the habits' own page and the home screen all count so. */
export function habitCounts(rows: readonly RowState[]) {
  const done = rows.filter((row) => row.done).length
  const open = rows.filter((row) => !row.done && !row.skipped && !row.restDay && !row.weeklyKept).length
  return { done, owed: done + open }
}
