import { parseMeasure, parseMoney, plainDigits } from '@/core/numbers'
import { currencyOf, MAX_MINOR } from '@/features/money/amounts'
import { escaped, oneOf, wordAt } from './whole-words'
import {
  CURRENCY_MARKS,
  DISTANCE_WORDS,
  HOUR_WORDS,
  MEASURE_WORDS,
  MINUTE_WORDS,
  MULTIPLIERS,
  ONLY_BESIDE_NUMBERS,
} from './word-tables'

// Times, distances and amounts in a typed clause, whose letters are small.

const HOURS = oneOf(HOUR_WORDS)
const MINUTES = oneOf(MINUTE_WORDS)
const TIMES = oneOf(Object.keys(MULTIPLIERS))

const HALF_HOUR = /(?<![a-z])aadha\s+ghant/
const HOUR_AND_HALF = /(?<![a-z])(?:dedh|deedh)\s+ghant/
const MEASURES = oneOf([...MEASURE_WORDS, ...HOUR_WORDS, ...MINUTE_WORDS])
/** A whole number with all its marks: what stands behind one of them, or in a time such as "13:30", is no number of its own. */
const NUMBER = '(?<!\\d|\\d[.,:])((?:(?<!\\S)[.,])?\\d(?:[\\d.,]*\\d)?)'
/** "1h 30", but not "1 hour 5 km". */
const HOURS_AND_MINUTES = new RegExp(
  `${NUMBER}\\s*(?:${HOURS})\\s*(?:(?:and|aur)\\s*)?(\\d+)(?!\\d|[.,]\\d)(?:\\s*(${MINUTES}|m)(?![a-z])|(?!\\s*(?:${MEASURES}|k)(?![a-z]))(?![a-z]))`,
)
const ONLY_HOURS = new RegExp(`${NUMBER}\\s*(?:${HOURS})(?![a-z])`)
const ONLY_MINUTES = new RegExp(`${NUMBER}\\s*(?:${MINUTES})(?![a-z])`)

/** In whole minutes or metres. */
function measured(number: string | undefined, size: number, more = 0): number | null {
  // Nobody counts minutes in thousandths.
  const value = number === undefined ? null : parseMeasure(number, size === 1)
  return value === null ? null : Math.round(value * size + more)
}

export function minutesIn(text: string): number | null {
  if (HALF_HOUR.test(text)) return 30
  if (HOUR_AND_HALF.test(text)) return 90
  const both = HOURS_AND_MINUTES.exec(text)
  if (both && (both[3] || Number(both[2]) < 60)) return measured(both[1], 60, Number(both[2]))
  const hours = ONLY_HOURS.exec(text)
  return hours ? measured(hours[1], 60) : measured(ONLY_MINUTES.exec(text)?.[1], 1)
}

const MILE = 1609.344
const DISTANCES = oneOf(DISTANCE_WORDS)
const DISTANCE = new RegExp(`${NUMBER}\\s*(${DISTANCES})(?![a-z]|\\s*steps)`)

export function metresIn(text: string): number | null {
  const [, number, unit = ''] = DISTANCE.exec(text) ?? []
  return measured(number, /^(?:mi|meel)/.test(unit) ? MILE : 1000)
}

/** An amount in whole units, where it stands, and whether it may just count something: "2 chai". */
export type Amount = { value: number; at: number; end: number; counts: boolean }

/** What stands before the last digits of "0300-1234567", "0300 1234567" and "0300 123-4567". */
const CALLED = '(?<!\\d)0\\d{2,}(?:-| (?=\\d{6}|\\d+-\\d))(?:\\d+-)*'
/** ".50" isn't fifty, and nothing in "13:30" is money. */
const AMOUNTS = new RegExp(
  `(?<![\\d,]|\\d[.:]|(?<![a-z])\\.|${CALLED})(\\d(?:[\\d.,]*\\d)?)(?!\\d|[.,:]\\d|\\s*%)(?:\\s*(${TIMES})(?![a-z]))?(?!\\s*(?:${MEASURES})(?![a-z]))`,
  'g',
)

const ALL_MARKS = oneOf(CURRENCY_MARKS.flatMap(({ signs, words }) => [...signs, ...words]).map(escaped))
const MONTHS =
  'jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?'
/** Numbers that are no money, though nothing that is measured stands behind them. */
const NO_MONEY = new RegExp(
  [
    // "1h30", "1 hour 30m"
    `\\d\\s*(?:${HOURS})(?:\\d\\d|\\s*\\d+\\s*m)(?![a-z\\d])`,
    // "at 12", "at 9.30", but not "at 12 dollars" or "at 3.50 each"
    `(?<![a-z])at\\s+(?:1?\\d|2[0-3])(?:[.:][0-5]\\d)?(?![\\d.,:]*\\d|\\s*(?:each|${TIMES}|${ALL_MARKS})(?![a-z]|\\s*\\d))`,
    // "12 p.m."
    '(?<!\\S)\\d+\\s*[ap]\\.m',
    // "15 march", "on march 15"
    `(?<!\\S)[1-3]?\\d\\s+(?:${MONTHS})(?![a-z])`,
    `(?<![a-z])on\\s+(?:${MONTHS})\\s+[1-3]?\\d(?![\\d.,]*\\d)`,
    '(?<=(?<![a-z])(?:weigh(?:s|ed|t)?(?![a-z]).*|(?:lost|gained)\\s+))\\d[\\d.,]*\\s*pounds?(?![a-z])',
    // The count in "bought 12 eggs for 3.50"
    `(?<=(?<![a-z])bought\\s+)\\d+(?=\\s+(?!(?:${TIMES}|${ALL_MARKS})(?![a-z]))[a-z][a-z ]*\\sfor\\s+\\d[\\d.,]*(?:$|\\s+(?:at|from|in|on)(?![a-z])))`,
    // "1 200" may be a thousand and more, or the price of one.
    '(?<![\\d.,:-]|\\d\\s)[1-9]\\d{0,2}\\s\\d{3}(?![\\d.,:-]*\\d|\\s\\d)',
  ].join('|'),
  'g',
)

