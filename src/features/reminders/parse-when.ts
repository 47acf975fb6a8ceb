import { DAY_MS, WEEKDAYS } from '@/core/days'
import { plainCode } from '@/core/numbers'
import { readClock } from '@/core/read-clock'

// The time that somebody types before what they want to be reminded of. Where it may be meant otherwise there is none, and
// they are asked.

const MINUTE_MS = 60_000
const UNIT = /^(?:m(?:in(?:ute)?s?)?|h(?:(?:ou)?rs?)?|d(?:ays?)?)$/
const UNIT_MS: Record<string, number> = { m: MINUTE_MS, h: 60 * MINUTE_MS, d: DAY_MS }

/** The hour where none is said, and those that may be said. A night goes on after midnight. */
const PARTS = {
  morning: { usual: 9, from: 1, to: 11 },
  afternoon: { usual: 13, from: 12, to: 18 },
  evening: { usual: 18, from: 16, to: 23 },
  night: { usual: 20, from: 17, to: 28 },
}
type Part = keyof typeof PARTS

const isPart = (word = ''): word is Part => Object.hasOwn(PARTS, word)

/** `isSure` says which half of the day is meant: "7 pm", "19:00", "noon". */
type Clock = { hour: number; minute: number; isSure: boolean }
type Day = { later: number; part?: Part }
type Read<T> = (T & { words: number }) | null

/** Days later at a local time, whatever the clocks do in between. */
export const dayAt = (now: Date, later: number, hour: number, minute = 0) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + later, hour, minute)

/** "10m", "10 min", "half an hour", and several of them: "1 hour and 30 minutes". */
function readSpan(words: string[]): Read<{ ms: number }> {
  const [first = '', second = '', third = ''] = words
  if (`${first} ${second} ${third}` === 'half an hour') return { ms: 30 * MINUTE_MS, words: 3 }
  const [, amount = '', joined = ''] = /^(\d+)([a-z]*)$/.exec(first) ?? []
  const unit = joined || second
  if (amount === '' || !UNIT.test(unit)) return null
  const span = { ms: Number(amount) * (UNIT_MS[unit.charAt(0)] ?? 0), words: joined ? 1 : 2 }
  const next = span.words + (words[span.words] === 'and' ? 1 : 0)
  const more = readSpan(words.slice(next))
  return more ? { ms: span.ms + more.ms, words: next + more.words } : span
}

