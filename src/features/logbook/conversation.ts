import { cutText } from '@/core/cut-text'
import { isoDay, shiftDay, WEEKDAYS, weekdayOf } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { formatMoney } from '@/features/money/amounts'
import { categoryFor } from '@/features/money/categories'
import { MOOD_EMOJI, MOOD_LABEL } from '@/features/moods/mood-rules'
import { amountIn, toMinor } from './figures'
import type { FiledLog } from './filing'
import type { MoneySetup } from './money-setup'
import { NOTE_LENGTH, type ParsedLogLine } from './read-clause'

type Read<Kind extends ParsedLogLine['kind']> = Extract<ParsedLogLine, { kind: Kind }>

/** What a card would file. */
export type LogDraft =
  /** `text`: the words that it was read from. */
  | (Read<'money'> & { text: string })
  | Read<'workout'>
  | Omit<Read<'checkin'>, 'date'>
  /** `part`: the line told of other things too. */
  | (Read<'unknown'> & { part: boolean })

export type LogCard = {
  /** Also that of the row that saving it writes. */
  id: string
  role: 'draft'
  draft: LogDraft
  state: 'open' | 'saving' | 'saved' | 'undoing' | 'undone' | 'ignored'
  /** The whole typed line. */
  source: string
  filed: FiledLog | null
  /** A rule has ticked a habit for it, which stays ticked when it is taken back. */
  ruled?: boolean
  /** A try to save it failed, perhaps after the server had stored it. */
  tried: boolean
  error: string | null
  picking: 'mood' | 'category' | null
}

export type LogMessage =
  { id: string; role: 'me'; text: string } | { id: string; role: 'bot'; lines: readonly string[] } | LogCard

export const HELLO_LINES: readonly string[] = [
  "Write what you did, the way you'd say it:",
  '“spent 500 on lunch”, “ran 5k in 30 min”, “feeling low”.',
  'I show what I read, and nothing is saved until you tap Save. /week and /money show your numbers, /undo takes back the last one.',
]

export const botSays = (...lines: string[]): LogMessage => ({ id: uuidv4(), role: 'bot', lines })

function draftOf(item: ParsedLogLine, line: string, isPart: boolean): LogDraft | null {
  if (item.kind === 'command') return null
  if (item.kind === 'money') return { ...item, text: isPart ? item.note : line }
  if (item.kind === 'checkin') return { kind: 'checkin', mood: item.mood, note: item.note }
  return item.kind === 'unknown' ? { ...item, part: isPart } : item
}

/** One card for each thing that a line tells of, after a word about how many there are. */
export function cardsFor(items: readonly ParsedLogLine[], line: string): LogMessage[] {
  const cards = items.flatMap((item): LogCard[] => {
    const draft = draftOf(item, line, items.length > 1)
    const fresh = {
      role: 'draft',
      state: 'open',
      source: line,
      filed: null,
      tried: false,
      error: null,
      picking: null,
    } as const
    return draft ? [{ id: uuidv4(), draft, ...fresh }] : []
  })
  if (cards.length < 2) return cards
  return [botSays(`I found ${cards.length} things. Tap Save on the ones that are right.`), ...cards]
}

/** What couldn't be read, as money; null where it names no amount of the person's currency. */
export function asMoney(draft: Extract<LogDraft, { kind: 'unknown' }>, currency: string | null): LogDraft | null {
  const amount = amountIn(draft.text.toLowerCase(), currency)
  if (amount === null) return null
  const { date, dayAsk, text } = draft
  return {
    kind: 'money',
    date,
    ...(dayAsk && { dayAsk }),
    amount,
    currency: null,
    category: 'other',
    categoryWord: null,
    note: cutText(text, NOTE_LENGTH),
    direction: 'spent',
    text,
  }
}

export const isFinished = ({ state }: LogCard): boolean => ['saved', 'undone', 'ignored'].includes(state)

/** "today", "yesterday", or the weekday. */
export function dayName(date: string, now: Date): string {
  const today = isoDay(now)
  if (date === today) return 'today'
  return date === shiftDay(today, -1) ? 'yesterday' : (WEEKDAYS[weekdayOf(date)] ?? date)
}

export const kickerOf = (draft: LogDraft): string => {
  if (draft.kind === 'money') return draft.direction === 'received' ? 'Money in' : 'Money'
  return { workout: 'Workout', checkin: 'Check in', unknown: 'Not sure' }[draft.kind]
}

const km = (metres: number) => `${Math.round(metres / 100) / 10} km`

/** What a card says that it read. */
export function lineOf(draft: LogDraft, setup: MoneySetup | undefined, now: Date): string {
  const ready = setup?.state === 'ready' ? setup : null
  switch (draft.kind) {
    case 'money': {
      const currency = draft.currency ?? ready?.currency
      const { emoji, label } = categoryFor(draft.category, ready?.categories)
      const minor = currency ? toMinor(draft.amount, currency) : null
      const amount = currency && minor !== null ? formatMoney(minor, currency) : String(draft.amount)
      return `${amount}${currency ? ` · ${emoji} ${label}` : ''} · ${dayName(draft.date, now)}`
    }
    case 'workout': {
      const { label, distanceM, minutes, detail, date } = draft
      const parts = [label, distanceM && km(distanceM), minutes && `${minutes} min`, detail, dayName(date, now)]
      return parts.filter(Boolean).join(' · ')
    }
    case 'checkin':
      return `${MOOD_EMOJI[draft.mood]} ${MOOD_LABEL[draft.mood]} · now`
    default:
      return draft.part ? `I couldn't read “${draft.text}”. Is it…` : "I couldn't read that one. Is it…"
  }
}

/** What keeps a card from being saved as it is. */
export function isBlocked(draft: LogDraft, setup: MoneySetup | undefined, checkins: string | undefined): boolean {
  if (draft.kind === 'checkin') return checkins !== 'on'
  if (draft.kind === 'unknown' || draft.dayAsk) return true
  if (draft.kind === 'workout') return draft.minutes === null
  return setup?.state !== 'ready' || setup.isOld === true || (draft.direction === 'received' && !setup.moneyIn)
}
