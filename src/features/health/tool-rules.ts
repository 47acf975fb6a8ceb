import { lastDone } from '@/core/date-words'
import { createdDay, isoDay, shiftDay } from '@/core/days'
import { parseNumber, plainCode, plainDigits } from '@/core/numbers'
import { readClock } from '@/core/read-clock'
import { clock, dateStart } from './health-rules'

// Limits, presets and lines of the small health tools, and how a workout felt.

// Water ------------------------------------------------------------------------------------------------------------

export const DEFAULT_GLASS_ML = 250
export const DEFAULT_WATER_GOAL_ML = 2000

export const formatLitres = (ml: number): string =>
  ml < 1000 ? `${Math.round(ml)} ml` : `${Math.round(ml / 10) / 100} L`

export function waterLine(ml: number, glassMl: number): string {
  if (ml <= 0) return 'No water logged yet'
  const glasses = Math.round(ml / Math.max(1, glassMl))
  return `${glasses} ${glasses === 1 ? 'glass' : 'glasses'}, ${formatLitres(ml)}`
}

/** A typed goal in millilitres: "2.5", "2,5 l" and "2500" are the same. */
export function parseWaterGoal(text: string): number | null {
  const typed = parseNumber(text)
  return typed && Math.round(typed < 20 ? typed * 1000 : typed)
}

// Sleep ------------------------------------------------------------------------------------------------------------

/** The words of a night's quality, 1 to 5. */
export const QUALITY_WORDS = ['Rough', 'Restless', 'Okay', 'Good', 'Deep']

const LONGEST_NIGHT_MIN = 1200

/** A night's length, or null for what can't be a night. */
export function loggedSleepMinutes(bedMs: number | null | undefined, wakeMs: number | null | undefined): number | null {
  const minutes = Math.round(((wakeMs ?? Number.NaN) - (bedMs ?? Number.NaN)) / 60_000)
  return minutes > 0 && minutes <= LONGEST_NIGHT_MIN ? minutes : null
}

/** Whether a night was left open for so long that it isn't kept any more. */
export const isLeftOpen = (bedAt: string, now: number): boolean =>
  now - Date.parse(bedAt) > (LONGEST_NIGHT_MIN + 0.5) * 60_000

/** One that was left open names its day: the next evening its time would pass for that evening's tap. */
export const inBedWords = (bedAt: string, now: number): string =>
  `In bed since ${isLeftOpen(bedAt, now) ? `${lastDone(createdDay(bedAt), isoDay(new Date(now)))}, ` : ''}${clock(bedAt)}`

/** A typed time of day as minutes after midnight. */
export function parseClock(text: string): number | null {
  const at = readClock(text)
  return at && at.hour * 60 + at.minute
}

const HALF_DAY = 720
const LONGEST_UNSAID_MIN = 840

/**
 * The typed ends of a night, in minutes after midnight. "11:30" to "7:30" began in the evening: nobody sleeps for twenty hours.
 * Where the bedtime says "am" or "pm", or one of them is a time that only a day of 24 hours has, they are as they stand.
 */
export function readNight(bedText: string, wakeText: string): { bed: number; wake: number } | null {
  const [bed, wake] = [parseClock(bedText), parseClock(wakeText)]
  if (bed === null || wake === null) return null
  const isUnsaid = !/[ap]/i.test(plainCode(bedText)) && [bed, wake].every((at) => at >= 60 && at < 780)
  const length = (wake - bed + 2 * HALF_DAY) % (2 * HALF_DAY)
  return { bed: isUnsaid && length > LONGEST_UNSAID_MIN ? (bed + HALF_DAY) % (2 * HALF_DAY) : bed, wake }
}

/** The day of a waking time that is typed on a page which may have been opened before midnight, or days ago. */
export function wakeDayOf(wakeMinutes: number, openedOn: string, now: Date): string {
  const today = isoDay(now)
  return openedOn === today || wakeMinutes <= now.getHours() * 60 + now.getMinutes() ? today : shiftDay(today, -1)
}

