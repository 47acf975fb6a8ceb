import { cutText } from '@/core/cut-text'
import type { Met } from '@/core/data/long-words/stored-words'
import { storable } from '@/core/text-mark'
import type { WritingDraft } from '../drafts'
import { asStored, markOf, type Piece, type StoredPiece } from '../pieces-store'
import { isBlank, isWritingKind, knownKind, type WritingKind } from '../writing-rules'

/** What somebody writes of a piece. Who may read it is no part of that. */
export type OnPiece = { title: string; body: string; kind: WritingKind; mood: string | null }

export const wordsOfPiece = ({ title, body, kind, mood }: Piece): OnPiece => ({
  title: title ?? '',
  body,
  kind: knownKind(kind),
  mood,
})

/** As the server stores them. */
export const toStore = ({ title, body, kind, mood }: OnPiece) => ({
  title: cutText(storable(title).trim(), 200) || null,
  body: storable(body),
  kind: kind as string,
  mood,
})

export const markOfWords = (words: OnPiece): string => markOf(toStore(words))

export type Part = keyof ReturnType<typeof toStore>
const PARTS: readonly Part[] = ['title', 'body', 'kind', 'mood']

/** What was changed here of a stored piece: nothing else is sent. A newer app's kind, shown as a free one, stays as well. */
export function changedParts(words: OnPiece, piece: Piece): Part[] {
  const [mine, theirs] = [toStore(words), toStore(wordsOfPiece(piece))]
  return PARTS.filter((part) => mine[part] !== theirs[part])
}

export const partsOf = (words: OnPiece, parts: Iterable<Part>) => {
  const all = toStore(words)
  return Object.fromEntries([...parts].map((part) => [part, all[part]])) as Partial<typeof all>
}

/**
 * Puts together a stored piece and what this phone has of it. Whatever wasn't changed here is as it stands there by now. The
 * person chooses only where the same words were changed on both sides.
 */
export function meetPiece(piece: StoredPiece, draft: WritingDraft): Met<OnPiece, object, StoredPiece> {
  const stored = wordsOfPiece(piece)
  const before = draft.piece ? wordsOfPiece(draft.piece) : null
  const text = { title: draft.title ?? stored.title, body: draft.body ?? '' }
  const isOwn = !isBlank(text.body) && markOfWords({ ...stored, ...text }) !== piece.mark
  const grows = draft.from ? draft.from.includes(piece.mark) : (draft.savedAt ?? 0) > Date.parse(piece.updated_at)
  // An old draft that doesn't tell what it grew from, under newer words, is none any more.
  if (isOwn && !grows && !draft.from) return { words: stored }

  const isMine = (part: 'title' | 'body') => isOwn && (grows || !before || text[part] !== before[part])
  const isTheirs = (part: 'title' | 'body') => !before || stored[part] !== before[part]
  const own = (['title', 'body'] as const).filter(isMine)
  const isChanged = <T>(mine: T, was: T | undefined) => (before ? mine !== was : isOwn)
  const words: OnPiece = {
    ...stored,
    ...Object.fromEntries(own.map((part) => [part, text[part]])),
    ...(isWritingKind(draft.kind) && isChanged(draft.kind, before?.kind) && { kind: draft.kind }),
    ...(draft.mood !== undefined && isChanged(draft.mood, before?.mood) && { mood: draft.mood }),
  }
  if (changedParts(words, piece).length === 0) return { words, isDone: true }
  const isOpen = !grows && own.some((part) => isTheirs(part) && text[part] !== stored[part])
  // Beside the words there is nothing to choose: these are put together already.
  const base = draft.piece && asStored({ ...draft.piece, kind: piece.kind, mood: piece.mood })
  return { words, from: own.length > 0 ? draft.from : [], isOpen, base }
}
