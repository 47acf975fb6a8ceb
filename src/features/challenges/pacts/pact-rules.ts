import { within } from '@/core/cut-text'
import { dateWords } from '@/core/date-words'
import { parseDay, shiftDay, sundayOf } from '@/core/days'
import { laterDay } from '@/features/habit-rows/streak-rules'

/** Skips that count, of each person and week. Weeks begin on Sundays. */
export const SKIPS_PER_WEEK = 2
/** So many kept days earn a freeze, and so many are held at once. */
export const FREEZE_EVERY = 7
export const FREEZE_MAX = 2
/** Today and yesterday may still be logged. */
export const OPEN_DAYS = 2
export const AWAY_MAX_DAYS = 14

const MAX_DAYS = 3650
const MAX_SPAN = 60

export type PactStatus = 'done' | 'skipped'

/** What the days of a pact are told from. */
export type PactInput = {
  members: string[]
  startDate: string
  /** One for each person and day. */
  logs: { userId: string; date: string; status: PactStatus; reason: string | null }[]
  /** They belong to both; `date` is the day that one covers. */
  freezes: { date: string; usedBy: string | null }[]
  /** With their first and last day. */
  away: { userId: string; from: string; until: string }[]
}

export type PactVerdict = 'kept' | 'skipped' | 'away' | 'pending' | 'frozen' | 'missed'

export type PactState = {
  /** Kept days since the last missed one, and the most there ever were. */
  run: number
  best: number
  /** Freezes that are saved. */
  freezes: number
  brokenOn: string | null
  /** How long the run was that ended then. */
  brokenRun: number
  keptDays: number
  verdicts: Map<string, PactVerdict>
}

/** What a freeze could do for yesterday. */
export type FreezeOffer = {
  can: boolean
  day: string
  /** The run that it would keep going. */
  keeps: number
  /** Yesterday would end a run, and no freeze is saved for it. */
  short: boolean
}

/** Tells a person's day from others. */
const pair = (userId: string, date: string) => `${userId} ${date}`

const calendar = new Map<string, { next: string; sunday: string } | null>()

/** The day after and the week's first day; null for what is no day. Three walks of ten years would make ten thousand dates. */
function known(day: string) {
  const found = calendar.get(day)
  if (found !== undefined) return found
  const told = parseDay(day) ? { next: shiftDay(day, 1), sunday: sundayOf(day) } : null
  calendar.set(day, told)
  return told
}

export const dayAfter = (day: string): string => known(day)?.next ?? day

/** Of each person's skips the first two of a week. */
export function validSkips(members: readonly string[], logs: PactInput['logs']): Set<string> {
  const weeks = new Map<string, Set<string>>()
  for (const { userId, date, status } of logs) {
    const sunday = status === 'skipped' && members.includes(userId) ? known(date)?.sunday : undefined
    if (!sunday) continue
    const week = pair(userId, sunday)
    weeks.set(week, (weeks.get(week) ?? new Set()).add(pair(userId, date)))
  }
  return new Set([...weeks.values()].flatMap((days) => [...days].sort().slice(0, SKIPS_PER_WEEK)))
}

export function awayDays(members: readonly string[], away: PactInput['away'] = []): Set<string> {
  const days = new Set<string>()
  for (const { userId, from, until } of away) {
    if (!members.includes(userId) || !known(from) || !known(until)) continue
    for (let day = from, n = 0; day <= until && n < MAX_SPAN; day = dayAfter(day), n += 1) days.add(pair(userId, day))
  }
  return days
}

/** The days of those pairs. */
const daysOf = (pairs: Iterable<string>) => new Set(Array.from(pairs, (one) => one.slice(one.lastIndexOf(' ') + 1)))

type Days = {
  /** How many people there are. */
  members: number
  first: string | null
  /** By day, how many did it. */
  done: Map<string, number>
  skipped: Set<string>
  away: Set<string>
  frozen: Set<string>
}

/** A pact is walked up to several days, and its own never change. */
const gathered = new WeakMap<PactInput, Days>()

function daysIn(input: PactInput): Days {
  const there = gathered.get(input)
  if (there) return there
  const members = [...new Set(input.members)]
  const done = new Map<string, number>()
  const frozen = new Set(input.freezes.map(({ date }) => date))
  let first = parseDay(input.startDate)
  const begin = (day: string) => {
    if ((first === null || day < first) && known(day)) first = day
  }
  frozen.forEach(begin)
  for (const { userId, date, status } of input.logs) {
    begin(date)
    if (status === 'done' && members.includes(userId)) done.set(date, (done.get(date) ?? 0) + 1)
  }
  const days = {
    members: members.length,
    first,
    done,
    frozen,
    skipped: daysOf(validSkips(members, input.logs)),
    away: daysOf(awayDays(members, input.away)),
  }
  gathered.set(input, days)
  return days
}

/**
 * Walks a pact's days up to one. The latest of them, `openDays` with today, may still be logged and break nothing. With an
 * open window of 1 it tells what nothing can take back any more.
 */
