import { DAY_MS, isoDay, WEEKDAYS } from '@/core/days'
import { plainCode } from '@/core/numbers'
import { readClock } from '@/core/read-clock'
import { MONTH_WORDS } from '@/features/todos/line/line-words'
import { parseTodo } from '@/features/todos/line/parse-todo'

// The time that somebody types before what they want to be reminded of.

const UNIT_MS: Record<string, number> = { m: 60_000, h: 3_600_000, d: DAY_MS }

/** The hour where none is said, and those that may be said. A night goes on after midnight. */
const PARTS: Record<string, [usual: number, from: number, to: number]> = {
  morning: [9, 4, 11],
  afternoon: [13, 12, 18],
  evening: [18, 16, 23],
  night: [20, 17, 28],
  tonight: [20, 17, 28],
}

const PART = Object.keys(PARTS).join('|')
const WEEKDAY = WEEKDAYS.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`.toLowerCase()).join('|')
const DAY = `(?:on |this )?(today|tonight|tomorrow|tmrw|${WEEKDAY}|this(?= (?:${PART}) ))(?:(?<!tonight) (${PART}))?`
const UNIT = '(m(?:in(?:[iu]t\\w*|s)?)?|h(?:(?:ou)?rs?)?|d(?:ays?)?)'
const MONTH = [...MONTH_WORDS.keys()].join('|')
const OTHER_UNIT = '(?:sec|second|wk|week|mo|mth|month|yr|year)s?'
/** "8 30", "2 weeks", "5 march" and "10 past 3" begin with no hour, nor does "10 min walk". */
const NO_HOUR = `\\d+ (?:\\d|(?:past|${OTHER_UNIT}|${MONTH}) )`
const HOUR = `(?!${NO_HOUR}|\\d+ ${UNIT} )(?:[01]?\\d|2[0-3])(?:[:.][0-5]\\d)?`
const HALF_DAY = '(?:0?[1-9]|1[0-2])(?:[:.][0-5]\\d)? ?[ap]\\.?m\\.?'

/** "7:30 pm, call mum" and "7:30 pm - call mum" mean the same without the mark. "7: 30" isn't seven. */
const form = (words: string) => new RegExp(`^(?:${words})(?:(?<!(?:^| )\\d+(?=: \\d))[,;:]| [-–—](?! \\d))? `)
const FORMS = {
  /** "1 hour 30" goes on, "10 min 30 squats" doesn't. */
  span: form(`(\\d+) ?${UNIT}(?:' time| from now)?(?! (?:before|after|(?<=h\\w* )(?:15|30|45)) )`),
  day: form(DAY),
  clock: form(`(?:at |@ ?)?(${HALF_DAY}|${HOUR})(?: o.?clock)?`),
  part: form(`(?:in the|at) (${PART})`),
  /** Behind a time "friday" may be Friday prayers, and "9 pm tomorrow is the exam" is for today. */
  dayBehind: form(`(?!${WEEKDAY})${DAY}(?! (?:is|are|will) )`),
}

/** "19h" is seven in the evening to many, and nobody counts so many hours. "In 19h" does. */
const CLOCK_OR_SPAN = /^(?:1[3-9]|2[0-3]) ?h[,;:]? (?!from now )/

const NUMBER = 'one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve'
const JOINS = 'and|or|to|till|past|at|on|on the|by|from|around|about|[-–&+@]'
/** The next words say more of the time than was read: "8 to 9", "9am every day". */
const GOES_ON = new RegExp(
  `^(?:${[
    NO_HOUR,
    HALF_DAY,
    '\\d+(?:[:h]|[-–/]\\d|-?ish )',
    `(?:${JOINS}) ?(?:\\d|(?:${NUMBER}|tomorrow|${WEEKDAY}) )`,
    `(?:and|in) \\w+ (?:half|${UNIT}|${OTHER_UNIT}) `,
    // "The 28th" is a day, "the 2nd coat" and "40th birthday" aren't.
    `(?:the )?(?:\\d+th|\\d\\d(?:st|nd|rd)|\\d\\w\\w (?:of )?(?:${MONTH})|\\d+\\.\\d+\\.) (?!birthday |anniversary )`,
    `(?:${MONTH}) \\d`,
    '(?:the )?day after ',
    '(?:every(?:day)?|each|next (?:week|month)) ',
    `(?:on )?(?:weekday|weekend|${WEEKDAY})(?:s |[-–/])`,
  ].join('|')})`,
)
/** Behind a time alone these say the day. "Tomorrow 9am sun cream" has said it. */
const MAYBE_DAY = /^(?:sat|sun|daily|on the first(?! floor)) /
/** Somewhere else in the day than where an hour was read that may be either half's, or none. */
const HINT = new RegExp(
  `^(?:(?:at )?(?:midnight|half (?:past|\\d+)|quarter (?:to|past))|before|after|until|early) |(?:^|\\b(?:at|this|in the) )(?:${PART}) |\\btonight `,
)
/** "The 7:30 train", "by 5 pm", "for tomorrow" and "tomorrow is the exam" are no times to be reminded at. */
const NO_TIME = /\b(?:(?:the|by|for|my|before|due(?: on)?|about(?! \d)) )+\S+|\S+ (?:is|are|will) /g

