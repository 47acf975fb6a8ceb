import { within } from '@/core/cut-text'
import { dateWords } from '@/core/date-words'
import { daysBetween, shiftDay, weekdayOf } from '@/core/days'
import { grouped, parseMeasure } from '@/core/numbers'

/** Some days with one bar to fill: alone, or together with a circle. */
export type Challenge = {
  id: string
  /** Null: it is one person's own. */
  circleId: string | null
  circleName: string | null
  /** Null once they have left Wendlow. */
  createdBy: string | null
  title: string
  /** Show up on so many days, or add up an amount. */
  kind: ChallengeKind
  /** Of an amount: "km", "pages" or a word of the person's own. */
  unit: string | null
  target: number
  startsOn: string
  /** The last day that counts. */
  endsOn: string
  archivedAt: string | null
}

export type ChallengeKind = 'days' | 'amount'

export type ChallengeRow = {
  id: string
  circle_id: string | null
  created_by: string | null
  title: string
  kind: string
  unit?: string | null
  target: number | string | null
  starts_on: string
  ends_on: string
  archived_at?: string | null
  circles?: { name: string | null } | null
}

/** What starting a challenge takes. The id is made on the phone and stays the same at every try. */
export type ChallengeDraft = {
  id: string
  uid: string
  circleId: string | null
  title: string
  kind: ChallengeKind
  unit: string | null
  /** Null when what was typed is no number. */
  target: number | null
  startsOn: string
  days: number
}

/** How far a challenge has come on a day. */
export type ChallengeBoard = {
  /** Everybody's amounts together, or how often anybody showed up. */
  total: number
  target: number
  /** Who logged on the day, without those who don't want to be listed. Nobody knows it of a day that wasn't loaded. */
  hereToday: string[] | null
  myTotal: number
  myDays: number
}

export type ChallengeTemplate = {
  key: string
  circleTitle: string
  soloTitle: string
  kind: ChallengeKind
  unit: string | null
  circleTarget: number
  soloTarget: number
  /** The circle's target is for each member. */
  perMember: boolean
  days: number
}

export type ChallengePhase = 'upcoming' | 'running' | 'lastDay' | 'ended'

/** A workout or walk of the day, as the offer for an amount reads it. */
export type DaySession = { kind: string | null; distance_m: number | null; duration_s: number | null }

/** An amount that the day's activity suggests. */
export type ActivityOffer = { amount: number; text: string }

export const LENGTHS = [7, 14, 30] as const
export const UNITS = ['km', 'minutes', 'pages'] as const
export const MAX_AMOUNT = 100_000
export const MAX_NOTE = 200
const MAX_TARGET = 10_000_000

export const CHALLENGE_TEMPLATES: ChallengeTemplate[] = [
  {
    key: 'walk',
    circleTitle: 'Walk 300 km together',
    soloTitle: 'Walk 100 km',
    kind: 'amount',
    unit: 'km',
    circleTarget: 300,
    soloTarget: 100,
    perMember: false,
    days: 30,
  },
  {
    key: 'read',
    circleTitle: 'Read 1,000 pages together',
    soloTitle: 'Read 300 pages',
    kind: 'amount',
    unit: 'pages',
    circleTarget: 1000,
    soloTarget: 300,
    perMember: false,
    days: 30,
  },
  {
    key: 'write',
    circleTitle: 'Everyone writes 20 of 30 days',
    soloTitle: 'Write 20 of 30 days',
    kind: 'days',
    unit: null,
    circleTarget: 20,
    soloTarget: 20,
    perMember: true,
    days: 30,
  },
]

export function toChallenge(row: ChallengeRow): Challenge {
  const kind = row.kind === 'amount' ? 'amount' : 'days'
  return {
    id: row.id,
    circleId: row.circle_id,
    circleName: row.circles?.name ?? null,
    createdBy: row.created_by,
    title: row.title,
    kind,
    unit: kind === 'amount' ? (row.unit ?? null) : null,
    target: Number(row.target) || 0,
    startsOn: row.starts_on,
    endsOn: row.ends_on,
    archivedAt: row.archived_at ?? null,
  }
}

// Amounts ----------------------------------------------------------------------------------------------------------

/** Half up, also where the number lies a hair below the half. */
const rounded = (value: number, decimals: number) => {
  const step = 10 ** decimals
  return Math.round(Number((value * step).toPrecision(14))) / step
}

/** Kilometres, miles, kilograms, litres and hours, as people write them: in Urdu, Arabic, Hindi and Bengali, too. */
const MEASURED_WORDS = String.raw`
  k\.?m\.?s? kgs? kilos? (?:k|qu)il[oóô](?:m[eéê]t|gram)\p{L}* mi mil(?:es?|las?|has?) meel l lit(?:er|re|ro)s? ltrs?
  h hrs? hours? horas? heures? std stunden? ghant\p{L}*
  کی?لو\p{L}* كيلو\p{L}* [كک]م م[یي]ل ل[یي]?[ٹت]ر گھنٹ\p{L}* ساع(?:ة|ات|ت)
  कि\.?मी किलो[\p{L}\p{M}]* मील लीटर घंट[\p{L}\p{M}]*
  কি\.?মি কিলো[\p{L}\p{M}]* মাইল লিটার ঘ[ণন]্টা`
  .trim()
  .split(/\s+/)
