import type { Answer } from '@/core/data/answer'
import { pauseWords } from '@/core/data/pause-words'

export const NOT_SAVED = 'Not saved. Check your connection and try again.'

/** What to say of a write that failed: true when it didn't. Whoever is in a pause reads about that. */
export function outcomeOf(answer: Answer<unknown>, otherwise: string): true | string {
  if (answer.state === 'ready') return true
  return (answer.state === 'failed' && pauseWords(answer)) || otherwise
}
