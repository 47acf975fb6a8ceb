import { cutText, within } from '@/core/cut-text'
import { dateWords } from '@/core/date-words'
import { shiftDay } from '@/core/days'
import { SKIP_REASONS } from '@/features/habit-rows/streak-rules'
import type { Pact } from '../pact'
import { awayLine, type PactStatus } from '../pact-rules'

export const dayWord = (n: number) => (n === 1 ? 'day' : 'days')
export const freezeWord = (n: number) => (n === 1 ? 'freeze' : 'freezes')

/** Whom a pact is with, or whom it waits for. */
export const withWhom = ({ stage, partners, askedName }: Pact): string =>
  (stage === 'active' ? partners.join(', ') : askedName) || 'someone'

/** How a pact stands that isn't kept by two. */
export function stageWords({ stage, askedName, hadPartner }: Pact): string {
  if (stage === 'waiting') return `Waiting for ${askedName ?? 'them'} to say yes. It begins the day they do.`
  if (stage === 'declined') return `${within(askedName ?? 'They')} said not now.`
  return hadPartner ? 'Your partner left this pact, so the run has ended.' : 'Nobody else is in this pact.'
}

const todayOf = (status: PactStatus | null, reason: string | null): string => {
  if (status !== 'skipped') return status ?? 'not yet'
  return reason ? `skipped (${reason})` : 'skipped'
}

/** Where each of the two stands today. */
export const statusLine = ({ mine, myReason, others }: Pact): string =>
  [['You', todayOf(mine, myReason)], ...others.map((one) => [one.name, todayOf(one.status, one.reason)])]
    .map(([name = '', words]) => `${within(name)}: ${words}`)
    .join('  ·  ')

/** Whom a running pact waits for today. Null: nobody, as the day isn't owed by whoever is away, or before the first one. */
export function turnOf({ mine, myAwayUntil, others, startDate }: Pact, today: string) {
  if (mine === 'skipped') return 'skipped today'
  if (startDate > today) return null
  if (mine === null) return myAwayUntil ? null : 'your turn'
  return others.some(({ status, awayUntil }) => !status && !awayUntil) ? 'waiting on them' : null
}

/** Why somebody skips: one of the usual reasons, and what they add. */
export type SkipWords = { reason: string; note: string }

export const reasonOf = ({ reason, note }: SkipWords): string | null =>
  cutText([reason, note.trim()].filter(Boolean).join('. '), 200) || null

/** A saved reason as it was put together: whoever changes it begins with it. */
export function wordsOf(saved: string | null): SkipWords {
  const reason = SKIP_REASONS.find((one) => saved === one || saved?.startsWith(`${one}. `)) ?? ''
  return { reason, note: (saved ?? '').slice(reason ? reason.length + 2 : 0) }
}

export const awayLines = ({ myAwayUntil, others }: Pact, today: string): string[] => [
  ...(myAwayUntil ? [awayLine('', true, myAwayUntil, today)] : []),
  ...others.flatMap(({ name, awayUntil }) => (awayUntil ? [awayLine(name, false, awayUntil, today)] : [])),
]

export const freezeLine = ({ date, byMe, byName }: Pact['recentFreezes'][number]): string =>
  `${byMe ? 'You' : within(byName)} used a freeze on ${dateWords(date, 'weekday')}.`

/** What there is to know about the run: a day that slipped, or a new start. */
export function runNote(pact: Pact, today: string): string | null {
  const { offer, myYesterday, others, partnerName, brokenOn, run, best, mine } = pact
  if (offer.can) {
    const going = `${offer.keeps} ${dayWord(offer.keeps)} going.`
    if (myYesterday !== 'done') return `Yesterday slipped. A freeze keeps your ${going}`
    const name = others[0]?.name ?? partnerName
    return `${within(name)} has not logged yesterday yet. If it stays that way, a freeze keeps your ${going}`
  }
  if (offer.short && myYesterday === null) return 'Yesterday slipped, and there is no freeze saved to cover it.'
  if (!brokenOn || (run > 0 && brokenOn < shiftDay(today, -6))) return null
  const reset = `It reset ${since(brokenOn, today)}. Best was ${best}.`
  if (run > 0) return reset
  return `${reset} Every day you kept together stays.${mine === 'done' ? '' : ' Log today to start again.'}`
}

function since(day: string, today: string): string {
  if (day === shiftDay(today, -1)) return 'yesterday'
  return `on ${dateWords(day, day >= shiftDay(today, -6) ? 'weekday' : 'date')}`
}

type Question = { title: string; message: string; leave: string; button: string }

/** What is asked before a pact goes, and what the buttons for it say. */
export function leaveQuestion({ stage, ready, partnerName, askedName, input }: Pact, uid: string): Question {
  if (stage === 'active') {
    const ends = `The run ends for both of you. No notice is sent; ${partnerName} will see the pact has ended.`
    const instead = ' If you only need a break, you can be away for up to two weeks instead, and the run waits.'
    return { title: 'Leave this pact?', message: ready ? ends + instead : ends, leave: 'Leave', button: 'Leave' }
  }
  if (stage === 'waiting') {
    const message = `${within(askedName ?? 'They')} will no longer be asked.`
    return { title: 'Take back this pact?', message, leave: 'Take it back', button: 'Take it back' }
  }
  const hasDays = input?.logs.some(({ userId }) => userId === uid)
  const message = `It goes from your list.${hasDays ? ' The days you kept in it stay on your day pages.' : ''}`
  return { title: 'Remove this pact?', message, leave: 'Remove', button: 'Remove it' }
}
