import { pauseWords } from '@/core/data/pause-words'

export const NOT_SAVED = "Couldn't save that. Check your connection and try again."

/** Why words for a plan weren't saved. Whoever is in a pause writes nothing that others in it would read. */
export const notSaved = (refusal: { message?: string | null } | null, otherwise = NOT_SAVED): string =>
  pauseWords(refusal) ?? otherwise
