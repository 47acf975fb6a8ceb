import { failed } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { overKnown } from '@/core/data/long-words/over-known'
import type { Sent, StoredEditor } from '@/core/data/long-words/stored-words'
import { warn } from '@/ui/haptics'
import type { WritingDraft } from '../drafts'
import { addPiece, asStored, changePiece, loadPiece, newPiece, type Readers, type StoredPiece } from '../pieces-store'
import { knownKind } from '../writing-rules'
import type { placeOf } from './piece-place'
import type { PieceState } from './piece-state'
import { changedParts, type OnPiece, type Part, partsOf, toStore } from './piece-words'
import type { openReaders } from './readers'
import { NOBODY } from './readers-rules'

export const CHANGED = 'This piece also changed on another device. Look at it once more before you share it.'
const SAVE_WORDS: OwnWords = {
  '23514': 'This piece is too long to save. Move a part of it into another one.',
  otherwise: 'Could not save. Your writing is still here. Check your connection and try again.',
}

type Around = {
  uid: string
  /** On which the words were written. */
  day: () => string
  page: StoredEditor<OnPiece, PieceState, WritingDraft, StoredPiece>
  place: ReturnType<typeof placeOf>
  readers: ReturnType<typeof openReaders>
  fail: (error: string) => false
  /** What isn't saved waits for a press. */
  isHeld: () => boolean
}

/** Saves a piece's words: what was changed here, and nothing else. */
export function savingOf({ uid, day, page, place, readers, fail, isHeld }: Around) {
  const { state, show } = page
  let saved = 0
  /** Parts that were sent without an answer: whoever goes back to their first words has to send these, too. */
  const tried = new Set<Part>()

  async function send({ words, mark, over, from, edits }: Sent<OnPiece, StoredPiece>) {
    const parts = over && new Set([...changedParts(words, over), ...tried])
    if (over && parts?.size === 0) return end(over, over, words, edits)
    for (const part of parts ?? []) tried.add(part)
    place.sent()
    const id = place.id()
    const answer = await overKnown({
      over,
      mark,
      isKnown: (other) => from.includes(other),
      read: () => loadPiece(id),
      isWritten: (now) => !changedParts(words, now).some((part) => parts?.has(part)),
      toWritten: (now) => now,
      write: async (now) => {
        // Typed where nobody else read it, nothing goes to those with whom another phone has shared it since.
        if (now?.published_at && over && !over.published_at) return failed('newer')
        return now
          ? changePiece(id, partsOf(words, parts ?? changedParts(words, now)), now.updated_at)
          : addPiece({ ...toStore(words), id, user_id: uid, local_date: day(), visibility: state().visibility })
      },
      anew: false,
    })
    if (answer.state === 'ready') {
      tried.clear()
      const now = asStored({ ...(over ?? newPiece(id, uid)), ...toStore(words), ...answer.value })
      return end(now, over ?? NOBODY, words, edits)
    }
    const why = answer.state === 'failed' && answer.why
    if (why === 'newer') return why
    if (why === 'gone') await lose()
    else fail(failureWords(answer, SAVE_WORDS))
    return 'failed'
  }

  async function end(now: StoredPiece, before: Readers, sent: OnPiece, upTo: number) {
    const endOldDraft = place.settle(now)
    saved = upTo
    page.settle(now)
    // What was chosen on another phone beside the words shows, unless it was changed here since.
    const { kind, mood, ...text } = page.words()
    const beside = {
      kind: kind === sent.kind ? knownKind(now.kind) : kind,
      mood: mood === sent.mood ? now.mood : mood,
    }
    const hasMore = page.edits() !== upTo
    page.put({ ...text, ...beside }, { versions: 'one', deleted: false, saved: true, dirty: hasMore })
    readers.written(now, before)
    if (hasMore) await page.keep({})
    else await page.forget()
    await endOldDraft()
    return 'saved'
  }

  /** It was deleted on another phone: what is here comes back only by a press, as a new piece. */
  async function lose() {
    place.begin()
    tried.clear()
    warn()
    page.learn(null)
    show({ piece: null, visibility: 'private', sharedWith: [], deleted: true, dirty: true })
    await page.keep({})
  }

  const isSaved = () => page.stored() !== null && page.edits() === saved
  return {
    isSaved,
    /** Nobody wants what isn't saved. */
    drop() {
      saved = page.edits()
    },
    /**
     * Whether the words of this moment are on the server. What another phone has changed beside them goes along, where it
     * `mayMerge`: else it only shows.
     */
    async save(mayMerge: boolean): Promise<boolean> {
      if (isSaved()) {
        show({ saved: true })
        return true
      }
      const end = await page.save(send, () => mayMerge && !state().deleted && !state().other && !isHeld())
      if (end === 'newer' && !mayMerge && !state().other) fail(CHANGED)
      return end === 'saved'
    },
  }
}
