import { dateWords, timeWords } from '@/core/date-words'
import { DAY_MS, daysBetween, isoDay, WEEKDAYS } from '@/core/days'
import { plainCode } from '@/core/numbers'
import { readClock } from '@/core/read-clock'

// When something is to go out: the times that are offered, and those that somebody types.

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

/** Days later at a local time, whatever the clocks do in between. */
const dayAt = (now: Date, later: number, hour: number, minute = 0) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + later, hour, minute)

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

const UNIT = /^(?:m(?:in(?:ute)?s?)?|h(?:(?:ou)?rs?)?|d(?:ays?)?)$/i
const UNIT_MS: Record<string, number> = { m: MINUTE_MS, h: HOUR_MS, d: DAY_MS }

/** "10m" or "10 min", with how many words that took. */
function readSpan([first = '', second = '']: string[]): { ms: number; words: number } | null {
  const [, amount = '', joined = ''] = /^(\d+)([a-z]*)$/i.exec(first) ?? []
  const unit = joined || second
  if (amount === '' || !UNIT.test(unit)) return null
  return { ms: Number(amount) * (UNIT_MS[unit.charAt(0).toLowerCase()] ?? 0), words: joined ? 1 : 2 }
}

type Day = { later: number; hour: number; isTonight?: true }

/** "tomorrow", "tonight", "friday" or "fri": how many days ahead, and the hour where none is said. */
function readDay(said: string | undefined, now: Date): Day | null {
  const word = said?.toLowerCase() ?? ''
  if (word === 'tomorrow' || word === 'tmrw') return { later: 1, hour: 9 }
  if (word === 'today') return { later: 0, hour: 9 }
  if (word === 'tonight') return { later: 0, hour: 20, isTonight: true }
  const weekday = WEEKDAYS.map((name) => name.toLowerCase()).findIndex(
    (name) => word === name || word === name.slice(0, 3),
  )
  return weekday < 0 ? null : { later: (weekday - now.getDay() + 7) % 7 || 7, hour: 9 }
}

/**
 * The same behind a time: "7 pm tomorrow", "9am on friday". Without "on" that may be Friday prayers, and "9 pm tomorrow is the
 * exam" is for today.
 */
function readDayAfter(words: string[], now: Date): (Day & { words: number }) | null {
  const isOn = /^on$/i.test(words[0] ?? '')
  const [said = '', next = ''] = words.slice(isOn ? 1 : 0)
  const isDay = isOn || /^(?:to(?:day|night|morrow)|tmrw)$/i.test(said)
  const day = isDay && !/^(?:is|are|will)$/i.test(next) ? readDay(said, now) : null
  return day && { ...day, words: isOn ? 2 : 1 }
}

/** "Tonight at 9" is in the evening, and "tonight at 1" after midnight. */
function tonightAt(now: Date, hour: number, minute: number, isHalfSaid: boolean): Date {
  const hours = isHalfSaid || hour > 12 ? [hour, hour + 24] : [0, 12, 24].map((more) => (hour % 12) + more)
  const times = hours.filter((at) => at % 24 < 5 || (at >= 17 && at < 24)).map((at) => dayAt(now, 0, at, minute))
  return times.find((at) => at > now) ?? times[0] ?? dayAt(now, 0, hour, minute)
}

/** "9am", "21:00", "7:30 p.m." or "at 7", with how many words that took. */
function readTime([first = '', second = '', third = '']: string[]): {
  hour: number
  minute: number
  words: number
} | null {
  if (/^at$/i.test(first)) {
    const time = readTime([second, third])
    return time && { ...time, words: time.words + 1 }
  }
  const both = /^[ap]\.?m\.?$/i.test(second) ? readClock(`${first} ${second}`) : null
  const clock = both ?? readClock(first)
  return clock && { ...clock, words: both ? 2 : 1 }
}

/**
 * Reads the time at the beginning of what was typed, "10m", "in 2 hours", "tomorrow 9am" or "friday", and what follows it.
 * The instant is a number: "99999999999d" is no date.
 */
export function parseWhen(text: string, now: Date): { at: number; rest: string } | null {
  const typed = text.trim().split(/\s+/)
  // "7:30 pm, call mum" means the same without its comma. "7: 30" isn't seven.
  const words = typed.map((word) => plainCode(word).replace(/[,;]$|(?<!^\d+):$/, ''))
  const start = words[0]?.toLowerCase() === 'in' ? 1 : 0
  const restFrom = (word: number) => typed.slice(word).join(' ')

  const span = readSpan(words.slice(start))
  if (span) return { at: now.getTime() + span.ms, rest: restFrom(start + span.words) }

  const before = readDay(words[start], now)
  const next = start + (before ? 1 : 0)
  const time = readTime(words.slice(next))
  if (!before && !time) return null
  const end = next + (time?.words ?? 0)
  // "9 pm: tomorrow we leave at 7" has said when.
  const isSaid = before !== null || /[,;:]$/.test(typed[end - 1] ?? '')
  const after = isSaid ? null : readDayAfter(words.slice(end), now)
  const day = before ?? after
  const rest = restFrom(end + (after?.words ?? 0))

  const { hour, minute } = time ?? { hour: day?.hour ?? 0, minute: 0 }
  const isHalfSaid = words.slice(next, end).some((word) => /[ap]\.?m\.?$/i.test(word))
  if (day?.isTonight) return { at: Number(tonightAt(now, hour, minute, isHalfSaid)), rest }
  const at = dayAt(now, day?.later ?? 0, hour, minute)
  const isOver = !day && at <= now
  return { at: Number(isOver ? dayAt(now, 1, hour, minute) : at), rest }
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
