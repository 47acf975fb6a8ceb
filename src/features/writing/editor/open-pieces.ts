import { openOnes } from '@/core/data/long-words/open-ones'
import type { WritingKind } from '../writing-rules'
import { openPiece, type PieceEditor } from './piece-editor'

const pieces = openOnes<PieceEditor>()

/** The one editor of a piece; null for the new one, until it has a place of its own. */
export const pieceOf = (uid: string, wanted: string | null, kind: WritingKind): PieceEditor =>
  pieces.of(
    (one) => one.uid === uid && !one.isOver() && (wanted === one.place() || (wanted !== null && wanted === one.wanted)),
    () => openPiece(uid, wanted, kind),
  )

/** A new piece that was left, and is still being saved. Until that has ended, the next one has no place. */
export const leftBefore = (uid: string): PieceEditor | undefined =>
  pieces.find((one) => one.uid === uid && one.place() === null && one.isLeft() && one.isBusy())

export const showPiece = pieces.show
