import { oneLine } from '@/core/cut-text'
import { dayNear, dayWord, hourLabel, isoDay, parseTime, shiftDay, storedTime, weekdayOf } from '@/core/days'
import { dayAhead } from '../todo-rules'
import { type ClockReading, hourBefore, readClock, withPart } from './clock-reading'
import { type NamedWeekday, readDay } from './day-reading'
import { freeWord, type LineToken, markLeadIns, markRun, tokensOf } from './line-tokens'
import {
  BILL_WORDS,
  CURRENCY_WORDS,
  type DayPart,
  PART_HOURS,
  PART_WORDS,
  PARTICLE_WORDS,
  URDU_PART_WORDS,
} from './line-words'
import { readMinutes } from './relative-time'

export type TodoChip = {
  kind: 'date' | 'time'
  label: string
  guess: boolean
}

/** What a typed line says. */
export type ParsedTodo = {
  /** The words that weren't read, as typed; the whole line when all were. */
  title: string
  dueDate: string | null
  /** The line names a day, which wasn't just filled in for its time. */
  daySaid: boolean
  /** "18:00", never without a day. */
  dueTime: string | null
  /** Only where day and time are certain. */
  remind: boolean
  chips: TodoChip[]
  /** It speaks of a payment and an amount. */
  bill: boolean
}

/** Words that stay in the title. */
export type Skips = { skipDate?: boolean; skipTime?: boolean }

const FIVE_MINUTES = 300_000

/** Reads the day and the time out of a line such as "call ammi tomorrow 6pm", by the phone's clock. */
export function parseTodo(line: string | null, now: Date, skips: Skips = {}): ParsedTodo {
  const text = oneLine(line ?? '')
  const tokens = tokensOf(text)
  const reminds = markLeadIns(tokens)
  const { day, daySaid, dayGuess, clock } = settle(scan(tokens, now, skips), now)
  const time = day && clock ? storedTime(clock.hour, clock.minute) : null

  const left = tokens.filter(({ mark }) => !mark)
  const words = left.map(({ raw }) => raw)
  if (reminds && words[0]?.toLowerCase() === 'to') words.shift()

  const chips: TodoChip[] = []
  if (day) chips.push({ kind: 'date', label: dayChipLabel(day, isoDay(now)), guess: dayGuess })
  if (time) chips.push({ kind: 'time', label: timeChipLabel(time), guess: !!clock?.guess })
  return {
    title: words.join(' ').replace(/^[-,;:–—\s]+|[-,;:–—\s]+$/g, '') || text,
    dueDate: day,
    daySaid,
    dueTime: time,
    remind: !!time && !!clock?.plain && !clock.guess && !dayGuess,
    chips,
    bill: isBill(left.map(({ n }) => n)),
  }
}

/** "Today", "Tomorrow", "Wed 5 Mar". */
const dayChipLabel = (day: string, today: string): string =>
  day < today ? dayNear(day, today) : dayWord(day, today, (other) => dayAhead(other, today))

/** "9 am", "9:30 pm". */
function timeChipLabel(time: string): string {
  const read = parseTime(time)
  return read ? hourLabel(read.hour, read.minute) : time
}

type Found = {
  day: string | null
  weekday: NamedWeekday | null
  clock: ClockReading | null
  /** A second day was named, or the time had passed today. */
  dayGuess: boolean
}

