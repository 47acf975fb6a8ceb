import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { sentAgain } from '@/core/data/last-press'
import { createdDay, daysBetween } from '@/core/days'
import { uuidOf } from '@/core/ids'
import type { LetterLook } from '../letter-looks'
import { problemMessage, TRANSIT_MS } from '../letter-rules'

/** A sealed letter to oneself. Nobody reads it before its day. */
export type FutureLetter = LetterLook & { id: string; sentAt: string; deliverAt: string }

/** "missing" hides the whole feature. */
export async function loadLettersToSelf(): Promise<Answer<FutureLetter[]>> {
  const answer = await ask(backend.rpc('my_letters_to_self'))
  return mapAnswer(answer, (rows) =>
    rows.map(({ id, stationery, stamp, sent_at, deliver_at }) => ({
      id,
      stationery,
      stamp,
      sentAt: sent_at,
      deliverAt: deliver_at,
    })),
  )
}

/** Whether a letter waits for its day; null where that can't be told just now. */
export async function isSealed(id: string): Promise<boolean | null> {
  const sealed = await loadLettersToSelf()
  return sealed.state === 'ready' ? sealed.value.some((letter) => letter.id === id) : null
}

/** East of UTC is positive. */
export const utcOffset = (): number => -new Date().getTimezoneOffset()

/** By so many days the phone and the place where its person lives may differ. */
const ZONES_APART = 2

export type ToSelf = LetterLook & {
  /** Made with the draft: posted again, it is the same letter. */
  id: string
  subject: string
  body: string
  deliverOn: string
}

/** Seals a letter, and answers when it comes. */
export async function postLetterToSelf(letter: ToSelf): Promise<Answer<string>> {
  const { id, subject, body, stationery, stamp, deliverOn } = letter
  const answer = await sentAgain(() =>
    ask(
      backend.rpc('post_letter_to_self', {
        _subject: subject.trim() || null,
        _body: body.trim(),
        _stationery: stationery,
        _stamp: stamp,
        _deliver_on: deliverOn,
        _tz_offset_min: utcOffset(),
        _id: id,
      }),
    ),
  )
  // Without an answer it may be sealed all the same, and the mailbox should say so.
  if (answer.state === 'failed' && answer.why === 'offline') changed('letters')
  if (answer.state !== 'ready') return answer
  const deliverAt = answer.value[0]?.deliver_at
  if (!deliverAt) return failed('refused')
  // Its answer got lost long ago, and that letter has come since. What the draft says by now is another one.
  if (daysBetween(createdDay(deliverAt), deliverOn) > ZONES_APART) {
    return postLetterToSelf({ ...letter, id: uuidOf(JSON.stringify([id, subject, body, deliverOn])) })
  }
  changed('letters')
  return { state: 'ready', value: deliverAt }
}

/** What a person reads when a letter to themselves wasn't posted. */
export const POST_WORDS = {
  'at least 40': problemMessage('too_short'),
  '20000': problemMessage('too_long'),
  'subject too long': problemMessage('subject_too_long'),
  'at least a week': 'Choose a day at least a week from today.',
  'within ten years': 'Choose a day within the next ten years.',
  'unopened letters to future you':
    'You have 50 letters to future you still unopened. Open one or cancel one first. Your letter is still here.',
  otherwise: 'Could not post it. Your letter is still here. Check your connection and try again.',
}

/**
 * Takes a sealed letter back, unread. "arrived": it has gone out with its post. One that isn't there any more was cancelled
 * before.
 */
export async function cancelLetterToSelf({
  id,
  deliverAt,
}: FutureLetter): Promise<Answer<'cancelled' | 'arrived' | 'gone'>> {
  let isUnsure = false
  const answer = await sentAgain(async () => {
    const cancelled = await ask(backend.rpc('cancel_letter_to_self', { _id: id }))
    isUnsure ||= cancelled.state !== 'ready'
    return cancelled
  })
  // Also without an answer: it may be gone all the same.
  changed('letters')
  if (answer.state !== 'ready') return answer
  if (answer.value) return { state: 'ready', value: 'cancelled' }
  if (new Date(deliverAt).getTime() <= Date.now() + TRANSIT_MS) return { state: 'ready', value: 'arrived' }
  const left = await loadLettersToSelf()
  if (left.state !== 'ready') return left.state === 'failed' ? left : failed('refused')
  if (left.value.some((letter) => letter.id === id)) return failed('refused')
  return { state: 'ready', value: isUnsure ? 'cancelled' : 'gone' }
}
