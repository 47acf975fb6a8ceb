import type { Answer } from '@/core/data/answer'
import { parseRestriction, restrictionSentence } from '@/features/safety/safety-words'

export const NOT_SAVED = 'Not saved. Check your connection and try again.'

/** What to say of a write that failed: true when it didn't. Whoever is in a pause reads about that. */
export function outcomeOf(answer: Answer<unknown>, otherwise: string): true | string {
  if (answer.state === 'ready') return true
  const pause = answer.state === 'failed' ? parseRestriction(answer) : null
  return pause ? restrictionSentence(pause) : otherwise
}