/** Reads the words from the first to the last, and marks those that say something. */
function scan(tokens: readonly LineToken[], now: Date, { skipDate, skipTime }: Skips): Found {
  const found: Found = { day: null, weekday: null, clock: null, dayGuess: false }
  const today = isoDay(now)
  const speaksOfMoney = tokens.some(
    ({ n }) => BILL_WORDS.has(n) || CURRENCY_WORDS.has(n) || /^(rs\.?|pkr|[$£€])\d/.test(n),
  )
  let part: DayPart | null = null

  /** "ko" and "tak" belong to the word before them. */
  const markParticle = (at: number, mark: 'date' | 'time' | 'part') => {
    if (PARTICLE_WORDS.has(freeWord(tokens, at))) markRun(tokens, at, 1, mark)
  }

  const readRelative = (at: number): boolean => {
    const relative = skipDate || skipTime ? null : readMinutes(tokens, at)
    if (!relative) return false
    if (found.day || found.weekday || found.clock) {
      found.dayGuess = true
      return true
    }
    const moment = new Date(Math.ceil((now.getTime() + relative.minutes * 60_000) / FIVE_MINUTES) * FIVE_MINUTES)
    found.day = isoDay(moment)
    found.clock = { hour: moment.getHours(), minute: moment.getMinutes(), plain: true, guess: false }
    markRun(tokens, at, relative.length, 'date')
    return true
  }

  const readNamedDay = (at: number): boolean => {
    const reading = skipDate ? null : readDay(tokens, at, today)
    if (!reading) return false
    if (found.day || found.weekday) {
      found.dayGuess = true
      return false
    }
    const { length, is } = reading
    markRun(tokens, at, length, 'date')
    if ('weekday' in is) found.weekday = is
    else {
      found.day = is.day
      if (is.tonight && found.clock) found.clock = withPart(found.clock, 'night') ?? found.clock
      else if (is.tonight && !skipTime) {
        part = 'night'
        found.clock = wholePart(part)
      }
      if (is.tonight && part === 'night') markRun(tokens, at + length - 1, 1, 'part')
    }
    markParticle(at + length, 'date')
    return true
  }

  const readTime = (at: number) => {
    const before = tokens[at - 1]?.mark
    const word = freeWord(tokens, at)
    const said = URDU_PART_WORDS.get(word) ?? (before === 'date' ? PART_WORDS.get(word) : undefined)
    if (said) {
      const anew = found.clock && before === 'date' ? withPart(found.clock, said) : null
      if (found.clock && !anew) found.clock.guess = true
      else {
        part = said
        found.clock = anew ?? wholePart(said)
        markRun(tokens, at, 1, 'part')
        markParticle(at + 1, 'part')
      }
      return
    }

    const afterAt = (word === 'at' || word === '@') && freeWord(tokens, at + 1) !== ''
    const from = afterAt ? at + 1 : at
    const reading = readClock(tokens, from, {
      afterAt,
      afterDay: before === 'date',
      part: before === 'part' ? part : null,
      isBill: speaksOfMoney,
    })
    if (!reading) return
    if (found.clock && !found.clock.fromPart) {
      found.clock.guess = true
      return
    }
    found.clock = reading.clock
    const end = from + reading.length
    markRun(tokens, at, end - at, 'time')
    const [next, second] = [freeWord(tokens, end), freeWord(tokens, end + 1)]
    // "7 evening", "7 in the evening" and "9 at night".
    const place = end + (next === 'in' && second === 'the' ? 2 : next === 'at' && second === 'night' ? 1 : 0)
    const after = freeWord(tokens, place)
    const partAfter = URDU_PART_WORDS.get(after) ?? PART_WORDS.get(after)
    if (!partAfter) return
    if (!found.clock.plain) found.clock = hourBefore(tokens, end, partAfter) ?? found.clock
    part = partAfter
    markRun(tokens, end, place + 1 - end, 'time')
    markParticle(place + 1, 'time')
  }

  for (const [at, token] of tokens.entries()) {
    // What a reading took is passed over.
    if (token.mark || readRelative(at) || readNamedDay(at) || skipTime) continue
    readTime(at)
  }
  return found
}

const wholePart = (part: DayPart): ClockReading => ({
  hour: PART_HOURS[part],
  minute: 0,
  plain: false,
  guess: false,
  fromPart: true,
})

/** Gives a weekday its date, and a time alone its day: the next on which it is still to come. */
function settle({ day, weekday, clock, dayGuess }: Found, now: Date) {
  const today = isoDay(now)
  const daySaid = day !== null || weekday !== null
  const isAhead = !clock || new Date(now.getFullYear(), now.getMonth(), now.getDate(), clock.hour, clock.minute) > now
  if (!day && weekday) {
    const days = (weekday.weekday - weekdayOf(today) + 7) % 7
    day = shiftDay(today, days === 0 && (weekday.strict || !isAhead) ? 7 : days)
  }
  if (day && clock?.nextDay) day = shiftDay(day, 1)
  if (!day && clock) {
    day = isAhead ? today : shiftDay(today, 1)
    dayGuess ||= !isAhead
  }
  return { day, daySaid, dayGuess, clock }
}

const SIGN = String.raw`(?:rs\.?|pkr|[$£€])`
const AMOUNT = new RegExp(
  String.raw`^(?:${SIGN}?(?:\d{1,3}(?:,\d{3})+|\d{3,})(?:\.\d+)?|${SIGN}\d+(?:\.\d+)?|\d+(?:\.\d+)?k)$`,
)

/** Whether the words speak of a payment and say how much: "wifi 2500", "fee 50 usd". */
function isBill(words: string[]): boolean {
  const isMoney = (at: number) => CURRENCY_WORDS.has(words[at] ?? '')
  return (
    words.some((word) => BILL_WORDS.has(word)) &&
    words.some(
      (word, at) => AMOUNT.test(word) || (/^\d+(?:\.\d+)?$/.test(word) && (isMoney(at - 1) || isMoney(at + 1))),
    )
  )
}