const MEASURED = new RegExp(`(?<!\\p{L})(?:${MEASURED_WORDS.join('|')})(?![\\p{L}\\p{M}\\d])`, 'iu')
/** Nobody counts anything else in thousandths: "1,250" push ups are a thousand and more. */
const typedNumber = (typed: string, unit: string | null) => parseMeasure(typed, !MEASURED.test(unit ?? ''))

/** A typed amount above zero, also once it is rounded. */
export function parseAmount(typed: string | null, unit: string | null): number | null {
  const value = typedNumber(typed ?? '', unit)
  return (value !== null && value <= MAX_AMOUNT && rounded(value, 2)) || null
}

/** A typed target. One that no amount can be is too big, and not nothing. */
export function parseTarget(typed: string, kind: ChallengeKind, unit: string | null): number | null {
  if (kind === 'days') return parseMeasure(typed, true)
  const value = typedNumber(typed, unit)
  return value !== null && value > MAX_AMOUNT ? Number.POSITIVE_INFINITY : parseAmount(typed, unit)
}

/** A typed number as it was read, for its field once that is left: "1.000" is 1000, and "42.195" is 42.2. */
export const asRead = (typed: string, unit: string | null): string => String(parseAmount(typed, unit) ?? typed)

/** "1,234.6", the same on every phone. */
export function formatAmount(value: number): string {
  if (!Number.isFinite(value)) return '0'
  const [whole = '0', decimal] = String(rounded(value, 1)).split('.')
  return grouped(Number(whole)) + (decimal ? `.${decimal}` : '')
}

/** "km", "page" or "pages": what stands behind an amount. */
export function unitWord(kind: ChallengeKind, unit: string | null, amount: number): string {
  const isOne = Math.abs(amount - 1) < 1e-9
  if (kind === 'days') return isOne ? 'day' : 'days'
  const word = (unit ?? '').trim()
  return isOne && (word === 'minutes' || word === 'pages') ? word.slice(0, -1) : within(word)
}

const dayWord = (count: number) => (count === 1 ? 'day' : 'days')

// Days -------------------------------------------------------------------------------------------------------------

export const endsOnFor = (startsOn: string, days: number): string => shiftDay(startsOn, Math.max(1, days) - 1)

/** Always a later day: on a Monday the next one. */
export const nextMonday = (day: string): string => shiftDay(day, (8 - weekdayOf(day)) % 7 || 7)

export function phaseOf(
  { archivedAt, startsOn, endsOn }: Pick<Challenge, 'archivedAt' | 'startsOn' | 'endsOn'>,
  today: string,
): ChallengePhase {
  if (archivedAt) return 'ended'
  if (today < startsOn) return 'upcoming'
  if (today > endsOn) return 'ended'
  return today === endsOn ? 'lastDay' : 'running'
}

// Sentences --------------------------------------------------------------------------------------------------------

const MOVES: [stem: RegExp, verb: string][] = [
  [/\bwalk/, 'walked'],
  [/\b(run|jog)/, 'ran'],
  [/\b(cycl|bike|ride|rode)/, 'rode'],
]

/** What was done, as the end of a challenge says it. */
export function doneVerb({ kind, unit, title }: Pick<Challenge, 'kind' | 'unit' | 'title'>): string {
  if (kind === 'days') return 'showed up on'
  const word = (unit ?? '').trim().toLowerCase()
  if (word === 'km' || word === 'miles') {
    return MOVES.find(([stem]) => stem.test(title.toLowerCase()))?.[1] ?? 'covered'
  }
  if (word === 'pages') return 'read'
  return word === 'minutes' ? 'put in' : 'reached'
}

export function endWords(challenge: Challenge, total: number, target: number, solo: boolean): string {
  const { kind, unit } = challenge
  const who = solo ? 'You' : 'Together you'
  const reached = `${formatAmount(total)} ${unitWord(kind, unit, total)}`
  if (!(total > 0)) return 'This one is done. Another can start whenever you like.'
  if (total >= target) return `${who} ${doneVerb(challenge)} ${reached}.`
  const aim = `${formatAmount(target)} ${unitWord(kind, unit, target)}`
  return `${who} got to ${formatAmount(total)} of ${aim}. That's ${reached} more than zero.`
}

/** The target that counts: the server's, and without it the challenge's own. */
export const targetOf = (challenge: Challenge, board: Pick<ChallengeBoard, 'target'> | null): number =>
  board && board.target > 0 ? board.target : challenge.target

