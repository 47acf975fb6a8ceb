import { forgetCopy, keepCopy, readCopy } from '@/core/data/copies'
import { clearDraft } from '@/core/data/drafts'
import { draftsUnder, ownDraft } from '@/core/data/long-words/own-draft'
import { isId } from '@/core/ids'
import { store } from '@/platform/store'
import { type Piece, stillThere } from './pieces-store'
import { isBlank, isClosed, type Visibility } from './writing-rules'

/** What was typed into a piece and isn't saved. */
export type WritingDraft = {
  /** Of the piece that it makes, or belongs to. */
  id?: string
  title?: string
  body?: string
  kind?: string
  mood?: string | null
  savedAt?: number
  /** The same moment, by which the phone knows a draft again. */
  at?: string
  /** Its piece was deleted on another device. */
  deleted?: boolean
  /** Marks of the stored versions that it grew from. */
  from?: string[]
  /** The piece as it was stored, so that the draft opens without a connection. */
  piece?: Piece | null
  /** On which it was written last. Without a connection it is stored later, and still of that day. */
  day?: string
  /** For whom a piece is meant that isn't saved yet. */
  visibility?: Visibility
  /** These words were typed where nobody else read the piece: they reach its readers only by a press. */
  unread?: boolean
}

export const writingDraftKey = (uid: string, piece: string | null) => `wendlow:writing:draft:${uid}:${piece ?? 'new'}`

/** Where drafts lay before they named their person. */
const oldKey = (piece: string | null) => `wendlow:writing:draft:${piece ?? 'new'}`

/** Where a piece's unsaved words lie on the phone; null for the new one. */
export function pieceDraft(uid: string, piece: string | null) {
  const draft = ownDraft<WritingDraft>(writingDraftKey(uid, piece))
  return {
    ...draft,
    async read(): Promise<WritingDraft | null> {
      if (piece) await bringOldDraft(uid, piece)
      return draft.read()
    },
  }
}

async function bringOldDraft(uid: string, piece: string) {
  const key = writingDraftKey(uid, piece)
  try {
    const old = await store.get(oldKey(piece))
    if (!old || (await store.get(key)) !== null) return
    await store.set(key, old)
    await store.remove(oldKey(piece))
  } catch {}
}

/** So many pieces that were open lately can be read and written on without a connection. */
const LATELY = { name: 'piece', keep: 40 }

/** Keeps a piece of one's own for that. What stays with its writer alone isn't kept anywhere else. */
export function keepPiece(uid: string, id: string | null, piece: Piece | null): void {
  if (piece?.user_id === uid && !isClosed(piece)) void keepCopy(uid, `piece-${id}`, piece, LATELY)
  else void forgetCopy(uid, `piece-${id}`)
}

export const keptPiece = async (uid: string, id: string | null, draft: WritingDraft | null): Promise<Piece | null> =>
  draft?.piece ?? (await readCopy<Piece>(uid, `piece-${id}`))?.value ?? null

export const hasWords = (draft: WritingDraft | null): draft is WritingDraft =>
  draft !== null && !isBlank(`${draft.title ?? ''}${draft.body ?? ''}`)

/** What this phone alone has, under the piece that it belongs to; null for the new one. */
export type Unsaved = {
  piece: string | null
  draft: WritingDraft
  /** The list shows its piece. */
  isListed: boolean
}

/** For the list: the new piece that isn't saved yet, and what was written here into others, also where they were deleted since. */
export async function unsavedPieces(uid: string): Promise<Unsaved[]> {
  // Nobody can tell whose the old place's words are: they go.
  void clearDraft(oldKey(null))
  const places = (await draftsUnder(writingDraftKey(uid, ''))).filter((it) => it === 'new' || isId(it))
  const found = await Promise.all(
    places.map(async (place) => {
      const piece = place === 'new' ? null : place
      return { piece, draft: await pieceDraft(uid, piece).read() }
    }),
  )
  // A title alone makes no piece yet: it stays in the editor, and opening it there would save nothing.
  const kept = found.filter(
    (one): one is Omit<Unsaved, 'isListed'> =>
      hasWords(one.draft) && (one.piece !== null || !isBlank(one.draft.body ?? '')),
  )
  const there = await stillThere(kept.flatMap(({ piece, draft }) => (piece && !draft.deleted ? [piece] : [])))
  return kept
    .map(({ piece, draft }) => {
      const isListed = piece !== null && there.has(piece)
      return { piece, isListed, draft: { ...draft, deleted: piece !== null && !isListed } }
    })
    .sort((a, b) => (b.draft.savedAt ?? 0) - (a.draft.savedAt ?? 0))
}