/** What the words behind the time say of one, "@7" and "at 7.30" written as they are known there. */
const hear = (words: string, now: Date) =>
  parseTodo(
    words
      .replace(NO_TIME, '')
      .replace(/@ ?/g, 'at ')
      .replace(/(at \d+)\.(?=\d)/g, '$1:'),
    now,
  )

/** Days later at a local time, whatever the clocks do in between. */
export const dayAt = (now: Date, later: number, hour: number, minute = 0) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + later, hour, minute)

function daysUntil(day: string, now: Date): number {
  const weekday = WEEKDAYS.findIndex((name) => name.toLowerCase().startsWith(day))
  return { today: 0, tonight: 0, this: 0, tomorrow: 1, tmrw: 1 }[day] ?? ((weekday - now.getDay() + 7) % 7 || 7)
}

/**
 * Reads the time at the beginning of what was typed, "10m", "in 2 hours", "tomorrow morning at 8" or "friday", and what
 * follows it. Where the words behind it go on with the time, or say the day or the hour that it leaves open, another one may
 * be meant: then there is none, and they are asked. The instant is a number: "99999999999d" is no date.
 */
export function parseWhen(text: string, now: Date): { at: number; rest: string } | null {
  const typed = text.trim().split(/\s+/)
  const words = `${typed.map(plainCode).join(' ').toLowerCase()} `
    .replace(/\b12 noon\b/g, '12 pm')
    .replace(/\b(?:noon|midday)\b/g, '12pm')
    .replace(/^in (?:an?|one) (?=hour|day)/, 'in 1 ')
  let left = words.replace(/^in /, '')
  const take = (wanted: RegExp) => {
    const [all = '', ...said] = wanted.exec(left) ?? []
    left = left.slice(all.length)
    return said
  }
  const answer = (at: Date | number) => {
    const taken = words.slice(0, words.length - left.length).split(' ').length - 1
    return { at: Number(at), rest: typed.slice(taken).join(' ') }
  }

  if (CLOCK_OR_SPAN.test(words)) return null
  const [amount, unit = ''] = take(FORMS.span)
  if (amount) {
    const saysHour = unit.startsWith('d') && (HINT.test(left) || hear(left, now).dueTime)
    const goesOn = FORMS.span.test(left) || GOES_ON.test(left) || saysHour
    return goesOn ? null : answer(now.getTime() + Number(amount) * (UNIT_MS[unit.charAt(0)] ?? 0))
  }

  let [day, part] = take(FORMS.day)
  const [clock] = take(FORMS.clock)
  if (!day && !clock) return null
  part ??= take(FORMS.part)[0]
  // "9 pm: tomorrow we leave at 7" has said when.
  const mark = words.at(-left.length - 2) ?? ''
  if (!day && !/[,;:]/.test(mark)) {
    const behind = take(FORMS.dayBehind)
    day = behind[0]
    part ??= behind[1]
  }

  const { hour, minute } = readClock(clock ?? '') ?? { hour: 9, minute: 0 }
  const isSure = hour > 12 || /^0|m/.test(clock ?? '')
  const [usual, from, to] = PARTS[part ?? day ?? ''] ?? [hour, hour, hour]
  // "At 6" is hardly meant for the early morning, as in to-dos, and "2 eggs" is no hour.
  if (clock && !isSure && from === to && hour > 0 && hour < 7) return null
  const meant = clock ? from + ((hour - from + 48) % (isSure ? 24 : 12)) : usual
  if (meant > to) return null
  const later = day && daysUntil(day, now)
  // "This friday", said on one, may be today.
  if (later === 7 && words.slice(0, words.length - left.length).includes('this ')) return null
  // After midnight "tonight at 1" is soon.
  const days = later ? [later] : day ? [-1, 0] : [-1, 0, 1]
  const times = days.map((one) => dayAt(now, one, meant, minute))
  const at = times.find((one) => one > now) ?? times.at(-1) ?? now
  if (clock && mark === ':') return answer(at)

  const heard = hear(left, now)
  const isOpen = !clock || !(isSure || from < to)
  const isOtherTime = (!clock && heard.dueTime !== null) || (isOpen && HINT.test(left))
  const isOtherDay = !day && (MAYBE_DAY.test(left) || (heard.daySaid && heard.dueDate !== isoDay(at)))
  return GOES_ON.test(left) || isOtherTime || isOtherDay ? null : answer(at)
}
