import { timeWords } from '@/core/date-words'
import { mondayOf, shiftDay } from '@/core/days'
import { type HabitLog, isDue, scheduleFrom } from '@/features/habit-rows/streak-rules'
import type { HabitExtras } from './kinds-store'

export type HabitTime = { hour: number; minute: number }

/** What a habit's notification carries. A tap on it opens `url`. */
export type HabitReminderData = { kind: 'habit'; habitId: string; name: string; date: string; url: string }

/** The times that can be picked. */
export const REMINDER_HOURS = [6, 7, 8, 12, 18, 20, 21]

const DAYS_AHEAD = 7
const LEAD_MS = 30_000

/** A time of day as the phone's locale writes it. */
export const habitTimeWords = ({ hour, minute }: HabitTime): string => timeWords(new Date(2000, 0, 1, hour, minute))

/** The instant of a local day and time. */
export const instantOf = (day: string, { hour, minute }: HabitTime): Date =>
  new Date(Number(day.slice(0, 4)), Number(day.slice(5, 7)) - 1, Number(day.slice(8, 10)), hour, minute)

/** Without an end a pause covers every later day. */
const pausedOn = (extras: HabitExtras | undefined, day: string): boolean =>
  !!extras?.pausedFrom && day >= extras.pausedFrom && (!extras.pausedUntil || day <= extras.pausedUntil)

type Reminded = { frequency: string; customDays: number[]; logs: HabitLog[] }

/** Of today and the six days after it, those on which the habit is still open at its time. */
export function reminderDays(
  habit: Reminded,
  extras: HabitExtras | undefined,
  time: HabitTime,
  today: string,
  now: number,
): string[] {
  const schedule = scheduleFrom(habit.frequency, habit.customDays)
  const kept = new Set(habit.logs.filter(({ status }) => status !== 'missed').map(({ date }) => date))
  const doneWeeks = new Set(habit.logs.filter(({ status }) => status === 'done').map(({ date }) => mondayOf(date)))
  return Array.from({ length: DAYS_AHEAD }, (_, n) => shiftDay(today, n)).filter(
    (day) =>
      isDue(schedule, day) &&
      !pausedOn(extras, day) &&
      !kept.has(day) &&
      !(schedule.kind === 'weekly' && doneWeeks.has(mondayOf(day))) &&
      instantOf(day, time).getTime() > now + LEAD_MS,
  )
}

/** The data of a notification, when it is a habit's. */
export function habitData(data: Record<string, unknown> | null | undefined): HabitReminderData | null {
  const { kind, habitId, date, name, url } = data ?? {}
  if (kind !== 'habit' || typeof habitId !== 'string' || typeof date !== 'string') return null
  return {
    kind,
    habitId,
    date,
    name: typeof name === 'string' ? name : 'Your habit',
    url: typeof url === 'string' ? url : `/habit/${habitId}`,
  }
}