/** All amounts in their order. One with more decimals than its currency has is none: "1.500" may be a thousand. */
export function amountsIn(text: string, decimals = 2): Amount[] {
  const money = text.replace(NO_MONEY, (found) => '_'.repeat(found.length))
  return [...money.matchAll(AMOUNTS)].flatMap((found) => {
    const [all, number = '', times] = found
    const value = (parseMoney(number, times ? number.length : decimals) ?? 0) * (times ? (MULTIPLIERS[times] ?? 1) : 1)
    // Nobody pays "03001234567": they call it.
    if (!Number.isFinite(value) || value <= 0 || /^0\d/.test(number)) return []
    return {
      value: Math.round(value * 100) / 100,
      at: found.index,
      end: found.index + all.length,
      counts: !times && /^\d$/.test(number),
    }
  })
}

const decimalsOf = (currency: string | null) => (currency === null ? 2 : currencyOf(currency).decimals)

export const amountIn = (text: string, currency: string | null): number | null =>
  amountsIn(text, decimalsOf(currency))[0]?.value ?? null

const MARK_BEFORE = new RegExp(`(?<![a-z])(?:${ALL_MARKS})\\s*$`)
const MARK_AFTER = new RegExp(`^\\s*(?:${ALL_MARKS})(?![a-z])`)
const isMarked = (text: string, { at, end }: Amount) =>
  MARK_BEFORE.test(text.slice(0, at)) || MARK_AFTER.test(text.slice(end))

/** The amount that a clause is about: the largest beside a currency's mark, or else the largest. "$5 for 12 eggs" is 5. */
export function mainAmount(text: string, currency: string | null): Amount | null {
  const amounts = amountsIn(text, decimalsOf(currency))
  const marked = amounts.filter((amount) => isMarked(text, amount))
  const [first, ...others] = marked.length > 0 ? marked : amounts
  return first ? others.reduce((most, amount) => (amount.value > most.value ? amount : most), first) : null
}

/** In whole minor units; null for more than one entry holds. */
export function toMinor(amount: number, currency: string): number | null {
  const minor = Math.round(amount * 10 ** currencyOf(currency).decimals)
  return minor > 0 && minor <= MAX_MINOR ? minor : null
}

const besideNumber = (word: string) =>
  new RegExp(`(?<![a-z])${escaped(word)}\\.?(?=\\s*\\d)|(?<=\\d\\s*(?:(?:${TIMES})\\s*)?)${escaped(word)}(?![a-z])`)

function markAt(text: string, mark: string, isSign: boolean): number {
  if (isSign) return text.indexOf(mark)
  if (ONLY_BESIDE_NUMBERS.includes(mark)) return text.search(besideNumber(mark))
  return wordAt(text, mark)?.at ?? -1
}

/**
 * The currency that a clause names. "$" or "rupees" mean the person's own where that is a dollar or a rupee, as people
 * everywhere call theirs just so.
 */
export function currencyIn(text: string, own: string | null = null): { code: string; at: number } | null {
  for (const { code, signs, words, alike } of CURRENCY_MARKS) {
    for (const mark of [...signs, ...words]) {
      const at = markAt(text, mark, signs.includes(mark))
      if (at < 0) continue
      return { code: own && alike?.by.includes(mark) && alike.codes.includes(own) ? own : code, at }
    }
  }
  return null
}

const HALVES = new RegExp(`(?<![\\d.,/])(?:(\\d+)\\s+)?1/2(?=\\s*(?:${HOURS}|${DISTANCES})(?![a-z]))`, 'gi')

/**
 * A typed text with the digits and apostrophes that the tables know. Between digits an Arabic comma is a decimal one, and
 * "12 000" and "1'250" are twelve thousand and a thousand and more. "2 250" may be the price of two, and "0800 000 123" is
 * somebody's number. "1 1/2 hours" are 1.5.
 */
export const plainSigns = (text: string): string =>
  plainDigits(text)
    .replace(/(?<=\d)،(?=\d)/g, ',')
    .replace(HALVES, (_, wholes = '0') => `${wholes}.5`)
    .replace(/[\u2018\u2019\u02BC\u2032]/g, "'")
    .replace(/(?<!\d|\d{3}\s)[1-9]\d{0,2}(?:\s\d{3})*\s000(?!\d|\s\d{3})/g, (number) => number.replace(/\s/g, ','))
    .replace(/(?<=\d)'(?=\d{3}(?!\d))/g, ',')