/** The line below the shared bar. Without a board nobody knows how far it has come, and it says what is certain. */
export function boardWords(
  challenge: Challenge,
  board: Pick<ChallengeBoard, 'total' | 'target'> | null,
  today: string,
): string {
  const target = targetOf(challenge, board)
  const aim = `${formatAmount(target)} ${unitWord(challenge.kind, challenge.unit, target)}`
  const phase = phaseOf(challenge, today)
  if (phase === 'upcoming') return `Starts ${dateWords(challenge.startsOn, 'shortDay')}. The goal is ${aim}.`
  if (!board) return `The goal is ${aim}.`
  const { total } = board
  const daysLeft = daysBetween(today, challenge.endsOn)
  if (phase === 'running') return `${formatAmount(total)} of ${aim}, ${daysLeft} ${dayWord(daysLeft)} left`
  const end = endWords(challenge, total, target, challenge.circleId === null)
  return phase === 'lastDay' ? `${end} Last day today.` : end
}

/** What the person themselves has logged. */
export function mineWords({ kind, unit }: Pick<Challenge, 'kind' | 'unit'>, sum: number, days: number): string {
  if (days <= 0) return 'Nothing logged yet.'
  if (kind === 'days') return `You showed up on ${days} ${dayWord(days)}.`
  return `You added ${formatAmount(sum)} ${unitWord(kind, unit, sum)} over ${days} ${dayWord(days)}.`
}

/** How full the bar is, from 0 to 100. */
export const boardPct = (total: number, target: number): number =>
  target > 0 ? Math.min(100, Math.max(0, Math.round((total / target) * 100))) : 0

// Starting one -----------------------------------------------------------------------------------------------------

export function templateTarget(template: ChallengeTemplate, solo: boolean, members: number): number {
  if (solo) return template.soloTarget
  return template.circleTarget * (template.perMember ? Math.max(1, members || 1) : 1)
}

/** What keeps a new challenge from starting, as the sentence to show. `members` is the circle's size, where it is known. */
export function checkNew(
  draft: Pick<ChallengeDraft, 'title' | 'kind' | 'unit' | 'target' | 'days' | 'circleId'>,
  members: number | null,
): string | null {
  const { kind, target, days, circleId } = draft
  const title = draft.title.trim()
  const unit = (draft.unit ?? '').trim()
  if (title.length < 3) return 'Give it a name of at least 3 letters.'
  if (title.length > 80) return 'Keep the name under 80 letters.'
  if (kind === 'amount' && unit === '') return 'Pick a unit, or type your own.'
  if (kind === 'amount' && unit.length > 20) return 'Keep the unit short.'
  if (target === null || !(target > 0)) return 'Set a target above zero.'
  if (target > MAX_TARGET) return 'That target is too big.'
  if (kind === 'days') {
    if (!Number.isInteger(target)) return 'Days are whole numbers.'
    const most = circleId ? days * Math.max(1, members ?? 1) : days
    if (target > most) {
      return circleId
        ? `Together you can show up on at most ${most} days in ${days}.`
        : `There are only ${days} days in it.`
    }
  }
  return LENGTHS.some((length) => length === days) ? null : 'Pick 7, 14 or 30 days.'
}

// The day's activity -----------------------------------------------------------------------------------------------

const METRES: Record<string, number> = {
  km: 1000,
  kilometres: 1000,
  kilometers: 1000,
  miles: 1609.344,
  mi: 1609.344,
}
const MINUTES = ['minutes', 'minute', 'min', 'mins']
const VERBS: Record<string, string> = { walk: 'walked', run: 'ran', cycle: 'cycled' }

/** An amount in the challenge's unit, where the day's workouts and walks tell one. */
export function activityOffer(sessions: readonly DaySession[], unit: string | null): ActivityOffer | null {
  const word = (unit ?? '').trim().toLowerCase()
  if (MINUTES.includes(word)) {
    const seconds = sessions.reduce((sum, { duration_s }) => sum + Math.max(0, duration_s ?? 0), 0)
    const amount = Math.round(seconds / 60)
    return amount > 0
      ? { amount, text: `You were active for ${amount} ${amount === 1 ? 'minute' : 'minutes'} today.` }
      : null
  }
  const metres = Object.hasOwn(METRES, word) ? METRES[word] : undefined
  if (!metres) return null
  const moved = sessions.filter(({ distance_m }) => (distance_m ?? 0) > 0)
  const amount = rounded(moved.reduce((sum, { distance_m }) => sum + (distance_m ?? 0), 0) / metres, 1)
  if (!(amount > 0)) return null
  const kinds = new Set(moved.map(({ kind }) => kind ?? 'other'))
  const [kind = ''] = kinds
  const verb = (kinds.size === 1 && Object.hasOwn(VERBS, kind) && VERBS[kind]) || 'covered'
  return { amount, text: `You ${verb} ${formatAmount(amount)} ${metres === 1000 ? 'km' : 'miles'} today.` }
}
