import type { Failed } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { pauseWords } from '@/core/data/pause-words'

export const NOT_SAVED = "Couldn't save that. Check your connection and try again."

/** Why words for a plan weren't saved. Whoever is in a pause writes nothing that others in it would read. */
export const notSaved = (refusal: Failed | { message?: string | null } | null, otherwise = NOT_SAVED): string =>
  refusal && 'why' in refusal ? failureWords(refusal, otherwise) : (pauseWords(refusal) ?? otherwise)
