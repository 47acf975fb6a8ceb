import type { DayItem } from '@/core/day/day-lines'
import { createdDay } from '@/core/days'
import { letterDate } from './letter-rules'

type Name = { display_name: string | null; username: string | null } | null

/** A letter that the person wrote. Sealed ones to themselves only tell when. */
export type SentLetter = {
  id: string
  sent_at: string
  deliver_at: string
  recipient_id: string | null
  share_token?: string | null
  in_reply_to?: string | null
  recipient?: Name
}

/** A letter that has come. */
export type GotLetter = {
  id: string
  sender_id: string
  sent_at: string
  deliver_at: string
  opened_at: string | null
  sender?: Name
}

/** What somebody is called in a line. */
export const firstName = (person: Name | undefined): string =>
  person?.display_name?.trim().split(/\s+/)[0] || person?.username || 'someone'

/** With which post a letter came, by the hour at which it landed. */
export function postOf(at: string): string {
  const hour = new Date(at).getHours()
  return hour < 12 ? 'the morning post' : hour < 17 ? 'the afternoon post' : 'the evening post'
}

type Line = [prefix: string, id: string, at: string, emoji: string, text: string, href?: string]

const line = ([prefix, id, at, emoji, text, href = '/letters']: Line): DayItem => ({
  id: `${prefix}:${id}`,
  kind: 'letter',
  at,
  emoji,
  text,
  href,
})

function sentText({ recipient_id, recipient, share_token, in_reply_to }: SentLetter): string {
  if (!recipient_id) return share_token ? 'Posted a letter by link' : 'Posted a letter to someone who has left Wendlow'
  return in_reply_to ? `Replied to ${firstName(recipient)}'s letter` : `Posted a letter to ${firstName(recipient)}`
}

/** What was posted on a day, what was opened, and what came. */
export function letterLines(uid: string, day: string, sent: SentLetter[], got: GotLetter[]): DayItem[] {
  const isDay = (at: string | null) => at !== null && createdDay(at) === day
  const posted = sent.filter(({ sent_at }) => isDay(sent_at))
  const toSelf = new Map(posted.filter(({ recipient_id }) => recipient_id === uid).map((letter) => [letter.id, letter]))
  const fromOthers = got.filter(({ sender_id }) => sender_id !== uid)
  return [
    ...posted
      .filter(({ recipient_id }) => recipient_id !== uid)
      .map((letter) => line(['letter_sent', letter.id, letter.sent_at, '✉️', sentText(letter)])),
    ...[...toSelf.values()].map(({ id, sent_at, deliver_at }) => ({
      ...line(['letter_future', id, sent_at, '⏳', 'Wrote a letter to future you', '/letters?tab=transit']),
      detail: `Opens on ${letterDate(deliver_at)}`,
    })),
    ...fromOthers.flatMap(({ id, opened_at, sender }) =>
      opened_at && isDay(opened_at)
        ? [line(['letter_opened', id, opened_at, '💌', `Opened a letter from ${firstName(sender)}`])]
        : [],
    ),
    ...fromOthers
      .filter(({ opened_at, deliver_at }) => !opened_at && isDay(deliver_at))
      .map(({ id, deliver_at, sender }) => ({
        ...line([
          'letter_landed',
          id,
          deliver_at,
          '📬',
          `A letter from ${firstName(sender)} came with ${postOf(deliver_at)}`,
        ]),
        uncounted: true as const,
      })),
    ...got
      .filter(({ sender_id, deliver_at }) => sender_id === uid && isDay(deliver_at))
      .map(({ id, sent_at, deliver_at }) => ({
        ...line(['letter_from_past', id, deliver_at, '📮', 'A letter from you arrived', '/letters?tab=inbox']),
        detail: `Written on ${letterDate(sent_at)}`,
        uncounted: true as const,
      })),
  ]
}
