import { within } from '@/core/cut-text'
import { plainCode } from '@/core/numbers'

/** Somebody as pacts name them. */
export type Named = { display_name?: string | null; username?: string | null }

export const nameOf = (person: Named | null | undefined): string =>
  person?.display_name || person?.username || 'Someone'

/** A username as somebody typed or linked it, without the "@"; null for what can't be one. */
export function usernameIn(text: string | undefined): string | null {
  const name = plainCode(text ?? '')
    .trim()
    .replace(/^@+/, '')
  return /^\w{3,30}$/.test(name) ? name : null
}

/** Why a change of a pact wasn't made. "gone": it, or one's place in it, is no longer there. */
export type PactWhy = 'restricted' | 'cap' | 'waiting' | 'no_freeze' | 'full' | 'away_range' | 'gone' | 'failed'

export type PactResult = { ok: true } | { ok: false; why: PactWhy }

export type NudgeResult =
  'sent' | 'already' | 'answered' | 'away' | 'quiet' | 'waiting' | 'restricted' | 'failed' | 'missing'

export type InviteWhy =
  | 'missing'
  | 'restricted'
  | 'no_person'
  | 'no_chat'
  | 'slow_down'
  | 'self'
  | 'already'
  | 'said_no'
  | 'too_many'
  | 'failed'

export const RESTRICTED_WORDS = 'Posting to others is paused on your account for now, so this was not sent.'
export const RESTRICTED_SKIP_WORDS =
  'Posting to others is paused on your account for now, so a reason cannot be sent. You can still skip without one.'

/** Whoever is in a pause reaches nobody. */
export const isRestricted = (message: string): boolean => /^restricted:/i.test(message)

export const SAVE_FAILED = "Couldn't save that. Check your connection and try again."
/** The server calls it waiting, but what can be logged has begun before. */
export const LEFT_WORDS = "Your partner has left this pact, so this wasn't saved."

/** What to say of a change: null where it was made. */
export const problemIn = (result: PactResult, words: Partial<Record<PactWhy, string>> = {}): string | null =>
  result.ok ? null : (words[result.why] ?? SAVE_FAILED)

const WHY: Record<string, PactWhy> = {
  pact_skip_cap: 'cap',
  pact_waiting: 'waiting',
  pact_no_freeze: 'no_freeze',
  pact_full: 'full',
  pact_away_range: 'away_range',
  pact_not_member: 'gone',
  pact_no_invite: 'gone',
  pact_not_away: 'gone',
}

/** What the server's refusal means. */
export const why = (message: string): PactWhy =>
  isRestricted(message) ? 'restricted' : (Object.hasOwn(WHY, message) && WHY[message]) || 'failed'

const INVITE_WHY: Record<string, InviteWhy> = {
  pact_slow_down: 'slow_down',
  pact_self: 'self',
  pact_already_asked: 'already',
  pact_said_no: 'said_no',
  pact_too_many: 'too_many',
  pact_no_chat: 'no_chat',
}

export function inviteWhy(message: string, byName: boolean): InviteWhy {
  if (isRestricted(message)) return 'restricted'
  if (message === 'pact_no_person') return byName ? 'no_person' : 'no_chat'
  return (Object.hasOwn(INVITE_WHY, message) && INVITE_WHY[message]) || 'failed'
}

const NOT_STARTED = "That didn't start. Check your connection and try again."

export const INVITE_WORDS: Record<InviteWhy, string> = {
  no_person: 'Nobody has that username. Check the spelling with them.',
  self: 'That is your own username. A pact needs someone else.',
  already: 'You have already asked them. Their answer will show here.',
  said_no: 'They said not now a little while ago. Give it some time.',
  slow_down: 'You have asked them twice today. Try again tomorrow.',
  too_many: 'You have a lot of asks waiting already. Wait for some answers first.',
  no_chat: 'That chat cannot hold a pact. Try their username instead.',
  restricted: RESTRICTED_WORDS,
  missing: NOT_STARTED,
  failed: NOT_STARTED,
}

/** What a nudge came to. Null: the server knows of none, and the chat opens instead. */
export function nudgeWords(result: NudgeResult, name: string): string | null {
  switch (result) {
    case 'sent':
      return `Sent. ${name} gets one kind nudge from you today.`
    case 'already':
      return `You nudged ${name} today already.`
    case 'answered':
      return `${within(name)} has already been in today.`
    case 'away':
      return `${within(name)} is away just now.`
    case 'quiet':
      return `It is night for ${name}. Try again in the morning.`
    case 'waiting':
      return 'Your pact partner has not joined yet.'
    case 'restricted':
      return RESTRICTED_WORDS
    case 'failed':
      return "That didn't send. Check your connection and try again."
    default:
      return null
  }
}