export function pactState(input: PactInput, today: string, openDays: number = OPEN_DAYS): PactState {
  const state: PactState = {
    run: 0,
    best: 0,
    freezes: 0,
    brokenOn: null,
    brokenRun: 0,
    keptDays: 0,
    verdicts: new Map(),
  }
  const { members, first: begun, done, skipped, away, frozen } = daysIn(input)
  if (members < 2 || !parseDay(today)) return state
  const first = laterDay(begun ?? today, shiftDay(today, -MAX_DAYS))

  const open = Math.max(1, Number.isFinite(openDays) ? Math.floor(openDays) : OPEN_DAYS)
  const lastClosed = shiftDay(today, -open)
  for (let day = first; day <= today; day = dayAfter(day)) {
    const verdict = ((): PactVerdict => {
      if (done.get(day) === members) return 'kept'
      if (skipped.has(day)) return 'skipped'
      if (away.has(day)) return 'away'
      if (day === today) return 'pending'
      if (frozen.has(day) && state.freezes > 0) return 'frozen'
      return day > lastClosed ? 'pending' : 'missed'
    })()
    state.verdicts.set(day, verdict)
    if (verdict === 'kept') {
      state.run += 1
      state.best = Math.max(state.best, state.run)
      state.keptDays += 1
      if (state.keptDays % FREEZE_EVERY === 0) state.freezes = Math.min(FREEZE_MAX, state.freezes + 1)
    } else if (verdict === 'frozen') state.freezes -= 1
    else if (verdict === 'missed') {
      if (state.run > 0) Object.assign(state, { brokenOn: day, brokenRun: state.run })
      state.run = 0
    }
  }
  return state
}

/** `state` is the walk to today, where there is one already. */
export function freezeOffer(input: PactInput, today: string, state = pactState(input, today)): FreezeOffer {
  const day = shiftDay(today, -1)
  const none = { can: false, day, keeps: 0, short: false }
  if (state.verdicts.get(day) !== 'pending' || input.freezes.some(({ date }) => date === day)) return none
  const until = pactState(input, day, 1)
  if (until.run === 0) return none
  if (until.freezes === 0) return { ...none, short: true }
  return { ...none, can: true, keeps: until.run + (state.verdicts.get(today) === 'kept' ? 1 : 0) }
}

/** The skips that somebody has left this week. Today's own doesn't count, as it may be changed. */
export function skipsLeft(input: PactInput, userId: string, today: string): number {
  const sunday = sundayOf(today)
  const saturday = shiftDay(sunday, 6)
  const used = new Set<string>()
  for (const { userId: who, date, status } of input.logs) {
    if (who === userId && status === 'skipped' && date !== today && date >= sunday && date <= saturday) used.add(date)
  }
  return Math.max(0, SKIPS_PER_WEEK - used.size)
}

// One person's week ------------------------------------------------------------------------------------------------

export type PactMark = 'done' | 'skipped' | 'away' | 'future' | 'open' | 'before' | 'frozen' | 'off' | 'missed'
export type PactWeekCell = { date: string; mark: PactMark; isToday: boolean; reason: string | null }

const MARKS: Partial<Record<PactVerdict, PactMark>> = { frozen: 'frozen', skipped: 'off', away: 'off', pending: 'open' }

/** From Sunday to Saturday. What they did themselves comes first, and then what the day came to for both. */
export function personWeek(input: PactInput, state: PactState, personId: string, today: string): PactWeekCell[] {
  const sunday = sundayOf(today)
  const away = awayDays([personId], input.away)
  return [0, 1, 2, 3, 4, 5, 6].map((later) => {
    const date = shiftDay(sunday, later)
    const log = input.logs.findLast((one) => one.userId === personId && one.date === date)
    const mark = ((): PactMark => {
      if (log && date <= today) return log.status
      if (away.has(pair(personId, date))) return 'away'
      if (date > today) return 'future'
      if (date === today) return 'open'
      if (date < input.startDate) return 'before'
      const verdict = state.verdicts.get(date)
      return verdict ? (MARKS[verdict] ?? 'missed') : 'before'
    })()
    return { date, mark, isToday: date === today, reason: log?.status === 'skipped' ? log.reason : null }
  })
}

// Seals and words --------------------------------------------------------------------------------------------------

export const PACT_SEALS = [7, 14, 30, 60, 100]

export type PactMilestone = { n: number; title: string; sub: string }

/** The seal that a run has come to by growing from one length to another. */
export function pactMilestone(before: number, after: number, title: string, partnerName: string): PactMilestone | null {
  const words: Record<number, [title: string, sub: string]> = {
    7: ['A week, together', `Seven days of ${title} with ${partnerName}.`],
    14: ['Two weeks, together', 'Fourteen days in a row, both of you.'],
    30: ['A month, together', `Thirty days of ${title}, kept by two.`],
    60: ['Two months, together', 'Sixty days, and neither of you let it drop.'],
    100: ['A hundred days, together', `One hundred days of ${title} with ${partnerName}.`],
  }
  const n = PACT_SEALS.find((seal) => before < seal && seal <= after)
  const found = n === undefined ? undefined : words[n]
  return n && found ? { n, title: found[0], sub: found[1] } : null
}

/** "today", "tomorrow", a weekday of this week or a date. */
export function untilWords(until: string, today: string): string {
  if (until <= today) return 'today'
  if (until === shiftDay(today, 1)) return 'tomorrow'
  return dateWords(until, until <= shiftDay(today, 6) ? 'weekday' : 'date')
}

export function awayLine(name: string, isMe: boolean, until: string, today: string): string {
  const who = isMe ? 'You are' : `${within(name)} is`
  const words = untilWords(until, today)
  return words === 'today' ? `${who} away today.` : `${who} away until ${words}.`
}
