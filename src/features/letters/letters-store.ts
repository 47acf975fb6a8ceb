import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { inTime } from '@/core/data/in-time'
import { surely } from '@/core/data/last-press'
import type { Person } from '@/core/data/people'
import { deleteOne, updateOne } from '@/core/data/writes'
import { uuidv4 } from '@/core/ids'
import { textMark } from '@/core/text-mark'
import { isHidden, loadHidden } from '@/features/safety/hide-list'
import { utcOffset } from './future/future-store'
import { dropDrafts, keepDraft, type LetterDraft, listDrafts, noteTakenBack, takeBackInto } from './letter-drafts'
import type { LetterLook } from './letter-looks'
import { personName } from './pen-friends/address-book'
import { idFor, isCopyOf, isStored, nextId, postedOf } from './posted-before'

/** A letter as lists show it. Its words come when it is opened. */
export type Letter = LetterLook & {
  id: string
  senderId: string
  /** Null: it goes by a link that nobody has kept yet, or its addressee has left. */
  recipientId: string | null
  /** Whoever wrote it, and whom it is for; null for who can't be seen any more. */
  sender: Person | null
  recipient: Person | null
  subject: string | null
  /** How it begins. */
  opening: string
  words: number
  sentAt: string
  deliverAt: string
  openedAt: string | null
  shareToken: string | null
  inReplyTo: string | null
}

/** A letter to the person that still travels. Nobody knows yet what it says. */
export type ComingLetter = LetterLook & { id: string; senderId: string; sender: Person; deliverAt: string }

export type Mailbox = { letters: Letter[]; coming: ComingLetter[] }

const PERSON = 'id, username, display_name, avatar_url, avatar_mark'
const COLUMNS = `id, sender_id, recipient_id, subject, opening, word_count, stationery, stamp, sent_at, deliver_at, opened_at,
  share_token, in_reply_to, sender:users!sender_id(${PERSON}), recipient:users!recipient_id(${PERSON})`

// biome-ignore lint/suspicious/noExplicitAny: the client's types don't know both people of one row
type Row = any

const letterOf = (row: Row): Letter => ({
  id: row.id,
  senderId: row.sender_id,
  recipientId: row.recipient_id,
  sender: row.sender,
  recipient: row.recipient,
  subject: row.subject,
  opening: row.opening,
  words: row.word_count,
  stationery: row.stationery,
  stamp: row.stamp,
  sentAt: row.sent_at,
  deliverAt: row.deliver_at,
  openedAt: row.opened_at,
  shareToken: row.share_token,
  inReplyTo: row.in_reply_to,
})

/** As procedures name the writer of a letter. */
type Sender = {
  sender_id: string
  sender_name: string
  sender_username: string
  sender_avatar_url: string | null
  sender_avatar_mark: string | null
}

const senderOf = (row: Sender): Person => ({
  id: row.sender_id,
  display_name: row.sender_name,
  username: row.sender_username,
  avatar_url: row.sender_avatar_url,
  avatar_mark: row.sender_avatar_mark,
})

/** All letters that a person has written or got, the newest first, and those that are coming. */
export async function loadMailbox(uid: string): Promise<Answer<Mailbox>> {
  const [hidden, letters, coming] = await Promise.all([
    loadHidden(uid),
    // All of them: a letter to oneself lands years after it was posted, below everything that came since.
    askAll<Row>((from, to) =>
      backend.from('letters').select(COLUMNS).order('sent_at', { ascending: false }).order('id').range(from, to),
    ),
    ask(backend.rpc('letters_on_the_way')),
  ])
  if (letters.state !== 'ready') return letters
  // Letters that are there show also while nobody knows what is coming.
  const rows = coming.state === 'ready' ? coming.value : []
  return {
    state: 'ready',
    value: {
      letters: letters.value.map(letterOf).filter(({ id }) => !isHidden(hidden, 'letter', id)),
      coming: rows.map((row) => ({
        id: row.id,
        senderId: row.sender_id,
        sender: senderOf(row),
        stationery: row.stationery,
        stamp: row.stamp,
        deliverAt: row.deliver_at,
      })),
    },
  }
}

/** The words of a letter; null once it isn't there any more. */
export async function loadWords(id: string): Promise<Answer<string | null>> {
  const answer = await ask(backend.from('letters').select('body').eq('id', id).maybeSingle())
  return mapAnswer(answer, (row) => row?.body ?? null)
}

/** The letter's words are on the screen: from now on it counts as read. */
export const markOpened = (id: string) => updateOne('letters', id, { opened_at: new Date().toISOString() })

/** So long the drafts wait for what has become of their letters: they show within a second. */
const LOOK_MS = 800

/**
 * What isn't posted yet; null when the phone's store can't be read just now. A draft whose letter has arrived as it stands is
 * over, also where the server says so late.
 */
export async function loadDrafts(uid: string): Promise<LetterDraft[] | null> {
  const drafts = await listDrafts(uid)
  if (!drafts) return null
  const settled = postedOf(drafts).then(async (posted) => {
    if (posted.length === 0) return drafts
    await dropDrafts(uid, (draft) => posted.some((one) => one.id === draft.id && one.updatedAt === draft.updatedAt))
    return drafts.filter((draft) => !posted.includes(draft))
  })
  return inTime(settled, { ms: LOOK_MS }).catch(() => drafts)
}

// Posting -----------------------------------------------------------------------------------------------------------

export type Posted = { deliverAt: string; shareToken: string | null }

/**
 * Posts a draft under its own id: pressed again after a lost answer it is the same letter, with the newest words while it
 * travels. Wants the terms gate.
 */
