import { cutText, oneLine } from '@/core/cut-text'
import { type DayAsk, dateFor } from './day-in'
import { amountsIn, plainSigns } from './figures'
import { bareMood } from './mood-in'
import {
  activityIn,
  type CategoryCorrections,
  categoryIn,
  NOTE_LENGTH,
  negated,
  type ParsedLogLine,
  parseLine,
} from './read-clause'
import { escaped, oneOf } from './whole-words'
import { DISTANCE_WORDS, HOUR_WORDS, MINUTE_WORDS, MULTIPLIERS } from './word-tables'

/** A line is cut into this many clauses; what follows stays together. */
const MAX_CLAUSES = 8

/** A stretch of the line. */
type Span = { start: number; end: number; isRest?: true }
type Entry = Span & { reading: ParsedLogLine }

const SEPARATORS = /[,;،\n!?؟۔.]|\s+(?:and then|and|aur|or phir|phir|then|also|but|اور)\s+|\s*[+&]\s*/gi
const LEAD = /^(?:(?:and|aur|then|phir|also|but)\s+)+/i
const SHORTENED = /(?<![a-z])(?:rs|dr|mr|mrs|ms|vs)$/i
const HAS_WORDS = /[a-z\d\u0600-\u06FF$£€₹]/i

const RUPEES = 'rs|pkr|rupees|rupee|rupaye|rupay'
const UNITS = oneOf([...Object.keys(MULTIPLIERS), ...HOUR_WORDS, ...MINUTE_WORDS, ...DISTANCE_WORDS])
/** "500", "rs 500", "5k", "45 min". */
const BARE_AMOUNT = new RegExp(
  `^(?:(?:rs\\.|${RUPEES}|usd|aed|sar|inr|${escaped('$')}|£|€|₹)\\s*)?\\d[\\d.,]*\\s*(?:${UNITS}|${RUPEES}|dollars?)?$`,
)

const fold = (text: string) =>
  plainSigns(text)
    .replace(/[ \t\u00A0]+/g, ' ')
    .trim()

function isInside(line: string, separator: string, at: number): boolean {
  const next = line[at + 1] ?? ''
  if (separator === ',') return /\d/.test(line[at - 1] ?? '') && /\d/.test(next)
  return separator === '.' && (/\d/.test(next) || SHORTENED.test(line.slice(Math.max(0, at - 8), at)))
}

/** A stretch without the room at its ends and the "and" at its beginning. */
function trimmed(line: string, start: number, end: number): Span {
  const text = line.slice(start, end)
  const room = text.length - text.trimStart().length
  const lead = LEAD.exec(text.trimStart())?.[0].length ?? 0
  return { start: start + room + lead, end: end - (text.length - text.trimEnd().length) }
}

function spansOf(line: string): Span[] {
  const cut: Span[] = []
  let from = 0
  for (const { 0: separator, index } of line.matchAll(SEPARATORS)) {
    if (isInside(line, separator, index)) continue
    cut.push(trimmed(line, from, index))
    from = index + separator.length
  }
  cut.push(trimmed(line, from, line.length))

  const spans: Span[] = []
  for (const span of cut) {
    if (span.start >= span.end || !HAS_WORDS.test(line.slice(span.start, span.end))) continue
    const last = spans.at(-1)
    const isMood = (one: Span) => bareMood(line.slice(one.start, one.end), true) !== null
    // "tired, sad" is one check-in.
    if (last && isMood(last) && isMood(span)) last.end = span.end
    else spans.push(span)
  }
  if (spans.length <= MAX_CLAUSES) return spans
  const [eighth] = spans.slice(MAX_CLAUSES - 1)
  return [
    ...spans.slice(0, MAX_CLAUSES - 1),
    { start: eighth?.start ?? 0, end: spans.at(-1)?.end ?? line.length, isRest: true },
  ]
}

/**
 * Reads a typed line, which may tell of several things: "kal petrol 3000 aur gym 1 ghanta". `own` is the person's
 * currency.
 */
