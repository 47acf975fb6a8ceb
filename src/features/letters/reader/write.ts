import type { LetterDraft } from '../letter-drafts'

/** Opens the composer: empty, with some of a letter, or with a whole draft. */
export type Write = (start?: Partial<LetterDraft>) => void