export async function postLetter(draft: Omit<LetterDraft, 'updatedAt' | 'toName'>): Promise<Answer<Posted>> {
  const { toId, viaLink, subject, body, stationery, stamp, inReplyTo } = draft
  const id = await idFor(draft)
  if (id.state !== 'ready') return id
  const answer = await ask(
    backend.rpc('post_letter', {
      _recipient: (viaLink ? null : toId) as string,
      _subject: (subject.trim() || null) as string,
      _body: body.trim(),
      _stationery: stationery,
      _stamp: stamp,
      _via_link: viaLink,
      _tz_offset_min: utcOffset(),
      _in_reply_to: (viaLink ? null : inReplyTo) ?? undefined,
      _id: id.value,
    }),
  )
  // Without an answer it may be on its way all the same, and the mailbox should say so.
  if (answer.state === 'failed' && answer.why === 'offline') changed('letters')
  if (answer.state !== 'ready') return answer
  const [posted] = answer.value
  if (!posted) return failed('refused')
  if (new Date(posted.deliver_at).getTime() <= Date.now()) {
    // An earlier try has landed by now. Other words, or somebody else's name on it, are another letter that must not get lost.
    const row = backend
      .from('letters')
      .select('subject, body, recipient_id, share_token')
      .eq('id', id.value)
      .maybeSingle()
    const landed = await ask(row)
    if (landed.state !== 'ready') return landed
    if (!landed.value || !isStored(landed.value, draft)) {
      return postLetter({ ...draft, id: nextId(id.value), takenBack: undefined, isNew: false })
    }
  }
  changed('letters')
  return { state: 'ready', value: { deliverAt: posted.deliver_at, shareToken: posted.share_token } }
}

/** What a person reads when a letter wasn't posted. */
export const POST_WORDS = {
  'at least 40': 'A letter is at least 40 characters. Say a bit more.',
  'not connected':
    'You can write to pen friends and people in your circles. Ask them to be pen friends first, or send it as a link.',
  'cannot send to this person': 'This letter cannot be sent to them.',
  yourself: 'A letter cannot be sent to yourself.',
  otherwise: 'Could not send. Your letter is still here. Check your connection and try again.',
}

/** Letters that are back among the drafts, or were posted anew from there: a page may show them still. */
const back = new Set<string>()

/**
 * Takes a letter back that still travels: its words lie among the drafts before it goes. What becomes of them is another letter:
 * a phone where this one's answer got lost may still post it anew, and neither writes over the other.
 */
export async function unsend(uid: string, letter: Letter, shown: string): Promise<Answer<boolean>> {
  const { id, recipientId, recipient, shareToken, stationery, stamp, inReplyTo } = letter
  // The screen may still show what was posted before these words.
  const stored = await ask(backend.from('letters').select('subject, body').eq('id', id).maybeSingle())
  if (stored.state !== 'ready') return stored
  if (!stored.value && back.has(id)) return { state: 'ready', value: false }
  const { subject, body } = stored.value ?? { subject: letter.subject, body: shown }
  const taken = { takenBack: id, takenWords: textMark(body) }
  const draft = {
    id: uuidv4(),
    ...taken,
    toId: recipientId,
    toName: recipientId && personName(recipient),
    viaLink: !recipientId && shareToken !== null,
    subject: subject ?? '',
    body,
    stationery,
    stamp,
    inReplyTo,
    updatedAt: 0,
  }
  // A copy from an earlier press may have newer words, or be another letter by now.
  const copy = (await listDrafts(uid))?.find((one) => isCopyOf(one, id, stored.value?.body))
  const isKept =
    copy?.takenBack === id ||
    (copy && (await takeBackInto(uid, copy.id, taken))) ||
    (await keepDraft(uid, draft)) === 'saved'
  if (!isKept) return failed('refused', 'unkept')
  const answer = await deleteOne('letters', id)
  // It is gone. Whoever posts it anew from another phone keeps that letter.
  if (answer.state === 'ready') {
    back.add(id)
    await noteTakenBack(uid, id)
  }
  // Without words of the server it is there and stays. After any other failure it may be gone, and the copy is all that is left.
  if (answer.state !== 'failed' || answer.why !== 'refused' || answer.message) return answer
  await dropDrafts(uid, (one) => isCopyOf(one, id) && one.body === body && one.subject === draft.subject)
  return failed('refused', 'landed')
}

/** What a person reads when a letter wasn't taken back. */
export const UNSEND_WORDS = {
  unkept: 'Could not keep a copy on this phone, so it was not unsent. Try again.',
  landed: 'It has already landed, so it can no longer be unsent.',
  otherwise: 'Could not unsend. Check your connection and try again.',
}

// Links -------------------------------------------------------------------------------------------------------------

/** A letter that was opened by its link. Without words while it travels, but to its writer. */
export type LinkLetter = Letter & { body: string; link: { token: string; arrived: boolean } }

/** Null: the link opens no letter. */
export async function loadByLink(token: string): Promise<Answer<LinkLetter | null>> {
  const answer = await ask(backend.rpc('letter_by_token', { _token: token }))
  return mapAnswer(answer, ([row]) =>
    row
      ? {
          ...letterOf({ ...row, opening: row.body ?? '', word_count: 0, in_reply_to: null, share_token: token }),
          sender: senderOf(row),
          recipient: null,
          body: row.body ?? '',
          link: { token, arrived: row.arrived },
        }
      : null,
  )
}

/** Puts a letter by link among one's own, for good. "taken": somebody else has it. */
export async function keepLinkLetter(token: string): Promise<Answer<string>> {
  const answer = await surely(`letter link ${token}`, () => ask(backend.rpc('keep_link_letter', { _token: token })))
  if (answer.state !== 'ready') return answer
  if (!answer.value) return failed('taken')
  changed('letters')
  return { state: 'ready', value: answer.value }
}
