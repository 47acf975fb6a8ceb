import { shiftDay } from '@/core/days'
import {
  type FreezeOffer,
  freezeOffer,
  type PactInput,
  type PactMilestone,
  type PactState,
  type PactStatus,
  pactMilestone,
  pactState,
  skipsLeft,
} from './pact-rules'

/** A pact as it is stored: what `derivePact` tells the rest from. It can be kept as a copy. */
export type LoadedPact = {
  id: string
  title: string
  /** What both do each day. */
  action: string
  conversationId: string | null
  createdBy: string | null
  startDate: string
  members: string[]
  partnerId: string | null
  partnerName: string
  partnerUsername: string | null
  /** The names of everybody else in it, and of all whom it ever met. */
  partners: string[]
  /** By id. */
  names: Record<string, string>
  /** "waiting" and "declined" tell of an ask, and "alone" of nobody else and none. */
  stage: 'active' | 'waiting' | 'declined' | 'alone'
  hadPartner: boolean
  askedName: string | null
  /** False on a server of the older kind, where only today's logs are known. */
  ready: boolean
  input: PactInput | null
  /** Who has logged today, on such a server. */
  doneToday: string[]
  brokenAt: string | null
  memberCount: number
  /** As the server last counted them. */
  storedRun: number
  storedBest: number
  /** What the phone keeps of it. */
  toJSON?: () => unknown
}

/** One of the viewer's pacts, as they see it on a day. */
export type Pact = LoadedPact & {
  state: PactState | null
  run: number
  /** The run up to now if yesterday stays as it is: seals and the best run go by it. */
  sureRun: number
  best: number
  freezes: number
  brokenOn: string | null
  brokenRun: number
  mine: PactStatus | null
  myReason: string | null
  myAwayUntil: string | null
  others: { id: string; name: string; status: PactStatus | null; reason: string | null; awayUntil: string | null }[]
  /** Both have done today. */
  allToday: boolean
  skipsLeft: number
  yesterdayOpen: boolean
  myYesterday: PactStatus | null
  offer: FreezeOffer
  recentFreezes: { date: string; byMe: boolean; byName: string }[]
}

const noOffer = (today: string): FreezeOffer => ({ can: false, day: shiftDay(today, -1), keeps: 0, short: false })

export function derivePact(pact: LoadedPact, viewerId: string, today: string): Pact {
  const { input, names, members } = pact
  if (!input) return deriveOlder(pact, viewerId, today)
  const state = pactState(input, today)
  const sure = pactState(input, today, 1)
  const yesterday = shiftDay(today, -1)
  const logOf = (userId: string, date: string) => input.logs.find((log) => log.userId === userId && log.date === date)
  const awayUntil = (userId: string) =>
    input.away
      .filter((span) => span.userId === userId && span.from <= today && span.until >= today)
      .reduce<string | null>((latest, { until }) => (latest && latest > until ? latest : until), null)
  const mine = logOf(viewerId, today)

  return {
    ...pact,
    state,
    run: state.run,
    sureRun: sure.run,
    best: Math.max(pact.storedBest, sure.best),
    freezes: state.freezes,
    brokenOn: state.brokenOn,
    brokenRun: state.brokenRun,
    mine: mine?.status ?? null,
    myReason: mine?.reason ?? null,
    myAwayUntil: awayUntil(viewerId),
    others: members
      .filter((id) => id !== viewerId)
      .map((id) => {
        const log = logOf(id, today)
        const name = names[id] ?? 'Someone'
        return { id, name, status: log?.status ?? null, reason: log?.reason ?? null, awayUntil: awayUntil(id) }
      }),
    allToday: members.length >= 2 && members.every((id) => logOf(id, today)?.status === 'done'),
    skipsLeft: skipsLeft(input, viewerId, today),
    yesterdayOpen: state.verdicts.get(yesterday) === 'pending',
    myYesterday: logOf(viewerId, yesterday)?.status ?? null,
    offer: pact.stage === 'active' ? freezeOffer(input, today, state) : noOffer(today),
    recentFreezes: input.freezes
      .filter(({ date }) => date >= shiftDay(today, -7) && state.verdicts.get(date) === 'frozen')
      .sort((a, b) => (a.date < b.date ? 1 : -1))
      .map(({ date, usedBy }) => ({
        date,
        byMe: usedBy === viewerId,
        byName: (usedBy && names[usedBy]) || 'Your partner',
      })),
  }
}

/** Where only today's logs are known. */
function deriveOlder(pact: LoadedPact, viewerId: string, today: string): Pact {
  const { doneToday, members, names, storedRun, storedBest } = pact
  const status = (id: string): PactStatus | null => (doneToday.includes(id) ? 'done' : null)
  const others = members.filter((id) => id !== viewerId)
  return {
    ...pact,
    state: null,
    run: storedRun,
    sureRun: storedRun,
    best: storedBest,
    freezes: 0,
    brokenOn: null,
    brokenRun: 0,
    mine: status(viewerId),
    myReason: null,
    myAwayUntil: null,
    skipsLeft: 0,
    yesterdayOpen: false,
    myYesterday: null,
    offer: noOffer(today),
    recentFreezes: [],
    others: others.map((id) => ({
      id,
      name: names[id] ?? 'Someone',
      status: status(id),
      reason: null,
      awayUntil: null,
    })),
    allToday: members.length > 0 && members.every((id) => doneToday.includes(id)),
  }
}

/** The pact after the viewer's own log of today, before the server has answered. */
export function withMyDay(
  pact: Pact,
  viewerId: string,
  today: string,
  mine: PactStatus | null,
  reason: string | null = null,
): Pact {
  const { input } = pact
  if (!input) {
    const others = pact.doneToday.filter((id) => id !== viewerId)
    return derivePact({ ...pact, doneToday: mine === 'done' ? [...others, viewerId] : others }, viewerId, today)
  }
  const logs = input.logs.filter(({ userId, date }) => userId !== viewerId || date !== today)
  if (mine) logs.push({ userId: viewerId, date: today, status: mine, reason: mine === 'skipped' ? reason : null })
  return derivePact({ ...pact, input: { ...input, logs } }, viewerId, today)
}

/** The pact once its freeze on offer has been spent. */
export function withFreeze(pact: Pact, viewerId: string, today: string): Pact {
  const { input, offer } = pact
  if (!input || !offer.can) return pact
  const freezes = [...input.freezes, { date: offer.day, usedBy: viewerId }]
  return derivePact({ ...pact, input: { ...input, freezes } }, viewerId, today)
}

/** The seal that a tick or a freeze has brought, by days that nothing can take back any more. */
export function sealBetween(before: Pact, after: Pact): PactMilestone | null {
  // While yesterday is open, today's part of the run had no seal yet.
  const sealed = before.run - (before.yesterdayOpen && before.allToday ? 1 : 0)
  return pactMilestone(sealed, after.sureRun, after.title, after.partnerName)
}
