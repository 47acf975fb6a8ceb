import { dateWords, timeWords } from '@/core/date-words'
import { DAY_MS, daysBetween, isoDay } from '@/core/days'
import { dayAt, parseWhen } from './parse-when'

// When something is to go out: the times that are offered, and the line that asks for one.

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const YEAR_MS = 365 * DAY_MS

const TOO_SOON = 'Pick a time at least a minute from now.'
const TOO_FAR = 'Reminders can be set up to a year ahead.'

/** What the server says of a time, when the phone's clock and its own disagree. */
export const TIME_REFUSALS = { 'schedule:too_soon': TOO_SOON, 'schedule:too_far': TOO_FAR }

/** Why nothing can be set for then; null when it can. An instant may be a number that no date can hold. */
export function timeProblem(at: Date | number, now: Date): string | null {
  const lead = Number(at) - now.getTime()
  if (!(lead >= MINUTE_MS)) return TOO_SOON
  return lead > YEAR_MS ? TOO_FAR : null
}

/** "Today 9:00 PM", "Tomorrow 8:00 AM", "Fri 6:00 PM", "3 Mar 9:00 AM". */
export function whenLabel(at: Date, now: Date): string {
  const day = isoDay(at)
  const ahead = daysBetween(isoDay(now), day)
  const word = ['Today', 'Tomorrow'][ahead] ?? dateWords(day, ahead < 7 ? 'shortWeekday' : 'date')
  return `${word} ${timeWords(at)}`
}

export type TimeChip = { key: string; label: string; at: Date }

/** The times that a tap chooses. */
export function remindChips(now: Date): TimeChip[] {
  const tonight = dayAt(now, 0, 21)
  return [
    { key: '1h', label: 'In 1 hour', at: new Date(now.getTime() + HOUR_MS) },
    tonight.getTime() - now.getTime() >= 2 * MINUTE_MS
      ? { key: 'tonight', label: 'Tonight 9 pm', at: tonight }
      : { key: 'tomorrow-9pm', label: 'Tomorrow 9 pm', at: dayAt(now, 1, 21) },
    { key: 'tomorrow-8am', label: 'Tomorrow 8 am', at: dayAt(now, 1, 8) },
  ]
}

export type Remind = { kind: 'remind_me' | 'remind_circle'; at: Date; body: string }

/** Reads "/remind me 10m stretch". A text says what is wrong with it; null is for any other line. */
export function parseRemind(text: string, now: Date): Remind | string | null {
  const [line, who, rest = ''] = /^\/remind(?:\s+(me|circle)(?=\s|$))?(?:\s+([\s\S]*))?$/i.exec(text.trim()) ?? []
  if (line === undefined) return null
  if (!who) return 'Try /remind me 10m stretch, or /remind circle friday 6pm bring snacks.'
  const when = parseWhen(rest, now)
  if (!when) return 'When should it go? Try 10m, 2h, tomorrow 9am or friday 6pm.'
  if (when.rest === '') return 'Add what the reminder should say after the time.'
  const problem = timeProblem(when.at, now)
  if (problem) return problem
  return { kind: who.toLowerCase() === 'me' ? 'remind_me' : 'remind_circle', at: new Date(when.at), body: when.rest }
}
