import { cutText } from '@/core/cut-text'
import type { Answer } from '@/core/data/answer'
import { clearDraft, writeDraft } from '@/core/data/drafts'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { isoDay, timeZone } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { storable } from '@/core/text-mark'
import { success, warn } from '@/ui/haptics'
import { readPieceDraft, writingDraftKey } from '../drafts'
import { loadPiece, markOf, type Piece, sharePiece } from '../pieces-store'
import {
  countWords,
  isBlank,
  isClosed,
  isWritingKind,
  knownKind,
  type Visibility,
  type WritingKind,
} from '../writing-rules'

const DRAFT_MS = 700
const SAVE_MS = 2500
/** So often may another phone be faster than one save. */
const TRIES = 3

const NOT_SAVED = 'Could not save. Your writing is still here. Check your connection and try again.'
const SAVE_WORDS: OwnWords = {
  '23514': 'This piece is too long to save. Move a part of it into another one.',
  gone: 'This piece was deleted on another device. Save keeps it as a new one.',
  otherwise: NOT_SAVED,
}
const SHARE_WORDS: OwnWords = {
  'choose at least one': 'Choose at least one circle.',
  otherwise: 'Your writing is saved, but it was not shared. Check your connection and try again.',
}
const DELETE_WORDS = 'Could not delete it. Check your connection and try again.'

export type PieceState = {
  status: 'loading' | 'failed' | 'missing' | 'ready'
  /** As it was last read or written; null while it was never saved. */
  piece: Piece | null
  /** Changes when the words are replaced from outside their fields. */
  textRun: number
  words: number
  kind: WritingKind
  mood: string | null
  visibility: Visibility
  sharedWith: string[]
  busy: 'save' | 'share' | 'delete' | null
  /** There is something that the server doesn't have. */
  dirty: boolean
  saved: boolean
  /** Another device has changed the piece meanwhile: nothing is written until one version is chosen. */
  other: Piece | null
  error: string | null
  notice: string | null
}

export type PieceEditor = ReturnType<typeof openPiece>

const BACK = ['id', 'title', 'body', 'visibility', 'published_at', 'updated_at', 'local_date'] as const

