import type { Versions } from '@/core/data/long-words/stored-words'
import type { StoredPiece } from '../pieces-store'
import type { Visibility, WritingKind } from '../writing-rules'

/**
 * Whether it is known who reads a piece. Until a press on that has its answer, nobody can tell, and after a share without one
 * others may read it.
 */
export type Reach = 'known' | 'opening' | 'closing' | 'unsure'

/** What the screen shows of a piece, but for its title and words: their fields keep these. */
export type PieceState = {
  status: 'loading' | 'failed' | 'missing' | 'ready'
  /** As it was last read or written; null while it was never saved. */
  piece: StoredPiece | null
  /** Changes when the words are replaced from outside their fields. */
  textRun: number
  words: number
  kind: WritingKind
  mood: string | null
  /** Who reads it, or will once it is shared. */
  visibility: Visibility
  sharedWith: string[]
  reach: Reach
  /** The circles with which it couldn't be shared yet: opened again, the sheet still has just these. */
  picked: string[] | null
  busy: 'save' | 'share' | 'delete' | null
  /** There is something that the server doesn't have. */
  dirty: boolean
  saved: boolean
  versions: Versions
  /** Another device has changed the piece meanwhile: nothing is written until one version is chosen. */
  other: StoredPiece | null
  /** It was deleted on another device: its words are kept here, and only a press makes a new piece of them. */
  deleted: boolean
  /** The phone couldn't store the draft: what is on the screen is nowhere else. */
  unkept: boolean
  error: string | null
  notice: string | null
}

export const NEW_PIECE: PieceState = {
  status: 'loading',
  piece: null,
  textRun: 0,
  words: 0,
  kind: 'poem',
  mood: null,
  visibility: 'private',
  sharedWith: [],
  reach: 'known',
  picked: null,
  busy: null,
  dirty: false,
  saved: false,
  versions: 'one',
  other: null,
  deleted: false,
  unkept: false,
  error: null,
  notice: null,
}
