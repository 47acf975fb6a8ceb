import { clearDraft, readDraft } from '@/core/data/drafts'
import { store } from '@/platform/store'
import { isBlank } from './writing-rules'

/** What was typed into a piece and isn't saved. */
export type WritingDraft = {
  /** Of the piece that it makes, or belongs to. */
  id?: string
  title?: string
  body?: string
  kind?: string
  mood?: string | null
  savedAt?: number
  /** Its piece was deleted on another device. */
  deleted?: boolean
  /** Marks of the stored versions that it grew from. */
  from?: string[]
}

export const writingDraftKey = (uid: string, piece: string | null) => `wendlow:writing:draft:${uid}:${piece ?? 'new'}`

/** Where drafts lay before they named their person. */
const oldKey = (piece: string | null) => `wendlow:writing:draft:${piece ?? 'new'}`

export async function readPieceDraft(uid: string, piece: string | null): Promise<WritingDraft | null> {
  const draft = await readDraft<WritingDraft>(writingDraftKey(uid, piece))
  if (draft || !piece) return draft && typeof draft === 'object' ? draft : null
  const old = await store.get(oldKey(piece)).catch(() => null)
  if (!old) return null
  await store
    .set(writingDraftKey(uid, piece), old)
    .then(() => store.remove(oldKey(piece)))
    .catch(() => {})
  return readDraft<WritingDraft>(writingDraftKey(uid, piece))
}

/** The new piece that isn't saved yet, for the list. Nobody can tell whose the old place's words are: they go. */
export async function unsavedPiece(uid: string): Promise<WritingDraft | null> {
  void clearDraft(oldKey(null))
  const draft = await readPieceDraft(uid, null)
  return draft?.body && !isBlank(draft.body) ? draft : null
}
