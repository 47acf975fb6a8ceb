import { within } from '@/core/cut-text'
import { monthName, shortDay } from '@/core/days'
import { grouped } from '@/core/grouped'
import { isMood, MOOD_LABEL } from '@/features/moods/mood-rules'
import { checkinSentence } from '@/features/skincare/checkin-rules'
import type { SkinCheckin } from '@/features/skincare/records'
import { feelFace } from '@/features/skincare/skin-words'
import { type RunLine, type RunRoutine, type RunRow, runLine } from '../run-line-rules'

export type MonthRun = RunLine & { id: string }

/** What was written down of a day. */
export type MonthDay = {
  date: string
  runs: MonthRun[]
  skin: DaySkin | null
  /** How many photos were taken of the skin. */
  photos: number
  sleepHours: number | null
  mood: string | null
}

export type DaySkin = Pick<SkinCheckin, 'localDate' | 'feel' | 'tags' | 'factors'>

export type MonthRows = {
  routines: (NonNullable<RunRoutine> & { id: string })[]
  runs: (RunRow & { local_date: string })[]
  skin: DaySkin[]
  /** The days of photos, one for each. */
  photoDays: string[]
  /** Minutes slept, by day. */
  nights: ReadonlyMap<string, number>
  moods: { date: string; mood: string | null }[]
}

const hoursOf = (minutes: number | undefined) => (minutes === undefined ? null : minutes / 60)

/** The days of a month that have something, oldest first. */
export function monthDaysOf({ routines, runs, skin, photoDays, nights, moods }: MonthRows): MonthDay[] {
  const routineOf = new Map(routines.map((routine) => [routine.id, routine]))
  const moodOf = new Map(moods.flatMap(({ date, mood }) => (mood ? [[date, mood] as const] : [])))
  const skinOf = new Map(skin.map((checkin) => [checkin.localDate, checkin]))
  const photosOf = grouped(photoDays, (day) => day)
  const lines = new Map<string, MonthRun[]>()
  for (const run of runs) {
    const line = runLine(run, routineOf.get(run.routine_id) ?? null, run.local_date)
    if (line) lines.set(run.local_date, [...(lines.get(run.local_date) ?? []), { id: run.id, ...line }])
  }
  const dates = new Set([...lines.keys(), ...skinOf.keys(), ...photosOf.keys(), ...nights.keys(), ...moodOf.keys()])
  return [...dates].sort().map((date) => ({
    date,
    runs: (lines.get(date) ?? []).sort((a, b) => a.at.localeCompare(b.at)),
    skin: skinOf.get(date) ?? null,
    photos: photosOf.get(date)?.length ?? 0,
    sleepHours: hoursOf(nights.get(date)),
    mood: moodOf.get(date) ?? null,
  }))
}

/** "Skin felt good · calm", and what was around it. */
const skinLines = ({ skin }: MonthDay): string[] => {
  if (!skin) return []
  const around = skin.factors.length > 0 ? [`Around it: ${skin.factors.map(within).join(', ').toLowerCase()}`] : []
  return [checkinSentence(skin.feel, skin.tags), ...around]
}

/** The same with its face. */
export const skinWords = (day: MonthDay): string | null =>
  day.skin && `${feelFace(day.skin.feel) ?? '🙂'} ${skinLines(day).join('\n')}`

const photosLine = ({ photos }: MonthDay) =>
  photos > 0 && `Took ${photos === 1 ? 'a skin photo' : `${photos} skin photos`}`

const sleptLine = ({ sleepHours }: MonthDay) =>
  sleepHours === null ? null : `Slept ${Math.round(sleepHours * 10) / 10} h`

const moodLine = ({ mood }: MonthDay) => mood && `Mood: ${(isMood(mood) ? MOOD_LABEL[mood] : mood).toLowerCase()}`

/** "Slept 7.5 h · Mood: calm", or an empty text. */
export const besideLine = (day: MonthDay): string => [sleptLine(day), moodLine(day)].filter(Boolean).join(' · ')

/** The month as a text to share. `notLoaded` names what it lacks. */
export function monthText(month: string, days: readonly MonthDay[], notLoaded: readonly string[] = []): string {
  const told = days
    .filter(({ runs, skin, photos }) => runs.length > 0 || skin || photos > 0)
    .map((day) => [
      shortDay(day.date),
      ...day.runs.map(({ text }) => text),
      ...skinLines(day),
      photosLine(day),
      sleptLine(day),
      moodLine(day),
    ])
    .map((lines) => lines.filter(Boolean).join('\n'))
  return [
    `Routines and skin, ${monthName(month)}`,
    ...(told.length > 0 ? told : ['Nothing written down for this month.']),
    ...(notLoaded.length > 0 ? [`Not in this copy, because it didn't load: ${notLoaded.join(', ')}.`] : []),
    'From Wendlow. Private unless you share it.',
  ].join('\n\n')
}
