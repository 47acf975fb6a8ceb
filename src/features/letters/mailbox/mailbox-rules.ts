import { dateWords } from '@/core/date-words'
import { isoDay } from '@/core/days'
import { arrivalLabel } from '../arrival-label'
import type { LetterDraft } from '../letter-drafts'
import { arrivedLabel, countWords, letterDate, postRoundLabel, readingMinutes } from '../letter-rules'
import type { ComingLetter, Letter, Mailbox } from '../letters-store'
import { personName } from '../pen-friends/address-book'

/** A letter to future oneself. */
export const isToSelf = ({ senderId, recipientId }: Pick<Letter, 'senderId' | 'recipientId'>): boolean =>
  senderId === recipientId

/** The person wrote it to somebody else. */
export const isMine = (letter: Letter, uid: string): boolean => letter.senderId === uid && !isToSelf(letter)

/** With whom a letter was exchanged; null where nobody is named. */
export const otherOf = ({ senderId, recipientId }: Letter, uid: string): string | null =>
  senderId === uid ? recipientId : senderId

export function toWhom({ recipientId, recipient, shareToken }: Letter): string {
  if (recipientId) return personName(recipient)
  return shareToken ? 'a link' : 'someone who has left'
}

/** From whom a letter is, or to whom it goes. */
export function addressLine(letter: Letter, uid: string): string {
  if (isToSelf(letter)) return `from you, written ${letterDate(letter.sentAt)}`
  return isMine(letter, uid) ? `to ${toWhom(letter)}` : `from ${personName(letter.sender)}`
}

/** With which post a letter comes, and when. */
export function travelLine(deliverAt: string, now: Date): string {
  const arrives = arrivalLabel(deliverAt, now)
  // This phone's clock runs ahead of the post.
  return `${postRoundLabel(deliverAt)}, arrives ${arrives === 'delivered' ? 'any minute now' : arrives}`
}

/** It travels, as far as this phone's clock knows. What others wrote can only be read once it has come. */
export const isPending = (letter: Letter, uid: string, now: Date): boolean =>
  isMine(letter, uid) && Date.parse(letter.deliverAt) > now.getTime()

/** The last line on a letter's card. */
export function metaLine(letter: Letter, uid: string, now: Date): string {
  const { deliverAt, words, recipientId, shareToken } = letter
  const when = isPending(letter, uid, now) ? travelLine(deliverAt, now) : `${readingMinutes(words)} min read`
  return isMine(letter, uid) && !recipientId && shareToken ? `${when} · sent as a link` : when
}

export const sealedLine = ({ deliverAt, words }: Letter, now: Date): string =>
  `${arrivedLabel(deliverAt, now)} · ${readingMinutes(words)} min read`

export function editedLine({ updatedAt, body }: LetterDraft, now: Date): string {
  const minutes = Math.round((now.getTime() - updatedAt) / 60_000)
  const hours = Math.round(minutes / 60)
  const ago = (n: number, unit: string) => `edited ${n} ${unit}${n === 1 ? '' : 's'} ago`
  const edited =
    minutes < 2
      ? 'edited just now'
      : minutes < 60
        ? ago(minutes, 'minute')
        : hours < 24
          ? ago(hours, 'hour')
          : `edited ${dateWords(isoDay(new Date(updatedAt)), 'date')}`
  const words = countWords(body)
  return `${edited} · ${words} ${words === 1 ? 'word' : 'words'}`
}

export const TABS = ['inbox', 'transit', 'read', 'drafts'] as const
export type Tab = (typeof TABS)[number]

export const FILTERS = [
  { key: 'all', label: 'All' },
  { key: 'received', label: 'Received' },
  { key: 'sent', label: 'Sent' },
] as const
export type Filter = (typeof FILTERS)[number]['key']

/** A mailbox in its piles, each with the letter first that was posted last. */
export function sorted(letters: readonly Letter[], uid: string, now: Date) {
  const forMe = letters.filter(({ recipientId }) => recipientId === uid)
  return {
    inbox: forMe.filter(({ openedAt }) => !openedAt),
    transit: letters.filter((letter) => isPending(letter, uid, now)),
    read: letters.filter((letter) =>
      letter.recipientId === uid ? letter.openedAt !== null : isMine(letter, uid) && !isPending(letter, uid, now),
    ),
  }
}

export const filtered = (letters: readonly Letter[], uid: string, filter: Filter): Letter[] =>
  letters.filter((letter) => filter === 'all' || isMine(letter, uid) === (filter === 'sent'))

/** By which letters stand in order: when one wrote, or when the other's came. */
const timeOf = (letter: Letter, uid: string): number =>
  Date.parse(letter.senderId === uid ? letter.sentAt : letter.deliverAt)

/** Everything that went between somebody and a person, the first letter first. */
export const between = (letters: readonly Letter[], uid: string, personId: string): Letter[] =>
  letters
    .filter((letter) => !isToSelf(letter) && otherOf(letter, uid) === personId)
    .sort((a, b) => timeOf(a, uid) - timeOf(b, uid))

export type Correspondent = { id: string; name: string; count: number }

/** With whom somebody writes, the latest first. */
export function correspondents(letters: readonly Letter[], uid: string): Correspondent[] {
  const found = new Map<string, Correspondent & { last: number }>()
  for (const letter of letters) {
    const id = otherOf(letter, uid)
    if (!id || id === uid) continue
    const known = found.get(id)
    const name = personName(letter.senderId === uid ? letter.recipient : letter.sender)
    const last = Math.max(known?.last ?? 0, timeOf(letter, uid))
    found.set(id, { id, name, last, count: (known?.count ?? 0) + 1 })
  }
  return [...found.values()].sort((a, b) => b.last - a.last)
}

/** What somebody is called who writes here or to whom one has written. */
export function nameAmong({ letters, coming }: Mailbox, personId: string): string {
  for (const { senderId, sender, recipientId, recipient } of letters) {
    if (senderId === personId && sender) return personName(sender)
    if (recipientId === personId && recipient) return personName(recipient)
  }
  return personName(coming.find(({ senderId }) => senderId === personId)?.sender)
}

const ARRIVED_MS = 1500
const AGAIN_MS = 30_000
const SOON_MS = 6 * 3_600_000

/**
 * In how long to look for what has landed; null when nothing lands soon. A letter that should be there by this phone's clock and
 * still travels is looked for again.
 */
export function lookIn(coming: readonly ComingLetter[], others: readonly string[], now: number): number | null {
  if (coming.some(({ deliverAt }) => Date.parse(deliverAt) <= now)) return AGAIN_MS
  const next = [...coming.map(({ deliverAt }) => deliverAt), ...others]
    .map((at) => Date.parse(at) - now)
    .filter((left) => left > 0)
  const left = Math.min(...next) + ARRIVED_MS
  return left <= SOON_MS ? left : null
}
