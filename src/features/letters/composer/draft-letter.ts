import { uuidv4 } from '@/core/ids'
import { deleteDraft, keepDraft, type LetterDraft } from '../letter-drafts'
import { knownLook, lastLook } from '../letter-looks'
import { type OpenLetter, openLetter } from './open-letter'

/** A letter to others while it is written. It lies among the drafts. */
export type DraftLetter = OpenLetter<LetterDraft>

/** Opens a draft, or a new letter with what is known of it. */
export async function openDraftLetter(uid: string, start: Partial<LetterDraft> = {}): Promise<DraftLetter> {
  const draft: LetterDraft = {
    id: uuidv4(),
    toId: null,
    toName: null,
    viaLink: false,
    subject: '',
    body: '',
    inReplyTo: null,
    updatedAt: 0,
    ...start,
    ...knownLook({ ...(await lastLook()), ...start }),
  }
  return openLetter(draft, { keep: (letter) => keepDraft(uid, letter), forget: () => deleteDraft(uid, draft.id) })
}
