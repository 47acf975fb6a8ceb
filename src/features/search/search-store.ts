import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Person } from '@/core/data/people'
import { htmlToPreview } from '@/core/day/diary-text'
import { plainLetters } from '@/core/find-words'
import type { FeedThought } from '@/features/feed/feed-store'

export type Found = {
  people: Person[]
  pages: { id: string; date: string; content: string }[]
  thoughts: FeedThought[]
}

export const search = async (words: string): Promise<Answer<Found>> =>
  mapAnswer(await ask(backend.rpc('find', { _text: words })), (found) => found as never as Found)

const BEFORE = 30

/** A text from a little before the words that were found in it. */
export function excerptOf(html: string, words: string): string {
  const text = htmlToPreview(html).normalize()
  const at = plainLetters(text).indexOf(plainLetters(words.trim()))
  const start = Math.max(0, at - BEFORE)
  return start > 0 ? `…${text.slice(start).trim()}` : text
}
