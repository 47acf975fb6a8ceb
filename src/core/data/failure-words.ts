import type { Failed } from './answer'
import { pauseWords } from './pause-words'

/**
 * A sentence for whatever failed, or several by what happened: a way to fail ("offline", "taken", "newer", "gone", "refused"), or a
 * word or code by which the server refuses.
 *
 *   { 'todo:limit': 'The list is full.', otherwise: "Couldn't add it. Check your connection and try again." }
 */
export type OwnWords = string | Readonly<Record<string, string>>

const WORDS = {
  offline: 'Not saved. Check your connection and try again.',
  taken: 'Not saved. There is one like it already.',
  newer: 'Not saved yet. Something else was saved here meanwhile: choose what to keep.',
  gone: "That isn't here any more, or is no longer yours to change.",
  refused: "That couldn't be saved. Try again in a moment.",
  missing: "That isn't possible here yet.",
}

/** What the server says nothing of: newer words wait, as the first ones stand there and couldn't be withdrawn. */
export const FIRST_STAYS = 'the first words stay'
const STAYS = "What you sent first is there already, and couldn't be taken back. Nothing else was sent. Try again."

/** What a row belongs to was deleted or closed meanwhile, or one isn't in it any more: another try wouldn't help. */
const isClosed = ({ code, message }: Failed) => code === '23503' || message.includes('row-level security')

const isWay = (word: string) => word in WORDS || word === 'otherwise'

/**
 * What a person reads of an answer that isn't "ready". Whoever is in a pause reads that first. What is gone stays gone
 * however often one tries, and so does what is newer: only words of its own say something else then.
 */
export function failureWords(answer: Failed | { state: 'missing' }, own: OwnWords = {}): string {
  const words: Readonly<Record<string, string | undefined>> = typeof own === 'string' ? { otherwise: own } : own
  if (answer.state === 'missing') return words.missing ?? words.otherwise ?? WORDS.missing
  const paused = pauseWords(answer)
  if (paused) return paused
  if (answer.message === FIRST_STAYS) return STAYS
  const message = answer.message.toLowerCase()
  const refusal = Object.keys(words).find(
    (word) => !isWay(word) && (word === answer.code || message.includes(word.toLowerCase())),
  )
  const why = isClosed(answer) ? 'gone' : answer.why
  const said = words[refusal ?? why]
  if (said) return said
  if (why === 'gone' || why === 'newer') return WORDS[why]
  const otherwise = words.otherwise ?? WORDS[why]
  // Where the server has answered, the connection is fine.
  return why === 'offline' ? otherwise : otherwise.replace('Check your connection and try', 'Try')
}
