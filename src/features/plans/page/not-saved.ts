import type { Failed } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'

export const NOT_SAVED = "Couldn't save that. Check your connection and try again."

/** Why words for a plan weren't saved. Whoever is in a pause writes nothing that others in it would read. */
export const notSaved = (refusal: Failed | { state: 'missing' }, words: OwnWords = NOT_SAVED): string =>
  failureWords(refusal, words)
