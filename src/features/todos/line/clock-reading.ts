import { freeWord, type LineToken } from './line-tokens'
import { type DayPart, OCLOCK_WORDS, PART_WORDS, URDU_PART_WORDS } from './line-words'

export type ClockReading = {
  hour: number
  minute: number
  /** Said exactly. */
  plain: boolean
  /** Morning or evening, or whether it is a time at all, was guessed. */
  guess: boolean
  /** Only a part of the day was said: "evening". */
  fromPart?: boolean
  /** After midnight: "friday raat 12" is on Saturday. */
  nextDay?: boolean
}

type Around = {
  /** The words come after "at". */
  afterAt: boolean
  afterDay: boolean
  /** The part of the day that was said just before. */
  part: DayPart | null
  /** Money is spoken of, and "1530" is an amount. */
  isBill: boolean
}

/** The time that the words from this place on say, and how many they are. The first form that fits decides. */
export function readClock(
  tokens: readonly LineToken[],
  at: number,
  { afterAt, afterDay, part, isBill }: Around,
): { length: number; clock: ClockReading } | null {
  const word = freeWord(tokens, at)
  const next = freeWord(tokens, at + 1)
  const oclock = OCLOCK_WORDS.has(next)
  const read = (length: number, clock: ClockReading | null) => clock && { length, clock }

  const joined = /^(\d{1,2})(?:[:.](\d\d))?(am|pm)$/.exec(word)
  if (joined) return read(1, halfDay(joined[1], joined[2], joined[3]))

  const halved = next === 'am' || next === 'pm' ? /^(\d{1,2})(?:[:.](\d\d))?$/.exec(word) : null
  if (halved) return read(2, halfDay(halved[1], halved[2], next))

  const time = /^(\d{1,2})(?::(\d\d))?$/.exec(word)
  if (time?.[1] && time[2]) {
    const [hour, minute] = [Number(time[1]), Number(time[2])]
    const isExact = hour > 12 || time[1].startsWith('0')
    const clock = isExact ? exact(hour, minute) : bareHour(hour, minute, part)
    return read(oclock ? 2 : 1, hour < 24 && minute < 60 ? clock : null)
  }

  const [, hours, minutes] = /^(\d\d)(\d\d)$/.exec(word) ?? []
  if (hours && minutes) {
    const isTime = !isBill && (afterAt || afterDay) && Number(hours) < 24 && Number(minutes) < 60
    return read(1, isTime ? { ...exact(Number(hours), Number(minutes)), guess: true } : null)
  }

  const hour = /^\d{1,3}$/.test(word) ? Number(word) : 0
  const isHour = hour >= 1 && hour <= 12 && (oclock || afterAt || afterDay || part !== null)
  return read(oclock ? 2 : 1, isHour ? bareHour(hour, 0, part) : null)
}

const exact = (hour: number, minute: number): ClockReading => ({ hour, minute, plain: true, guess: false })

/** "7:30 pm". */
function halfDay(hours = '', minutes = '0', half = ''): ClockReading | null {
  const [hour, minute] = [Number(hours), Number(minutes)]
  if (hour < 1 || hour > 12 || minute > 59) return null
  return exact((hour % 12) + (half === 'pm' ? 12 : 0), minute)
}

/** An hour from 1 to 12 without "am" or "pm", by the part of the day that was said with it. */
function bareHour(hour: number, minute: number, part: DayPart | null): ClockReading {
  const guessed = (at: number): ClockReading => ({ hour: at, minute, plain: false, guess: true })
  const evening = (hour % 12) + 12
  if (part === 'night') {
    return hour >= 6 && hour < 12 ? exact(evening, minute) : { ...guessed(hour % 12), nextDay: true }
  }
  if (part === 'noon') return exact(hour < 7 ? evening : hour, minute)
  if (part && hour < 12) return exact(part === 'evening' ? evening : hour, minute)
  return guessed(part === null && hour < 7 ? evening : hour)
}

/** Whether the words from this place on say a time by themselves: "8pm", "at 8", "morning". */
export function saysTime(tokens: readonly LineToken[], at: number): boolean {
  const word = freeWord(tokens, at)
  const afterAt = word === 'at' || word === '@'
  const around = { afterAt, afterDay: false, part: null, isBill: false }
  return PART_WORDS.has(word) || URDU_PART_WORDS.has(word) || !!readClock(tokens, afterAt ? at + 1 : at, around)
}

/** A time said anew with the part of the day that came later, "at 7 tomorrow evening", unless they don't go together. */
export function withPart(clock: ClockReading, part: DayPart): ClockReading | null {
  if (clock.fromPart) return null
  const anew = bareHour(clock.hour % 12 || 12, clock.minute, part)
  if (clock.plain) return anew.hour === clock.hour ? clock : null
  // "At 5 tonight" is hardly meant for the next morning.
  return anew.nextDay && anew.hour > 2 ? clock : anew
}

/** The hour that was read before "evening" and its like, said anew with that word. */
export function hourBefore(tokens: readonly LineToken[], at: number, part: DayPart): ClockReading | null {
  for (const token of [tokens[at - 1], tokens[at - 2]]) {
    const [, hour, minute = '0'] = /^(\d{1,2})(?::(\d\d))?$/.exec(token?.n ?? '') ?? []
    if (hour) return bareHour(Number(hour), Number(minute), part)
  }
  return null
}