/** A typed night in milliseconds. A bedtime later than the waking time was the evening before. */
export function nightFromClocks(
  bedMinutes: number,
  wakeMinutes: number,
  wakeDay: string,
): { bed: number; wake: number } {
  const at = (day: string, minutes: number) => dateStart(day).setHours(0, minutes)
  const bedDay = bedMinutes > wakeMinutes ? shiftDay(wakeDay, -1) : wakeDay
  return { bed: at(bedDay, bedMinutes), wake: at(wakeDay, wakeMinutes) }
}

// Fasting ----------------------------------------------------------------------------------------------------------

/** Target hours to choose from, beside none. */
export const FAST_PRESETS = [12, 16, 18, 20]
export const FAST_MIN_H = 12
export const FAST_MAX_H = 24
/** After this many minutes a running fast asks how it goes. */
export const FAST_CHECKIN_MIN = 1440
/** After this many it is closed. */
export const FAST_AUTO_END_MIN = 2160

function hoursAndMinutes(minutes: number): string {
  const whole = Math.max(0, Math.round(minutes))
  const [hours, rest] = [Math.floor(whole / 60), whole % 60]
  if (hours === 0) return `${rest} min`
  return rest === 0 ? `${hours} h` : `${hours} h ${rest} min`
}

export const fastingLine = (minutes: number): string => `Fasting ${hoursAndMinutes(minutes)}`

export const reachedLine = (elapsedMin: number, targetMin: number | null): string | null =>
  targetMin && elapsedMin >= targetMin ? `You reached ${hoursAndMinutes(targetMin)}.` : null

export function fastStage(elapsedMin: number): 'running' | 'checkin' | 'close' {
  if (elapsedMin >= FAST_AUTO_END_MIN) return 'close'
  return elapsedMin >= FAST_CHECKIN_MIN ? 'checkin' : 'running'
}

/** A running clock, "0:04:05". */
export function hms(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds))
  const two = (n: number) => String(n).padStart(2, '0')
  return `${Math.floor(whole / 3600)}:${two(Math.floor(whole / 60) % 60)}:${two(whole % 60)}`
}

// Height and BMI ---------------------------------------------------------------------------------------------------

const isHeight = (cm: number) => cm >= 50 && cm <= 272
const tenths = (n: number) => Math.round(n * 10) / 10

export function bmi(kg: number | null, cm: number | null): number | null {
  if (kg === null || cm === null || !(kg > 20 && kg < 400) || !isHeight(cm)) return null
  return tenths(kg / (cm / 100) ** 2)
}

/** A typed height in centimetres: "180", "180 cm", "5 ft 11 in", "5'11". */
export function parseHeight(text: string): number | null {
  const typed = plainDigits(text).trim().toLowerCase().replace(',', '.')
  const metric = /^(\d{2,3}(?:\.\d)?)\s*(?:cm)?$/.exec(typed)
  const feet = /^(\d)\s*(?:['’]|ft|feet|\s)\s*(\d{1,2})?\s*(?:["”]|in|inches)?$/.exec(typed)
  let cm = Number.NaN
  if (metric) cm = Number(metric[1])
  else if (feet) cm = (Number(feet[1]) * 12 + Number(feet[2] ?? 0)) * 2.54
  return isHeight(cm) ? tenths(cm) : null
}

// How a workout felt -----------------------------------------------------------------------------------------------

export const FEELS = [
  { value: 1, word: 'Easy' },
  { value: 3, word: 'Steady' },
  { value: 4, word: 'Hard' },
  { value: 5, word: 'Wiped out' },
]

export function feelWord(intensity: number | null | undefined): string | null {
  if (!intensity || intensity < 1 || intensity > 5) return null
  return ['Easy', 'Easy', 'Steady', 'Hard', 'Wiped out'][Math.round(intensity) - 1] ?? null
}
