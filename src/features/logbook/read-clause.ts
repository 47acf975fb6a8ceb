import { cutText, oneLine } from '@/core/cut-text'
import type { ActivityKind } from '@/features/health/exercise-types'
import type { Mood } from '@/features/moods/mood-rules'
import { type DayAsk, dateFor } from './day-in'
import { currencyIn, mainAmount, metresIn, minutesIn, plainSigns } from './figures'
import { bareMood, moodIn, urduMoodIn } from './mood-in'
import { firstAt, oneOf, wordAt } from './whole-words'
import {
  ACTIVITY_WORDS,
  ARRIVED_WORDS,
  CATEGORY_WORDS,
  FILLER_WORDS,
  NEGATION_WORDS,
  RECEIVED_WORDS,
  SKIP_WORDS,
  SPEND_WORDS,
  TO_COME_WORDS,
} from './word-tables'

type Dated = {
  /** The person's local day. */
  date: string
  dayAsk?: DayAsk
}

export type LogCommand = 'week' | 'money_month' | 'undo' | 'help'

/** What one typed clause says. */
export type ParsedLogLine =
  | { kind: 'command'; command: LogCommand }
  | (Dated & {
      kind: 'money'
      /** In whole units of the currency. */
      amount: number
      /** Null where the clause names none. */
      currency: string | null
      category: string
      /** The word that told the category. */
      categoryWord: string | null
      note: string
      direction: 'spent' | 'received'
    })
  | (Dated & {
      kind: 'workout'
      activity: ActivityKind
      label: string
      minutes: number | null
      distanceM: number | null
      /** "3 x 10", "12 reps". */
      detail: string | null
    })
  | { kind: 'checkin'; date: string; mood: Mood; note: string }
  | (Dated & { kind: 'unknown'; text: string })

/** Words that a person has given a category of their own, in the order in which they were learned. */
export type CategoryCorrections = readonly (readonly [word: string, category: string])[]

export const NOTE_LENGTH = 280
const COMMANDS: Readonly<Record<string, LogCommand>> = { week: 'week', money: 'money_month', undo: 'undo' }

export function categoryIn(text: string, corrections: CategoryCorrections) {
  const rows = [...corrections.map(([word, key]) => [key, [word]] as const), ...CATEGORY_WORDS]
  for (const [key, words] of rows) {
    for (const word of words) {
      const place = wordAt(text, word)
      if (place) return { key, word, at: place.at }
    }
  }
  return null
}

/** Words of a sport without any: "running late", "watched the football", "too tired for gym". */
const NO_SPORT =
  /(?<!\w)(?:(?:ran|run|running) (?:late(?! at| in)|behind|errands|out of)|(?:watch(?:ed|ing)|too [a-z]+ for) (?:(?:the|a|some) )?[a-z]+)(?!\w)/g

/** What is paid for a sport: "gym fees", "running shoes", "bike petrol". */
const SPORT_COSTS =
  /(?<!\w)[a-z]+ (?:fees?|membership|shoes|boots|clothes|bat|racket|petrol|fuel|repairs?|service)(?!\w)/g

export function activityIn(text: string) {
  const blank = (words: string) => '_'.repeat(words.length)
  const sports = text.replace(NO_SPORT, blank).replace(SPORT_COSTS, blank)
  for (const { kind, label, words } of ACTIVITY_WORDS) {
    const at = firstOf(sports, words)
    if (at !== null) return { kind, label, at }
  }
  return null
}

function firstOf(text: string, words: readonly string[]): number | null {
  for (const word of words) {
    const place = wordAt(text, word)
    if (place) return place.at
  }
  return null
}

/** Whether the clause takes back what stands at this place: "didn't go to the gym", "gym nahi gaya". */
export function negated(text: string, at: number): boolean {
  const isSkipped = SKIP_WORDS.some((word) => {
    const place = wordAt(text, word)
    if (!place) return false
    return !(word.startsWith('skip') && /^\s*(?<!\w)rope(?!\w)/.test(text.slice(place.at + place.len)))
  })
  const from = firstAt(text, NEGATION_WORDS)
  return isSkipped || (from >= 0 && from < at)
}

/** Also beside a word of spending, unless that comes first: "gave me 50", "refund for what I bought". */
const CAME_IN = /(?<!\w)(?:(?:gave|paid|sent) (?:me|us)(?![\w$])|(?:refund|refunded|cashback|sold)(?!\w))/

/** "got 5000 from abbu", "got 1,200 from work", but not "got back from gym". */
const GOT_FROM = /(?<!\w)got(?!\w| (?:back|home) from)(?:[^,.]|(?<=\d)[,.](?=\d))*(?<!\w)from(?!\w)/
/** "got petrol money from work 2000", but "got a taxi from the airport 35" was paid. */
const GIVEN =
  /(?<!\w|to )(?:money|cash|payment|tips?|stipend|commission|fare|rent|kiraya|eidi|allowance|loan|share|reimburse[a-z]+)(?!\w)/