/** "9am", "21:00", "7:30 p.m.", "8 o'clock", "half past 8" or "noon", also after "at". */
function readTime([first = '', second = '', ...others]: string[]): Read<Clock> {
  if (first === 'at') {
    const time = second === 'at' ? null : readTime([second, ...others])
    return time && { ...time, words: time.words + 1 }
  }
  if (first === 'noon' || first === 'midnight')
    return { hour: first === 'noon' ? 12 : 0, minute: 0, isSure: true, words: 1 }
  const minutes = { half: 30, quarter: 15 }[first]
  if (minutes && (second === 'past' || (second === 'to' && first === 'quarter')) && /^\d/.test(others[0] ?? '')) {
    const time = readTime(others)
    if (time?.minute !== 0) return null
    const all = time.hour * 60 + (second === 'past' ? minutes : 1440 - minutes)
    return { ...time, hour: Math.floor(all / 60) % 24, minute: all % 60, words: time.words + 2 }
  }
  const half = /^[ap]\.?m\.?$/.test(second) ? readClock(`${first} ${second}`) : null
  const clock = half ?? readClock(first)
  const isSure = half !== null || /m\.?$/.test(first) || (clock?.hour ?? 0) > 12
  return clock && { ...clock, isSure, words: half || /^o['’]?clock$/.test(second) ? 2 : 1 }
}

/** "tomorrow", "tonight", "this evening", "friday" or "fri", also after "on". */
function readDay([first = '', second = '']: string[], now: Date): Read<Day> {
  if (first === 'on') {
    const day = second === 'on' ? null : readDay([second], now)
    return day && { ...day, words: 2 }
  }
  if (first === 'this' && isPart(second)) return { later: 0, part: second, words: 2 }
  if (first === 'tomorrow' || first === 'tmrw') return { later: 1, words: 1 }
  if (first === 'today') return { later: 0, words: 1 }
  if (first === 'tonight') return { later: 0, part: 'night', words: 1 }
  const names = WEEKDAYS.map((name) => name.toLowerCase())
  const weekday = names.findIndex((name) => first === name || first === name.slice(0, 3))
  return weekday < 0 ? null : { later: (weekday - now.getDay() + 7) % 7 || 7, words: 1 }
}

/** Behind a time "friday" may be Friday prayers, and "9 pm tomorrow is the exam" is for today. */
function readDayAfter(words: string[], now: Date): Read<Day> {
  const day = /^(?:on|this|to(?:day|night|morrow)|tmrw)$/.test(words[0] ?? '') ? readDay(words, now) : null
  return day && !/^(?:is|are|will)$/.test(words[day.words] ?? '') ? day : null
}

/** "in the morning" and "at night"; right behind a day "morning" alone. */
function readPart([first, second, third]: string[], isBehindDay: boolean): Read<{ part: Part }> {
  if (isBehindDay && isPart(first)) return { part: first, words: 1 }
  if (first === 'at' && second === 'night') return { part: 'night', words: 2 }
  return first === 'in' && second === 'the' && isPart(third) ? { part: third, words: 3 } : null
}

/** The time in its part of the day: "tonight at 9" is in the evening, and "tonight at 1" after midnight. */
function timeIn(part: Part, clock: Clock | null, later: number, now: Date): Date | null {
  const { usual, from, to } = PARTS[part]
  if (!clock) return dayAt(now, later, usual)
  const hours = clock.isSure ? [clock.hour, clock.hour + 24] : [0, 12, 24].map((more) => (clock.hour % 12) + more)
  const isNightNow = part === 'night' && later === 0
  const times = hours
    .filter((hour) => (hour >= from && hour <= to) || (isNightNow && hour < 5))
    .map((hour) => dayAt(now, later, hour, clock.minute))
  return times.find((at) => at > now) ?? times[0] ?? null
}

const oneOf = (...forms: string[]) => `(?:${forms.join('|')})`
/** Whole words, whatever follows. */
const whole = (list: string) => `${oneOf(...list.split(' '))}(?= |$)`

const HOUR = oneOf('\\d{1,2}', ...'one two three four five six seven eight nine ten eleven twelve'.split(' '))
const CLOCK = oneOf(
  '\\d{1,2}:\\d*',
  `${HOUR}(?:[:.]\\d\\d)? ?(?:[ap]\\.?m\\.?|o['’]?clock|-?ish|[ap])`,
  `(?:half|quarter) \\w+ ${HOUR}`,
  'noon|midnight',
)
const ABOUT = '(?:at|around|about) '
const PART = '(?:in the|this) (?:morning|afternoon|evening)|at night'
const TIME = `${oneOf(`(?:${ABOUT})?${CLOCK}`, `${ABOUT}${HOUR}`, PART)}(?= |$)`
const MONTH = whole(
  'jan january feb february mar march apr april may jun june jul july aug august sep sept september oct october ' +
    'nov november dec december',
)

/** A time further on. "The 7:30 train" and "by 5 pm" are none to be reminded at. */
const HAS_TIME = new RegExp(`(?<!\\S)(?<!\\b(?:by|before|after|until|from|since|for|the|my|our|an?) )${TIME}`)
/** The next words say more of the time than was read: "8 to 9", "5 march", "every day". */
const MORE = [
  TIME,
  '(?:and|or|to|by|from|past|in|-|–) (?:\\d|noon|a half)',
  '\\d{1,2}(?:-\\d|h)',
  `(?:on )?(?:the )?\\d+(?:th|st|nd|rd)? ${MONTH}`,
  `(?:next )?${whole('week month year')}`,
  'next \\w+day(?= |$)|every ',
]
const GOES_ON = new RegExp(`^${oneOf(...MORE)}`)
/** Behind a number they make no hour of it: "2 weeks", "5 march", "8 30". */
const NO_HOUR = new RegExp(`^${oneOf('\\d', whole('sec secs seconds weeks months years'), MONTH)}`)
/** Behind a day, or behind "10m": some time that the app doesn't know. */
const MEALS = whole('sunrise sunset breakfast lunch dinner bedtime fajr zuhr dhuhr asr maghrib isha')
const SOME_TIME = new RegExp(`^${oneOf(whole('before after until early ago lunchtime bedtime'), `at ${MEALS}`)}`)

/**
 * Reads the time at the beginning of what was typed, "10m", "in 2 hours", "tomorrow morning at 8" or "friday", and what
 * follows it. The instant is a number: "99999999999d" is no date.
 */
export function parseWhen(text: string, now: Date): { at: number; rest: string } | null {
  const typed = text.trim().split(/\s+/)
  // "7:30 pm, call mum" means the same without its comma. "7: 30" isn't seven.
  const words = typed.map((word, at) =>
    plainCode(word)
      .toLowerCase()
      .replace(/^\d/.test(plainCode(typed[at + 1] ?? '')) ? /[,;]$|(?<!^\d+):$/ : /[,;:]$/, ''),
  )
  let end = words[0] === 'in' && words[1] !== 'the' ? 1 : 0
  if (end === 1 && /^an?$/.test(words[1] ?? '') && UNIT.test(words[2] ?? '')) words[1] = '1'
  const take = <T>(read: (words: string[]) => Read<T>) => {
    const found = read(words.slice(end))
    end += found?.words ?? 0
    return found
  }
  const left = () => words.slice(end).join(' ')
  const answer = (at: Date | number) => ({ at: Number(at), rest: typed.slice(end).join(' ') })

  const span = take(readSpan)
  if (span) {
    if (/^from now(?= |$)/.test(left())) end += 2
    return GOES_ON.test(left()) || SOME_TIME.test(left()) ? null : answer(now.getTime() + span.ms)
  }

  const before = take((next) => readDay(next, now))
  const partBefore = before?.part ?? take((next) => readPart(next, before !== null))?.part
  const clock = take(readTime)
  const partAfter = take((next) => readPart(next, false))?.part
  // "9 pm: tomorrow we leave at 7" has said when.
  const isSaid = before !== null || !clock || /[,;:]$/.test(typed[end - 1] ?? '')
  const after = isSaid ? null : take((next) => readDayAfter(next, now))
  const partOfDay = after && (after.part ?? take((next) => readPart(next, true))?.part)
  const day = before ?? after
  const [part, other] = [partBefore, partAfter, partOfDay].filter((one) => one != null)
  if ((!day && !part && !clock) || other) return null

  const rest = left()
  const isNumber = /^\d+$/.test(words[end - 1] ?? '')
  if (GOES_ON.test(rest) || (isNumber && NO_HOUR.test(rest))) return null
  if (!clock && (SOME_TIME.test(rest) || HAS_TIME.test(rest))) return null
  // Tomorrow's midnight is when tomorrow begins, or when it ends.
  if (day && !part && words.slice(0, end).includes('midnight')) return null

  // "7 evening walk" is in the evening, too.
  const next = words[end]
  const within = part ?? (clock && !clock.isSure && isPart(next) ? next : null)
  const later = day?.later ?? 0
  const at = within ? timeIn(within, clock, later, now) : dayAt(now, later, clock?.hour ?? 9, clock?.minute)
  if (!at || day) return at && answer(at)
  const coming = at > now ? at : dayAt(now, 1, at.getHours(), at.getMinutes())
  return namesOther(rest, coming, now) ? null : answer(coming)
}

/** Whether the words put a time without a day on another one: "9am call mum tomorrow", "1pm friday prayers". */
function namesOther(words: string, at: Date, now: Date): boolean {
  const [, first = ''] = /^(mon|tue|wed|thu|fri|\w+sday|\w+[nir]day)(?= |$)/.exec(words) ?? []
  const [, last = ''] = /(?<!\b(?:for|by|until|before|after|about|from|of|the|is) )(?<!\S)(\S+)$/.exec(words) ?? []
  return [first, last].some((word) => {
    const day = readDay([word], now)
    return day && (dayAt(now, day.later, 0).getDay() !== at.getDay() || (day.part && at.getHours() < 17))
  })
}
