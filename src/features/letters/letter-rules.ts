import { cutText, oneLine } from '@/core/cut-text'
import { dateWords } from '@/core/date-words'
import { createdDay, isoDay, shiftDay, timeLabel } from '@/core/days'

/** The hours of the phone's clock at which the post goes out. */
export const POST_ROUNDS = [8, 14, 20] as const
/** How long a letter travels. */
export const TRANSIT_MS = 3_600_000

export const MIN_LETTER_CHARS = 40
export const MAX_LETTER_CHARS = 20_000
export const MAX_SUBJECT_CHARS = 120

/** The round with which a letter goes out that is posted at this moment. */
export function nextPostRound(at: Date): Date {
  const roundAt = (hour: number, daysOn = 0) =>
    new Date(at.getFullYear(), at.getMonth(), at.getDate() + daysOn, hour, 0, 0, 0)
  return POST_ROUNDS.map((hour) => roundAt(hour)).find((round) => round >= at) ?? roundAt(POST_ROUNDS[0], 1)
}

export const deliveryFor = (at: Date): Date => new Date(nextPostRound(at).getTime() + TRANSIT_MS)

export const isDelivered = (deliverAt: string, now: Date): boolean => new Date(deliverAt).getTime() <= now.getTime()

const POST_NAMES: Record<number, string> = { 8: 'the morning post', 14: 'the afternoon post' }

/** With which post a letter came or comes. */
export function postRoundLabel(deliverAt: string | Date): string {
  const wentOut = new Date(new Date(deliverAt).getTime() - TRANSIT_MS)
  return Number.isNaN(wentOut.getTime()) ? 'the next post' : (POST_NAMES[wentOut.getHours()] ?? 'the evening post')
}

/** What the composer says before posting. */
export function deliveryPreview(now: Date): string {
  const lands = deliveryFor(now)
  const day = isoDay(lands) === isoDay(now) ? 'today' : 'tomorrow'
  const time = timeLabel(lands.getHours(), lands.getMinutes())
  return `Post it now and it goes out with ${postRoundLabel(lands)}, landing around ${time} ${day}.`
}

const ago = (n: number, unit: string) => `arrived ${n} ${unit}${n === 1 ? '' : 's'} ago`

/** How long ago a letter came. */
export function arrivedLabel(at: string, now: Date): string {
  const past = now.getTime() - new Date(at).getTime()
  if (Number.isNaN(past)) return 'arrived'
  const minutes = Math.round(past / 60_000)
  if (minutes < 2) return 'arrived just now'
  if (minutes < 60) return ago(minutes, 'minute')
  const hours = Math.round(minutes / 60)
  if (hours < 24) return ago(hours, 'hour')
  const day = createdDay(at)
  return day === shiftDay(isoDay(now), -1) ? 'arrived yesterday' : `arrived ${dateWords(day, 'date')}`
}

/** The day of a moment in full: "24 December 2026". Empty where there is none. */
export function letterDate(at: string | null | undefined): string {
  const day = at && !Number.isNaN(new Date(at).getTime()) ? createdDay(at) : null
  return day ? dateWords(day, 'fullDate') : ''
}

export type LetterProblem = 'empty' | 'too_short' | 'too_long' | 'subject_too_long' | 'no_recipient'

const PROBLEMS: Record<LetterProblem, string> = {
  empty: 'Nothing written yet.',
  too_short: `A letter is at least ${MIN_LETTER_CHARS} characters. Say a bit more.`,
  too_long: 'That is longer than one letter should be. Send it in two.',
  subject_too_long: 'That subject line is too long.',
  no_recipient: 'Choose who this is going to, or send it as a link.',
}
export const problemMessage = (problem: LetterProblem): string => PROBLEMS[problem]

type Posted = { body: string; subject?: string | null; viaLink?: boolean; recipientId?: string | null }

/** What keeps a letter from being posted; null when nothing does. */
export function letterProblem({ body, subject, viaLink, recipientId }: Posted): LetterProblem | null {
  const length = body.trim().length
  if (length === 0) return 'empty'
  if (length < MIN_LETTER_CHARS) return 'too_short'
  if (length > MAX_LETTER_CHARS) return 'too_long'
  if ((subject ?? '').trim().length > MAX_SUBJECT_CHARS) return 'subject_too_long'
  return viaLink || recipientId ? null : 'no_recipient'
}

export const countWords = (text: string): number => text.trim().split(/\s+/).filter(Boolean).length

/** No script with spaces between its words has words of so many signs on average. */
const LONG_WORD = 12
/** Where there are no spaces, so many signs in a row stand for a word. */
const SIGNS = 4

function wordsOf(text: string, isSpaced: boolean): string[] {
  const words = text.trim().split(/\s+/)
  if (isSpaced) return words
  const signs = words.join('')
  return Array.from({ length: Math.max(1, signs.length - SIGNS + 1) }, (_, at) => signs.slice(at, at + SIGNS))
}

/** How much of a text another one still says, from 0 to 1. */
function keptIn(text: string, before: string): number {
  const isSpaced = before.trim().length < LONG_WORD * countWords(before)
  const words = new Set(wordsOf(text, isSpaced))
  const all = wordsOf(before, isSpaced)
  return all.filter((word) => words.has(word)).length / all.length
}

export const hasWordsOf = (text: string, before: string): boolean => keptIn(text, before) === 1

const greetingOf = (text: string): string =>
  text
    .trim()
    .slice(0, 40)
    .split(/[,،，、:：!！。۔\n]/)[0] ?? ''

/** Whether a text is one from before, corrected or written on. One that greets somebody else is another letter. */
export const isSameLetter = (before: string, now: string): boolean =>
  greetingOf(before) === greetingOf(now) && keptIn(now, before) >= 0.8

export const readingMinutes = (words: number): number => Math.max(1, Math.round(words / 200))

/** How a letter begins, on one line and cut between two words. */
export function envelopePreview(text: string, max = 90): string {
  const line = oneLine(text)
  if (line.length <= max) return line
  const start = cutText(line, max)
  const blank = start.lastIndexOf(' ')
  return `${(blank > 0.6 * max ? start.slice(0, blank) : start).trimEnd()}…`
}

/** The subject of an answer. Empty where the letter has none. */
export function replySubject(subject: string | null | undefined): string {
  const own = (subject ?? '').replace(/^\s*(re:\s*)+/i, '').trim()
  return own && cutText(`Re: ${own}`, MAX_SUBJECT_CHARS)
}