/** "maid salary 15000": what others earn is paid to them, but not "got driver wages from work". */
const THEIR_PAY =
  /^(?!.*(?<!\w)(?:got|received)(?!\w)).*(?<!\w)(?:maid|driver|cook|cleaner|nanny|help)(?:'s| ki)? (?:salary|wages|tankhwah|tankhah)(?!\w)/

/** Where a clause tells of money that came in, or -1. */
function moneyInAt(text: string, category: string | undefined, amountAt: number): number {
  const gotPaid = /(?<!\w)(?:got|get) paid(?!\w)/g
  const cameIn = text.search(CAME_IN)
  const spendAt = firstAt(text, SPEND_WORDS)
  if (cameIn >= 0 && (spendAt < 0 || cameIn <= spendAt)) return cameIn
  if (THEIR_PAY.test(text) || firstAt(text.replace(gotPaid, ' '), SPEND_WORDS) >= 0) return -1
  const received = firstAt(text, RECEIVED_WORDS)
  if (received >= 0) return received
  const got = GOT_FROM.exec(text)
  const isGiven = got && (amountAt < got.index + got[0].length || GIVEN.test(got[0]))
  if (got && (isGiven || !category || category === 'gifts')) return got.index
  return category === 'bills' ? -1 : firstAt(text, ARRIVED_WORDS)
}

function detailIn(text: string): string | null {
  const sets = /(?<!\d)(\d+)\s*(?:x|sets? of)\s*(\d+)/.exec(text)
  if (sets) return `${sets[1]} x ${sets[2]}`
  const reps = /(?<!\d)(\d+)\s*reps?(?!\w)/.exec(text)
  return reps && `${reps[1]} reps`
}

const within = (value: number | null, from: number, to: number) =>
  value !== null && value >= from && value <= to ? value : null

/** What is still to come was neither paid nor done, but "the last lunch till next week" was. */
const TO_COME = new RegExp(`(?<!\\w|till? )(?:${oneOf(TO_COME_WORDS)})(?!\\w|'s)`)
/** But "bought a ticket for tomorrow" was, and "groceries for tomorrow". "To be paid tomorrow" wasn't. */
const PAID_AHEAD =
  /(?<!\w|(?:be|gets?|getting|not|yet|n't|havent|plans?) )(?:(?:bought|booked|ordered|gave|paid|prepaid|spent)|for (?:tomorrow|next))(?!\w)/
/** "Tom owes me 20", "I have to pay rent 1450", "need 500 for rent", but not "forgot to log lunch 500". */
const NOT_DONE =
  /^\s*(?:(?:[a-z]+ ){0,2}(?:owes?|(?:will|i'll) pay)|(?:i )?(?:(?:forgot|have) to|need|want))(?! (?:to )?(?:log|add|note|write|mention|enter|record|track)(?!\w))(?!\w)/

/** Reads one clause, in English or Urdu. `own` is the person's currency, which "$" or "rupees" may mean. */
export function parseLine(
  text: string,
  now: Date,
  corrections: CategoryCorrections = [],
  own: string | null = null,
): ParsedLogLine {
  const clause = oneLine(plainSigns(text))
  const lower = clause.toLowerCase()
  const command = /^\/(\w+)/.exec(lower)?.[1]
  if (command)
    return { kind: 'command', command: Object.hasOwn(COMMANDS, command) ? (COMMANDS[command] ?? 'help') : 'help' }

  const { date, rest, ask } = dateFor(lower, now)
  const dated = { date, ...(ask && { dayAsk: ask }) }
  const note = cutText(clause, NOTE_LENGTH)
  const isToCome = TO_COME.test(rest)
  const isNotDone = NOT_DONE.test(rest)
  const activity = activityIn(rest)
  const currency = currencyIn(rest, own)
  const category = categoryIn(rest, corrections)
  const amount = mainAmount(rest, currency?.code ?? own)
  const spendAt = firstAt(rest, SPEND_WORDS)
  const receivedAt = moneyInAt(rest, category?.key, amount?.at ?? 0)

  if (amount && !isNotDone && (!isToCome || PAID_AHEAD.test(rest))) {
    const isTold = spendAt >= 0 || receivedAt >= 0 || GOT_FROM.test(rest) || THEIR_PAY.test(rest)
    const isMoney = isTold || currency || (category && !activity && !amount.counts)
    const places = [spendAt, receivedAt, currency?.at ?? -1, category?.at ?? -1, amount.at].filter((at) => at >= 0)
    if (isMoney && !negated(rest, Math.min(...places))) {
      return {
        kind: 'money',
        ...dated,
        amount: amount.value,
        currency: currency?.code ?? null,
        category: category?.key ?? 'other',
        categoryWord: category?.word ?? null,
        note,
        direction: receivedAt >= 0 ? 'received' : 'spent',
      }
    }
  }

  if (activity && !isNotDone && !isToCome && !negated(rest, activity.at)) {
    return {
      kind: 'workout',
      ...dated,
      activity: activity.kind,
      label: activity.label,
      minutes: within(minutesIn(rest), 1, 600),
      distanceM: within(metresIn(rest), 1, 300_000),
      detail: detailIn(rest),
    }
  }

  const feeling = moodIn(rest)
  if (feeling && !negated(rest, feeling.at)) {
    const at = lower.indexOf(feeling.phrase)
    const others = at < 0 ? clause : oneLine(clause.slice(0, at) + clause.slice(at + feeling.phrase.length))
    // "I'm feeling tired today" says no more than its mood.
    const isNote = others.length > 2 && others.split(' ').some((word) => !FILLER_WORDS.includes(word.toLowerCase()))
    return { kind: 'checkin', date, mood: feeling.mood, note: isNote ? cutText(others, NOTE_LENGTH) : '' }
  }
  const bare = bareMood(rest)
  if (bare) return { kind: 'checkin', date, mood: bare.mood, note: bare.many ? note : '' }
  const urdu = urduMoodIn(rest)
  if (urdu && !negated(rest, urdu.at)) return { kind: 'checkin', date, mood: urdu.mood, note }
  return { kind: 'unknown', ...dated, text: clause }
}
