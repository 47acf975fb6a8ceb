import { DAY_PARTS, type DayPart, partOf } from '../days'
import { inOrder, joined } from '../joins'

/** The name of a kind of line: "habit". Each stands in the `joins.ts` of its feature. */
export type DayKind = string

export type DayKindFacts = {
  /** Its name in the settings. */
  label: string
  /** How a day's count says one line, and what it says after the number of several. Without these it leaves them out. */
  counted?: [one: string, more: string] | ((texts: string[]) => string)
  /** Never shared with anybody. */
  isPrivate?: true
  /** The settings offer to hide it only once the server is known to have it. */
  isUnsure?: true
}

/** The order in which the settings show them. */
const ORDER = [
  'habit',
  'activity',
  'meal',
  'health',
  'library',
  'letter',
  'writing',
  'circle',
  'plan',
  'thought',
  'routine',
  'money',
  'friend',
  'photo',
  'todo',
  'faith',
]

/** And that in which a day counts them. */
const COUNT_ORDER = [
  'habit',
  'activity',
  'routine',
  'meal',
  'plan',
  'circle',
  'letter',
  'writing',
  'library',
  'thought',
]

/** The kinds of line that a day collects. */
export const dayKinds = (): (DayKindFacts & { kind: DayKind })[] =>
  inOrder(
    joined('dayKinds').flatMap((kinds) => Object.entries(kinds).map(([kind, facts]) => ({ kind, ...facts }))),
    ORDER,
    ({ kind }) => kind,
  )

/** One line of a day: what a feature has to tell of it. */
export type DayItem = {
  /** A prefix of the source's own, a colon, and the keys of the row: unique within a day. */
  id: string
  kind: DayKind
  /** The instant, or null for a line without a time of day. */
  at: string | null
  emoji: string
  text: string
  detail?: string | null
  mood?: string | null
  /** Where a tap leads: a path with its query, or a pattern such as "/plan/[id]" with its parameters. */
  href?: string | { pathname: string; params?: Record<string, string> } | null
  /** Shown, but left out of the day's count. */
  uncounted?: true
}

/** In order of time; lines without one follow, as they came. */
export function sortItems<T extends Pick<DayItem, 'at'>>(items: readonly T[]): T[] {
  const timed = items.map((item) => ({ item, time: item.at ? Date.parse(item.at) : Number.NaN }))
  const rank = (time: number) => (Number.isNaN(time) ? Number.MAX_VALUE : time)
  return timed.sort((a, b) => rank(a.time) - rank(b.time)).map(({ item }) => item)
}

export function groupByPart<T extends Pick<DayItem, 'at'>>(items: readonly T[]): { part: DayPart; items: T[] }[] {
  const sorted = sortItems(items)
  return DAY_PARTS.map((part) => ({ part, items: sorted.filter((item) => partOf(item.at) === part) })).filter(
    (group) => group.items.length > 0,
  )
}

/** The n latest lines that have a time, newest first. */
export const latest = <T extends Pick<DayItem, 'at'>>(items: readonly T[], n: number): T[] =>
  sortItems(items.filter((item) => item.at))
    .reverse()
    .slice(0, n)

export const hiddenFilter = <T extends Pick<DayItem, 'kind'>>(items: T[], hidden: readonly DayKind[]): T[] =>
  hidden.length === 0 ? items : items.filter((item) => !hidden.includes(item.kind))

export function shareableItems<T extends Pick<DayItem, 'kind'>>(items: readonly T[]): T[] {
  const hidden = dayKinds().filter(({ isPrivate }) => isPrivate)
  return items.filter((item) => !hidden.some(({ kind }) => kind === item.kind))
}

/** Whoever wants no more than the day's count needn't ask for these. */
export const uncountedKinds = (): DayKind[] =>
  dayKinds()
    .filter(({ counted }) => !counted)
    .map(({ kind }) => kind)

/** The day counted in one line: "2 habits · a walk · 1 meal". */
export function summaryLine(items: readonly Pick<DayItem, 'kind' | 'text' | 'uncounted'>[]): string {
  const phrases = inOrder(dayKinds(), COUNT_ORDER, ({ kind }) => kind).map(({ kind, counted }) => {
    const texts = items.filter((item) => item.kind === kind && !item.uncounted).map(({ text }) => text)
    if (!counted || texts.length === 0) return ''
    if (typeof counted === 'function') return counted(texts)
    return texts.length === 1 ? counted[0] : `${texts.length} ${counted[1]}`
  })
  return phrases.filter(Boolean).join(' · ')
}
