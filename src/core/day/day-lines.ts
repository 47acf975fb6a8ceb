import { DAY_PARTS, type DayPart, partOf } from '../days'

/** The kinds of line that a day collects, in the order they are shown. */
export const DAY_KINDS = [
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
] as const

export type DayKind = (typeof DAY_KINDS)[number]

export const DAY_KIND_LABEL: Record<DayKind, string> = {
  habit: 'Habits',
  activity: 'Activity',
  meal: 'Meals',
  health: 'Health',
  library: 'Library',
  letter: 'Letters',
  writing: 'Writing',
  circle: 'Circles',
  plan: 'Plans',
  thought: 'Thoughts',
  routine: 'Routines and skin',
  money: 'Money',
  friend: 'Friends book',
  photo: 'Photos',
  todo: 'To do',
  faith: 'Faith',
}

/** Kinds that are never shared with anybody. */
export const PRIVATE_KINDS: readonly DayKind[] = ['faith']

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

export const shareableItems = <T extends Pick<DayItem, 'kind'>>(items: readonly T[]): T[] =>
  items.filter((item) => !PRIVATE_KINDS.includes(item.kind))

const COUNTED: [kind: DayKind, one: string, more: string][] = [
  ['habit', '1 habit', 'habits'],
  ['activity', '1 activity', 'activities'],
  ['routine', 'your routine', 'routine moments'],
  ['meal', '1 meal', 'meals'],
  ['plan', '1 task done', 'tasks done'],
  ['circle', '1 circle check in', 'circle check ins'],
  ['letter', '1 letter', 'letters'],
  ['writing', '1 piece of writing', 'pieces of writing'],
  ['library', 'something from your library', 'library moves'],
  ['thought', '1 thought', 'thoughts'],
]

/** Whoever wants no more than the day's count needn't ask for these. */
export const UNCOUNTED_KINDS = DAY_KINDS.filter((kind) => !COUNTED.some(([counted]) => counted === kind))

/** The day counted in one line: "2 habits · a walk · 1 meal". */
export function summaryLine(items: readonly Pick<DayItem, 'kind' | 'text' | 'uncounted'>[]): string {
  const phrases = COUNTED.flatMap(([kind, one, more]) => {
    const lines = items.filter((item) => item.kind === kind && !item.uncounted)
    if (lines.length === 0) return []
    if (kind === 'activity' && lines.every((line) => line.text.startsWith('Walked'))) {
      return lines.length === 1 ? 'a walk' : `${lines.length} walks`
    }
    return lines.length === 1 ? one : `${lines.length} ${more}`
  })
  return phrases.join(' · ')
}
