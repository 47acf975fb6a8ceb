import { uuidv4 } from '@/core/ids'
import { deleteDraft, getDraft, keepDraft, type LetterDraft } from '../letter-drafts'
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
  const shelf = {
    keep: (newest: LetterDraft) => keepDraft(uid, newest),
    forget: () => deleteDraft(uid, draft.id),
  }
  const letter = openLetter(draft, shelf, start.id ? '' : start.subject)
  // What was opened again may have been posted on an earlier visit.
  let isNew = start.id === undefined
  return {
    ...letter,
    post: (post) =>
      letter.post((sent) => {
        const isFirst = isNew
        isNew = false
        return post({ ...sent, isNew: isFirst })
      }),
    async close() {
      const left = await letter.close()
      // Its letter had arrived after all: it lies among the drafts no more.
      return left === 'kept' && !(await getDraft(uid, draft.id)) ? 'posted' : left
    },
  }
}