export function parseLines(
  text: string,
  now: Date,
  corrections: CategoryCorrections = [],
  own: string | null = null,
): ParsedLogLine[] {
  const line = fold(text)
  if (line === '') return []
  const whole = () => [parseLine(line, now, corrections, own)]
  if (line.startsWith('/')) return whole()
  const spans = spansOf(line)
  if (spans.length === 0) return whole()

  const textOf = ({ start, end }: Span) => line.slice(start, end)
  const unread = (span: Span): ParsedLogLine => {
    const words = oneLine(textOf(span))
    const { date, ask } = dateFor(words.toLowerCase(), now)
    return { kind: 'unknown', date, ...(ask && { dayAsk: ask }), text: words }
  }
  /** Only a whole line is a command. */
  const read = (span: Span): ParsedLogLine => {
    const reading = parseLine(textOf(span), now, corrections, own)
    return reading.kind === 'command' ? unread(span) : reading
  }

  /** "lunch 500 coffee 200" are two things, each with its price. */
  function pricesOf(span: Span): Entry[] {
    const reading = read(span)
    const one = [{ ...span, reading }]
    const lower = textOf(span).toLowerCase()
    if (reading.kind !== 'money' || lower.length !== span.end - span.start) return one
    const amounts = amountsIn(lower)
    const cuts = new Set([...amounts.slice(1).map(({ at }) => at), ...amounts.slice(0, -1).map(({ end }) => end)])
    for (const cut of [...cuts].sort((a, b) => a - b)) {
      const parts = [
        { start: span.start, end: span.start + cut },
        { start: span.start + cut, end: span.end },
      ]
      const isPriced = (part: Span) => {
        const item = read(part)
        return item.kind === 'money' && item.categoryWord !== null
      }
      if (!parts.every(isPriced)) continue
      return parts.flatMap((part) => {
        const words = textOf(part)
        const start = part.start + words.length - words.trimStart().length
        return pricesOf({ start, end: part.end - (words.length - words.trimEnd().length) })
      })
    }
    return one
  }

  const entries = spans.flatMap((span) => (span.isRest ? [{ ...span, reading: unread(span) }] : pricesOf(span)))
  const lowerOf = (entry: Entry) => textOf(entry).toLowerCase()
  const put = (at: number, entry: Entry) => entries.splice(at, 2, entry)

  /** Whether a clause without words of its own belongs to its neighbour: "ran 5k, 30 min". */
  function joins(neighbour: ParsedLogLine, both: ParsedLogLine): boolean {
    if (both.kind !== 'money' && both.kind !== 'workout') return false
    if (neighbour.kind === 'unknown') return true
    if (neighbour.kind !== 'workout' || both.kind !== 'workout') return false
    return (
      (both.minutes !== null && both.minutes !== neighbour.minutes) ||
      (both.distanceM !== null && neighbour.distanceM === null)
    )
  }
  for (let at = 0; at < entries.length; at++) {
    const entry = entries[at]
    if (!entry || !BARE_AMOUNT.test(lowerOf(entry))) continue
    for (const first of [at - 1, at]) {
      const [before, after] = [entries[first], entries[first + 1]]
      if (!before || !after) continue
      const span = { start: before.start, end: after.end }
      const both = read(span)
      if (!joins((first === at ? after : before).reading, both)) continue
      put(first, { ...span, reading: both })
      at = first
      break
    }
  }

  // "coffee 300, chai" is one thing that was paid.
  for (let at = 0; at < entries.length; at++) {
    const entry = entries[at]
    if (entry?.reading.kind !== 'unknown') continue
    const lower = lowerOf(entry)
    const category = categoryIn(lower, corrections)
    if (!category || amountsIn(lower).length > 0 || activityIn(lower) || negated(lower, lower.length)) continue
    for (const first of [at, at - 1]) {
      const [before, after] = [entries[first], entries[first + 1]]
      const paid = (first === at ? after : before)?.reading
      if (!before || !after || paid?.kind !== 'money' || paid.category !== category.key) continue
      const span = { start: before.start, end: after.end }
      put(first, { ...span, reading: { ...paid, note: cutText(textOf(span), NOTE_LENGTH) } })
      // What stands before it may belong to it now: "milk, bread, eggs 12".
      at = first - 2
      break
    }
  }

  // A day that was named once holds for what follows, but not for moods, which are of now.
  let day: { date: string; ask?: DayAsk } | null = null
  return entries.map((entry) => {
    const named = dateFor(lowerOf(entry), now)
    if (named.said) day = { date: named.date, ask: named.ask }
    const { reading } = entry
    if (!day || reading.kind === 'command' || reading.kind === 'checkin') return reading
    const { dayAsk: _own, ...undated } = reading
    return { ...undated, date: day.date, ...(day.ask && { dayAsk: day.ask }) }
  })
}
