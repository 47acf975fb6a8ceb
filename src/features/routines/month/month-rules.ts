import { monthName, shortDay } from '@/core/days'
import { isMood, MOOD_LABEL } from '@/features/moods/mood-rules'
import { type RunLine, type RunRoutine, type RunRow, runLine } from '../run-line-rules'

export type MonthRun = RunLine & { id: string }

/** What was written down of a day. */
export type MonthDay = { date: string; runs: MonthRun[]; sleepHours: number | null; mood: string | null }

export type MonthRows = {
  routines: (NonNullable<RunRoutine> & { id: string })[]
  runs: (RunRow & { local_date: string })[]
  /** Newest first. */
  sleep: { date: string; value: number; source: string }[]
  moods: { date: string; mood: string | null }[]
}

/** The newest night that was typed, else the newest that the phone has measured. */
export function sleepByDate(rows: MonthRows['sleep']): Map<string, number> {
  const nights = new Map<string, number>()
  for (const typed of [true, false]) {
    for (const { date, value, source } of rows) {
      if ((source !== 'health_connect') === typed && !nights.has(date) && Number.isFinite(value))
        nights.set(date, value)
    }
  }
  return nights
}

/** The days of a month that have something, oldest first. */
export function monthDaysOf({ routines, runs, sleep, moods }: MonthRows): MonthDay[] {
  const routineOf = new Map(routines.map((routine) => [routine.id, routine]))
  const sleepOf = sleepByDate(sleep)
  const moodOf = new Map(moods.flatMap(({ date, mood }) => (mood ? [[date, mood] as const] : [])))
  const lines = new Map<string, MonthRun[]>()
  for (const run of runs) {
    const line = runLine(run, routineOf.get(run.routine_id) ?? null, run.local_date)
    if (line) lines.set(run.local_date, [...(lines.get(run.local_date) ?? []), { id: run.id, ...line }])
  }
  const dates = new Set([...lines.keys(), ...sleepOf.keys(), ...moodOf.keys()])
  return [...dates].sort().map((date) => ({
    date,
    runs: (lines.get(date) ?? []).sort((a, b) => a.at.localeCompare(b.at)),
    sleepHours: sleepOf.get(date) ?? null,
    mood: moodOf.get(date) ?? null,
  }))
}

const sleptLine = ({ sleepHours }: MonthDay) =>
  sleepHours === null ? null : `Slept ${Math.round(sleepHours * 10) / 10} h`

const moodLine = ({ mood }: MonthDay) => mood && `Mood: ${(isMood(mood) ? MOOD_LABEL[mood] : mood).toLowerCase()}`

/** "Slept 7.5 h · Mood: calm", or an empty text. */
export const besideLine = (day: MonthDay): string => [sleptLine(day), moodLine(day)].filter(Boolean).join(' · ')

/** The month as a text to share. `notLoaded` names what it lacks. */
export function monthText(month: string, days: readonly MonthDay[], notLoaded: readonly string[] = []): string {
  const told = days
    .filter(({ runs }) => runs.length > 0)
    .map((day) => [shortDay(day.date), ...day.runs.map(({ text }) => text), sleptLine(day), moodLine(day)])
    .map((lines) => lines.filter(Boolean).join('\n'))
  return [
    `Routines and skin, ${monthName(month)}`,
    ...(told.length > 0 ? told : ['Nothing written down for this month.']),
    ...(notLoaded.length > 0 ? [`Not in this copy, because it didn't load: ${notLoaded.join(', ')}.`] : []),
    'From Wendlow. Private unless you share it.',
  ].join('\n\n')
}
