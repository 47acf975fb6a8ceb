import { cutText } from '@/core/cut-text'
import { DAY_MS, daysBetween } from '@/core/days'
import type { ChallengeBoard } from '@/features/challenges/challenge-rules'

/** What a month is about. */
export type MonthlyTheme = {
  id: string
  /** Its first day. */
  month: string
  slug: string
  title: string
  accentLight: string
  accentDark: string
  artKey: string | null
  prompts: string[]
  /** Asks nothing of the body. */
  gentle: boolean
}

/** Something that anybody may try in a month. */
export type MissionDef = {
  id: string
  slug: string
  sort: number
  title: string
  body: string
  /** Done in one go, on so many days, or up to an amount. */
  kind: 'once' | 'days' | 'amount'
  target: number | null
  unit: string | null
  /** How long its days or amounts are counted. */
  days: number
  tag: string
}

export type MissionProgress = {
  missionId: string
  state: 'active' | 'done' | 'let_go'
  /** Where its days or amounts are counted. */
  challengeId: string | null
  /** The day on which it was loaded, where that has been counted. The phone's copy may be of an earlier one. */
  countedOn?: string | null
  /** The last day that counts there. */
  endsOn: string | null
}

type Texts = unknown
export type ThemeRow = {
  id: string
  month: string
  region: string
  slug: string
  title: Texts
  accent_light: string
  accent_dark: string
  art_key: string | null
  prompts: Texts
  gentle: boolean
}
export type DefRow = {
  id: string
  slug: string
  sort: number | null
  title: Texts
  body: Texts
  kind: string
  target: number | string | null
  unit: string | null
  days: number | null
  tag: string | null
}

export const MAX_MISSIONS = 3
const DAYS = 30
const GENTLE_HIDES = ['body_effort', 'food']

/** Texts come by language: {"en": "Fresh start"}. */
export function english(texts: Texts): string {
  const text = typeof texts === 'object' && texts !== null && 'en' in texts ? texts.en : ''
  return typeof text === 'string' ? text : ''
}

export const toTheme = (row: ThemeRow): MonthlyTheme => ({
  id: row.id,
  month: row.month,
  slug: row.slug,
  title: english(row.title) || 'This month',
  accentLight: row.accent_light,
  accentDark: row.accent_dark,
  artKey: row.art_key,
  prompts: Array.isArray(row.prompts) ? row.prompts.map(english).filter(Boolean) : [],
  gentle: row.gentle === true,
})

export const toDef = (row: DefRow): MissionDef => ({
  id: row.id,
  slug: row.slug,
  sort: row.sort ?? 0,
  title: english(row.title),
  body: english(row.body),
  kind: row.kind === 'days' || row.kind === 'amount' ? row.kind : 'once',
  target: row.target === null ? null : Number(row.target),
  unit: row.unit,
  days: row.days ?? DAYS,
  tag: row.tag ?? 'neutral',
})

/** In a gentle month, and in Ramadan, nobody is asked to eat or to exert themselves. What they chose stays. */
export const offered = (
  missions: readonly MissionDef[],
  mine: Record<string, MissionProgress>,
  gentle: boolean,
): MissionDef[] => missions.filter(({ id, tag }) => !gentle || mine[id] || !GENTLE_HIDES.includes(tag))

/** The prompt of a day; they begin again where a month has more days. */
export const promptOf = ({ prompts }: MonthlyTheme, day: string): string | null =>
  prompts[(Number(day.slice(8, 10)) - 1) % prompts.length] ?? null

const countOf = ({ kind }: MissionDef, board: ChallengeBoard | undefined) =>
  (kind === 'days' ? board?.myDays : board?.myTotal) ?? 0
const targetOf = ({ target }: MissionDef, board: ChallengeBoard | undefined) => target ?? board?.target ?? 0

/** Done, counted to its end, or out of days. */
export function isFinished(
  mission: MissionDef,
  mine: MissionProgress,
  board: ChallengeBoard | undefined,
  today: string,
): boolean {
  if (mine.state === 'done') return true
  if (mission.kind === 'once') return false
  if (mine.endsOn !== null && mine.endsOn < today) return true
  return board !== undefined && countOf(mission, board) >= targetOf(mission, board)
}

type Month = { missions: MissionDef[]; mine: Record<string, MissionProgress>; boards: Record<string, ChallengeBoard> }

/** Whether three are under way. What is finished takes no place, though nobody has called it done. */
export const isFull = ({ missions, mine, boards }: Month, today: string): boolean =>
  missions.filter((mission) => {
    const progress = mine[mission.id]
    return progress?.state === 'active' && !isFinished(mission, progress, boards[progress.challengeId ?? ''], today)
  }).length >= MAX_MISSIONS

export function missionTag({ kind, target, unit }: MissionDef): string {
  if (kind === 'once') return 'Once'
  const what = kind === 'days' ? (target === 1 ? 'day' : 'days') : (unit ?? '')
  return `${`${target ?? 0} ${what}`.trim()} · Together if you like`
}

function timeLeft(days: number): string {
  if (days <= 0) return 'Last day today.'
  if (days < 7) return `${days} ${days === 1 ? 'day' : 'days'} left.`
  return days < 14 ? 'A week left.' : `${Math.floor(days / 7)} weeks left.`
}

/** "3 of 10 days. A week left." */
export function progressLine(
  mission: MissionDef,
  { endsOn }: Pick<MissionProgress, 'endsOn'>,
  board: ChallengeBoard | undefined,
  today: string,
): string | null {
  if (mission.kind === 'once' || !board || !endsOn) return null
  const target = targetOf(mission, board)
  const unit = mission.kind === 'days' ? (target === 1 ? 'day' : 'days') : (mission.unit ?? '')
  return `${`${countOf(mission, board)} of ${target} ${unit}`.trim()}. ${timeLeft(daysBetween(today, endsOn))}`
}

/** Without a board nobody knows how far it came. An amount isn't so many times. */
export function finishLine(mission: MissionDef, board: ChallengeBoard | undefined): string | null {
  if (mission.kind === 'once') return 'Done. That counts.'
  if (!board) return null
  const [count, target] = [countOf(mission, board), targetOf(mission, board)]
  if (count < target || mission.kind === 'amount') return `You got to ${count} of ${target}. That counts.`
  return `You did this ${count} ${count === 1 ? 'time' : 'times'} this month. That is ${count} more than zero.`
}

/** A challenge's name has at least three letters. */
export const challengeTitle = (title: string): string => cutText(title.trim(), 80).padEnd(3, '.')

/** Where a friend can be asked along: not in what is a matter of money or faith. */
export const suitsFriends = ({ kind, tag }: MissionDef): boolean => kind !== 'once' && !['money', 'faith'].includes(tag)

/** Whether a cached theme is of today's reading. */
export const isFresh = (at: number, now: number): boolean => now >= at && now - at < DAY_MS
