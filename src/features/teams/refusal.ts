import type { Answer } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'

export const NOT_SAVED = 'Not saved. Check your connection and try again.'

/** What to say of a write that failed: true when it didn't. */
export const outcomeOf = (answer: Answer<unknown>, otherwise: string): true | string =>
  answer.state === 'ready' || failureWords(answer, otherwise)