/** One piece while it is open. Its saves, its sharing and its end wait for each other, whatever becomes of the screen. */
export function openPiece(uid: string, wanted: string | null, kind: WritingKind) {
  const listeners = new Set<() => void>()
  let id = wanted ?? uuidv4()
  let [title, body] = ['', '']
  let edits = 0
  let saved = 0
  let ended = false
  /** Marks of the versions that the words here may replace. */
  const seen = new Set<string>()
  let draftTimer: ReturnType<typeof setTimeout> | undefined
  let saveTimer: ReturnType<typeof setTimeout> | undefined
  let state: PieceState = {
    status: 'loading',
    piece: null,
    textRun: 0,
    words: 0,
    kind,
    mood: null,
    visibility: 'private',
    sharedWith: [],
    busy: null,
    dirty: false,
    saved: false,
    other: null,
    error: null,
    notice: null,
  }
  const show = (next: Partial<PieceState>) => {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }
  const fail = (error: string) => {
    warn()
    show({ error })
  }
  const isMine = () => !state.piece || state.piece.user_id === uid

  const queue = oneAtATime()
  let waiting = 0
  async function inTurn<T>(busy: PieceState['busy'], step: () => Promise<T>): Promise<T> {
    waiting += 1
    try {
      return await queue(() => {
        show({ busy, error: null })
        return step()
      })
    } finally {
      waiting -= 1
      show({ busy: waiting > 0 ? state.busy : null })
    }
  }

  function put(words: { title?: string | null; body?: string }, more: Partial<PieceState> = {}) {
    title = words.title ?? ''
    body = words.body ?? ''
    show({ textRun: state.textRun + 1, words: countWords(body), ...more })
  }

  // The draft --------------------------------------------------------------------------------------------------------

  async function keepDraft(): Promise<void> {
    clearTimeout(draftTimer)
    draftTimer = undefined
    if (ended || !isMine() || !state.dirty) return
    const key = writingDraftKey(uid, state.piece && id)
    if (isBlank(title + body)) return clearDraft(key)
    const { kind, mood } = state
    const kept = await writeDraft(key, { id, title, body, kind, mood, savedAt: Date.now(), from: [...seen] })
    if (!kept) show({ error: "This phone can't keep your writing right now. Save it before you leave." })
  }

  function edit(next: Partial<PieceState> = {}) {
    edits += 1
    const words = countWords(body)
    if (Object.keys(next).length > 0 || !state.dirty || words !== state.words) show({ ...next, words, dirty: true })
    draftTimer ??= setTimeout(keepDraft, DRAFT_MS)
    clearTimeout(saveTimer)
    saveTimer = setTimeout(() => void save({ silent: true }), SAVE_MS)
  }

  // Loading ----------------------------------------------------------------------------------------------------------

  async function load() {
    show({ status: 'loading' })
    const [answer, draft] = await Promise.all([wanted ? loadPiece(wanted) : null, readPieceDraft(uid, wanted)])
    if (!answer) {
      if (draft && !isBlank(`${draft.title ?? ''}${draft.body ?? ''}`)) {
        id = draft.id ?? id
        for (const mark of draft.from ?? []) seen.add(mark)
        put(draft, { kind: isWritingKind(draft.kind) ? draft.kind : kind, mood: draft.mood ?? null })
        edit()
      }
      return show({ status: 'ready' })
    }
    if (answer.state !== 'ready') return show({ status: 'failed' })
    const piece = answer.value
    if (!piece) return show({ status: 'missing' })
    take(piece)
    const mark = markOf(piece)
    const words = { title: draft?.title ?? piece.title, body: draft?.body ?? '' }
    if (draft && piece.user_id === uid && !isBlank(words.body) && markOf(words) !== mark) {
      const grows = draft.from ? draft.from.includes(mark) : (draft.savedAt ?? 0) > Date.parse(piece.updated_at)
      if (grows || draft.from) {
        if (!grows) seen.delete(mark)
        for (const known of draft.from ?? []) seen.add(known)
        put(words, {
          kind: isWritingKind(draft.kind) ? draft.kind : state.kind,
          mood: draft.mood === undefined ? state.mood : draft.mood,
          other: grows ? null : piece,
          notice: grows ? 'Brought back changes that had not been saved yet.' : null,
        })
        edit()
      }
    }
    show({ status: 'ready' })
  }

  function take(piece: Piece) {
    seen.add(markOf(piece))
    const { mood, visibility, shares } = piece
    const sharedWith = shares.map(({ circle_id }) => circle_id)
    put(piece, { piece, kind: knownKind(piece.kind), mood, visibility, sharedWith })
  }

  // Saving -----------------------------------------------------------------------------------------------------------

  /** Writes over what the person has seen of the piece, and over nothing else. Null: it holds other words by now. */
  async function change(row: Record<string, unknown>) {
    for (let tries = 1; ; tries += 1) {
      const { updated_at } = state.piece as Piece
      const answer = await updateOne('writing_pieces', { id, updated_at }, row, { back: BACK })
      if (answer.state !== 'failed' || answer.why !== 'gone' || tries > TRIES) return answer
      const now = await loadPiece(id)
      if (now.state !== 'ready') return now
      if (!now.value) return answer
      if (!seen.has(markOf(now.value))) {
        show({ other: now.value })
        return null
      }
      show({ piece: now.value })
    }
  }

  async function write(publish: boolean): Promise<boolean> {
    const upTo = edits
    const { piece, kind, mood, visibility } = state
    const words = { title: cutText(storable(title).trim(), 200) || null, body: storable(body) }
    const open = publish && visibility === 'private' ? 'circles' : visibility
    const row = { ...words, kind, mood, visibility: open, ...(publish && { published_at: new Date().toISOString() }) }
    // On the phone first, and with the mark: should the answer get lost, the stored piece is still known as this one.
    seen.add(markOf(words))
    await keepDraft()
    const answer = piece
      ? await change(row)
      : await addOnce(
          'writing_pieces',
          { ...row, id, user_id: uid, local_date: isoDay(new Date()), timezone: timeZone() },
          {
            back: BACK,
            again: (stored) => seen.has(markOf(stored)),
            tells: ['title', 'body', 'kind', 'mood', 'visibility', 'published_at'],
          },
        )
    if (!answer) return false
    if (answer.state !== 'ready') {
      fail(failureWords(answer, SAVE_WORDS))
      if (answer.state === 'failed' && answer.why === 'gone') {
        id = uuidv4()
        clearTimeout(saveTimer)
        show({ piece: null, visibility: 'private', sharedWith: [] })
      }
      return false
    }
    const before = piece ?? {
      user_id: uid,
      sealed: false,
      unsent: false,
      unsent_to: null,
      hard_day: false,
      author: null,
    }
    const { visibility: now } = answer.value
    id = answer.value.id
    const keptPrivate = open !== 'private' && now === 'private'
    saved = upTo
    show({
      piece: { shares: [], ...before, ...answer.value, kind, mood, visibility: now as Visibility },
      // What was chosen while this was on its way is still to be written.
      visibility: state.visibility === visibility ? (now as Visibility) : state.visibility,
      dirty: edits !== upTo,
      saved: true,
      ...(keptPrivate && { notice: 'Saved privately: sharing is paused.' }),
    })
    if (edits !== upTo) await keepDraft()
    else if (piece) await clearDraft(writingDraftKey(uid, id))
    // Its words are stored, or stand under the piece's own name by now.
    if (!piece) await clearDraft(writingDraftKey(uid, null))
    return true
  }

  async function save({ silent = false, publish = false } = {}): Promise<boolean> {
    if (!silent && isBlank(body)) show({ error: 'There is nothing written yet.' })
    if (isBlank(body)) return false
    clearTimeout(saveTimer)
    return inTurn('save', async () => {
      if (ended || state.status !== 'ready' || !isMine() || state.other) return false
      if (state.piece && !publish && edits === saved) return true
      const done = await write(publish)
      if (done && !silent) success()
      return done
    })
  }

  // Who reads it -----------------------------------------------------------------------------------------------------

  /** Alone and at once: it waits for no words, and no words can undo it. */
  async function makePrivate() {
    await inTurn('share', async () => {
      const answer = await updateOne('writing_pieces', id, { visibility: 'private' }, { back: ['updated_at'] })
      if (answer.state !== 'ready') return fail(failureWords(answer, NOT_SAVED))
      success()
      const piece = state.piece && {
        ...state.piece,
        ...answer.value,
        visibility: 'private' as const,
        published_at: null,
      }
      show({ piece, visibility: 'private', sharedWith: [], notice: 'Only you can read this now.' })
    })
  }

  async function share(circles: string[], tell: (notes: number) => string): Promise<boolean> {
    if ((state.dirty || !state.piece) && !(await save({ silent: true }))) return false
    return inTurn('share', async () => {
      const answer: Answer<number> = await sharePiece(id, circles)
      if (answer.state !== 'ready') {
        fail(failureWords(answer, SHARE_WORDS))
        return false
      }
      success()
      const published_at = state.piece?.published_at ?? new Date().toISOString()
      const piece = state.piece && { ...state.piece, visibility: 'circles' as const, published_at }
      show({ piece, visibility: 'circles', sharedWith: circles, notice: tell(answer.value) })
      return true
    })
  }

  return {
    uid,
    wanted,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    state: () => state,
    isNew: () => !state.piece && !wanted,
    isBusy: () => waiting > 0,
    title: () => title,
    body: () => body,
    typeTitle(text: string) {
      title = text
      edit()
    },
    typeBody(text: string) {
      body = text
      edit()
    },
    edit,
    say: (error: string | null) => (error ? fail(error) : show({ error })),
    load,
    save,
    makePrivate,
    share,
    keepDraft,
    /** Chosen for others but not published: only a choice, until it is shared. */
    isPublished: () => !!state.piece?.published_at,
    isClosed: () => !!state.piece && isClosed(state.piece),
    keepMine() {
      if (!state.other) return
      seen.add(markOf(state.other))
      show({ piece: state.other, other: null })
      void save()
    },
    async takeOther() {
      const { other } = state
      if (!other) return
      clearTimeout(saveTimer)
      clearTimeout(draftTimer)
      draftTimer = undefined
      saved = edits
      take(other)
      show({ other: null, dirty: false })
      await clearDraft(writingDraftKey(uid, id))
    },
    remove(): Promise<boolean> {
      clearTimeout(saveTimer)
      return inTurn('delete', async () => {
        const answer = await deleteOne('writing_pieces', id)
        if (answer.state !== 'ready') {
          fail(failureWords(answer, DELETE_WORDS))
          return false
        }
        ended = true
        await clearDraft(writingDraftKey(uid, id))
        success()
        return true
      })
    },
    /** The screen is left: what isn't saved is kept, and goes out. */
    async close() {
      await keepDraft()
      if (state.dirty) await save({ silent: true })
    },
  }
}

const open = new Set<PieceEditor>()

/** Whoever opens a piece again during its save goes on with the same editor. */
export function pieceOf(uid: string, wanted: string | null, kind: WritingKind): PieceEditor {
  const isThis = (one: PieceEditor) =>
    one.uid === uid && (wanted ? wanted === one.wanted || wanted === one.state().piece?.id : one.isNew())
  const found = [...open].find(isThis)
  if (found) return found
  const editor = openPiece(uid, wanted, kind)
  open.add(editor)
  void editor.load()
  return editor
}

const screens = new Map<PieceEditor, number>()

export function showPiece(editor: PieceEditor): () => void {
  open.add(editor)
  screens.set(editor, (screens.get(editor) ?? 0) + 1)
  return async () => {
    screens.set(editor, (screens.get(editor) ?? 1) - 1)
    await editor.close()
    if (screens.get(editor) !== 0 || editor.isBusy()) return
    screens.delete(editor)
    open.delete(editor)
  }
}
