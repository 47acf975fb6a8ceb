import type { Shelf } from '@/core/data/long-words/words-editor'
import { uuidv4 } from '@/core/ids'
import { keepPiece, keptPiece, pieceDraft, type WritingDraft } from '../drafts'
import { asStored, loadPiece, type StoredPiece } from '../pieces-store'

export type Found = {
  stored: StoredPiece | null
  isFailed?: boolean
  /** Without a connection the phone's copy stands in. */
  isCopy?: boolean
}

/** Where a piece lies: its row on the server, and what of it is on this phone alone. */
export function placeOf(uid: string, wanted: string | null) {
  let id = wanted ?? uuidv4()
  /** The server may have a row of this id. */
  let isThere = wanted !== null
  /** The piece in whose place the draft lies, also once it was deleted elsewhere: there it takes no other one's. Null: a new one. */
  let place = wanted
  let draft = pieceDraft(uid, place)
  const shelf: Shelf<WritingDraft> = { keep: (words) => draft.keep(words), forget: () => draft.forget() }

  return {
    id: () => id,
    place: () => place,
    shelf,
    readDraft: () => draft.read(),

    async read(): Promise<Found> {
      if (!isThere) return { stored: null }
      const answer = await loadPiece(id)
      if (answer.state === 'ready') {
        keepPiece(uid, id, answer.value)
        return { stored: answer.value }
      }
      const isOffline = answer.state === 'failed' && answer.why === 'offline'
      const kept = isOffline ? await keptPiece(uid, id, await draft.read()) : null
      return { stored: kept && asStored(kept), isFailed: !kept, isCopy: true }
    },

    /** The next save makes another piece. An earlier try of that may have got there without an answer. */
    begin(next?: string) {
      id = (next !== wanted && next) || uuidv4()
      isThere = false
    },
    /** A write is on its way. */
    sent() {
      isThere = true
    },
    /** The piece is stored. Answers what ends the draft that lay elsewhere until then. */
    settle(piece: StoredPiece): () => Promise<void> {
      keepPiece(uid, id, piece)
      if (place === id) return async () => {}
      const before = draft
      place = id
      draft = pieceDraft(uid, id)
      return before.forget
    },
    gone: () => keepPiece(uid, place, null),
  }
}
