import { asSentence } from '../cut-text'
import { dateWords, timeWords } from '../date-words'
import { isoDay } from '../days'
import { KILL_SWITCHES } from './kill-switches'

// The words by which the server refuses what would reach other people, and what the app says then.

export type Restriction = { kind: 'timeout' | 'suspend' | 'ban'; until: Date | null }

type Refusal = { message?: string | null } | null | undefined

/** "restricted:timeout:2026-03-10T12:00:00Z" anywhere in the message; "forever" and a missing end are open. */
export function parseRestriction(error: Refusal): Restriction | null {
  const found = /restricted:(timeout|suspend|ban)(?::(forever|[\d:.TZ-]+))?/i.exec(error?.message ?? '')
  if (!found) return null
  const until = new Date(found[2] ?? '')
  return {
    kind: found[1]?.toLowerCase() as Restriction['kind'],
    until: Number.isNaN(until.getTime()) ? null : until,
  }
}

/** The time of today, or the day. */
export function shortMoment(at: Date, now = new Date()): string {
  return isoDay(at) === isoDay(now) ? timeWords(at) : dateWords(isoDay(at), 'shortDay')
}

export function restrictionSentence({ kind, until }: Restriction, reason?: string | null): string {
  const paused = `Posting to others is paused ${until ? `until ${shortMoment(until)}` : 'for now'}.`
  return [
    kind === 'ban' ? 'Posting to others is closed for your account.' : paused,
    reason?.trim() && `Reason: ${asSentence(reason)}`,
    'Your journal and everything private still work.',
  ]
    .filter(Boolean)
    .join(' ')
}

export const TERMS_SENTENCE = 'Please agree to the community guidelines first.'

const RAID_SENTENCE =
  'Joining and first messages to strangers are paused for a while, to keep everybody safe. Try again later.'

/** Whether a write to others was refused until its writer agrees to the guidelines: `useTermsGate()` shows them. */
export const isTermsRefusal = (error: Refusal): boolean => /(?<!\w)community:terms(?!\w)/.test(error?.message ?? '')

function switchedOffWords(error: Refusal): string | null {
  const [, key] = /switched_off:([\w.]+)/.exec(error?.message ?? '') ?? []
  if (!key) return null
  const name = Object.hasOwn(KILL_SWITCHES, key) ? KILL_SWITCHES[key as keyof typeof KILL_SWITCHES] : 'New posts'
  return `${name} are switched off for everyone right now. Try again later.`
}

/**
 * What somebody reads of a write that is refused to them for now, whatever they write: they are in a pause, haven't agreed to
 * the guidelines, have done the same as often as one may in a day, or the feature is switched off. Null for any other refusal.
 */
export function pauseWords(error: Refusal): string | null {
  if (error?.message?.includes(':limit_today')) return "That's as many as one day takes. Try again tomorrow."
  if (error?.message?.includes('raid:paused')) return RAID_SENTENCE
  const restriction = parseRestriction(error)
  if (restriction) return restrictionSentence(restriction)
  return isTermsRefusal(error) ? TERMS_SENTENCE : switchedOffWords(error)
}
