import { timeWords } from '@/core/date-words'
import { DAY_MS, isoDay, nextWeekdayAt } from '@/core/days'
import { joined, type NudgeFacts } from '@/core/joins'

/** The name of a kind of reminder: "habit". Each stands in the `joins.ts` of its feature. */
export type NudgeKind = string

const factsOf = (kind: NudgeKind): NudgeFacts =>
  joined('nudges').find((kinds) => Object.hasOwn(kinds, kind))?.[kind] ?? { rank: 1 }

/** One nudge laid on a day; without a key it answers to its kind. */
export type NudgeEntry = { kind: NudgeKind; key?: string; id: string; at: string; own?: true }

/** What was laid, by local day. */
export type Ledger = Record<string, NudgeEntry[]>

export type QuietHours = { on: boolean; start: number; end: number }

/** Nudges a day, those delivered already included. */
export const MAX_PER_DAY = 2
/** So many of the app's own ideas unseen: every other day is enough. */
export const BACK_OFF_AFTER = 3
/** So many unseen: no more. */
export const STOP_AFTER = 7
export const DEFAULT_QUIET: QuietHours = { on: true, start: 22, end: 8 }

export function inQuietHours(hour: number, { on, start, end }: QuietHours): boolean {
  if (!on || start === end) return false
  return start > end ? hour >= start || hour < end : hour >= start && hour < end
}

/** When a nudge wanted at `date` is delivered: half an hour before the quiet hours open, else when they close. */
export function deliveryTime(date: Date, quiet: QuietHours): Date {
  if (!inQuietHours(date.getHours(), quiet)) return date
  const { start, end } = quiet
  const moved = new Date(date)
  if (start > 0 && (start < end || date.getHours() >= start)) moved.setHours(start - 1, 30, 0, 0)
  else moved.setHours(end, 0, 0, 0)
  return moved
}

/** When a nudge comes whose hour lies within the quiet ones. */
export function quietNote(hour: number, quiet: QuietHours, day: string): string | null {
  if (!inQuietHours(hour, quiet)) return null
  const at = deliveryTime(new Date(`${day}T${String(hour).padStart(2, '0')}:00`), quiet)
  return `That is inside quiet hours, so it comes at ${timeWords(at)}.`
}

/**
 * The next such weekday and hour whose nudge is still to come. Quiet hours move it: it may lie ahead when its hour has
 * passed, and be over before its hour has come.
 */
export function nextWeekly(weekday: number, hour: number, quiet: QuietHours, now: Date): Date | undefined {
  const from = (days: number) => new Date(new Date(now).setDate(now.getDate() + days))
  return [-7, 0, 7].map((days) => nextWeekdayAt(weekday, hour, from(days))).find((at) => deliveryTime(at, quiet) > now)
}

export function keepAfterBackOff(waiting: number, dayOffset: number): boolean {
  if (waiting >= STOP_AFTER) return false
  return waiting < BACK_OFF_AFTER || dayOffset % 2 === 0
}

/** Stored quiet hours, mended where they make no sense. */
export function readQuietHours(stored: unknown): QuietHours {
  const { on, start, end } = (stored ?? {}) as Partial<QuietHours>
  const hour = (value: unknown, otherwise: number) =>
    typeof value === 'number' && value >= 0 && value <= 23 ? value : otherwise
  return { on: on !== false, start: hour(start, DEFAULT_QUIET.start), end: hour(end, DEFAULT_QUIET.end) }
}

export const keyOf = (entry: { kind: NudgeKind; key?: string }): string => entry.key ?? entry.kind

/**
 * The ledger from today on, and what is still to come of a day that ended on a flight: it would ring at night, beside what is
 * laid anew. A day that isn't a list would stand in the way of every nudge until it has passed.
 */
export const currentLedger = (ledger: Ledger, now: Date): Ledger =>
  Object.fromEntries(
    Object.entries(ledger).filter(
      ([day, entries]) =>
        Array.isArray(entries) && (day >= isoDay(now) || entries.some(({ at }) => new Date(at) > now)),
    ),
  )

export type Wish = { kind: NudgeKind; key?: string; own: boolean; at: Date }

export type Placement = {
  day: string
  granted: boolean
  /** What stays on that day beside the new one. Whatever had its key goes, whether or not the wish is granted. */
  keep: NudgeEntry[]
}

/** Decides whether a nudge may be laid at its delivery time, and which others make room for it. */
export function place(ledger: Ledger, wish: Wish, now: Date): Placement {
  const day = isoDay(wish.at)
  let keep = (ledger[day] ?? []).filter((entry) => keyOf(entry) !== keyOf(wish))
  const answer = (granted: boolean) => ({ day, granted, keep })
  const { rank, weekly, takesNoPlace } = factsOf(wish.kind)
  const isIdea = !wish.own && !weekly
  if (isIdea && !keepAfterBackOff(waitingBefore(ledger, day, now), dayOffset(now, wish.at))) return answer(false)

  // The evening's question asks for writing too: one of the two is enough.
  if (wish.kind === 'writing' && keep.some((entry) => entry.kind === 'evening')) return answer(false)
  if (wish.kind === 'evening') keep = keep.filter((entry) => entry.kind !== 'writing')

  // Whoever has habits with a time of their own would hear of nothing else.
  const counted = () => keep.filter(({ kind }) => !factsOf(kind).takesNoPlace).length
  while (!takesNoPlace && counted() >= MAX_PER_DAY) {
    const lowest = lowestOf(keep)
    if (!wish.own && (!lowest || factsOf(lowest.kind).rank >= rank)) return answer(false)
    if (!lowest) break
    keep = keep.filter((entry) => entry !== lowest)
  }
  return answer(true)
}

/** The app's own nudges that still wait on the days before `day`. */
function waitingBefore(ledger: Ledger, day: string, now: Date): number {
  const today = isoDay(now)
  return Object.entries(ledger)
    .filter(([listed]) => listed >= today && listed < day)
    .flatMap(([, entries]) => entries)
    .filter((entry) => !entry.own && new Date(entry.at) > now).length
}

function dayOffset(from: Date, to: Date): number {
  const noon = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate())
  return Math.round((noon(to) - noon(from)) / DAY_MS)
}

/** The app nudge that goes first when a day is full; among equals, the one laid first. */
function lowestOf(entries: NudgeEntry[]): NudgeEntry | undefined {
  return entries
    .filter((entry) => !entry.own)
    .reduce<NudgeEntry | undefined>(
      (lowest, entry) => (!lowest || factsOf(entry.kind).rank < factsOf(lowest.kind).rank ? entry : lowest),
      undefined,
    )
}
