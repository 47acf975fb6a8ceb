import { cutText } from '@/core/cut-text'
import { type Answer, failed } from '@/core/data/answer'
import { clearDraft, writeDraft } from '@/core/data/drafts'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { isoDay, timeZone } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { storable } from '@/core/text-mark'
import { success, warn } from '@/ui/haptics'
import { hasWords, keepPiece, keptPiece, readPieceDraft, type WritingDraft, writingDraftKey } from '../drafts'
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
  otherwise: NOT_SAVED,
}
const SHARE_WORDS: OwnWords = {
  'choose at least one': 'Choose at least one circle.',
  otherwise: 'Your writing is saved, but it was not shared. Check your connection and try again.',
}
const CHOOSE_FIRST = 'This piece also changed on another device. Choose one of the two versions first.'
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
  /** It was deleted on another device: its words are kept here, and only a press makes a new piece of them. */
  deleted: boolean
  error: string | null
  notice: string | null
}

export type PieceEditor = ReturnType<typeof openPiece>

const BACK = ['id', 'title', 'body', 'visibility', 'published_at', 'updated_at', 'local_date'] as const

/** One piece while it is open. Its saves, its sharing and its end wait for each other, whatever becomes of the screen. */
export function openPiece(uid: string, wanted: string | null, kind: WritingKind) {
  const listeners = new Set<() => void>()
  let id = wanted ?? uuidv4()
  /** The piece in whose place the draft lies, also once it was deleted elsewhere: there it takes no other one's. Null: a new one. */
  let place = wanted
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
    deleted: false,
    error: null,
    notice: null,
  }
  /** Who reads it was chosen here and isn't written yet. Otherwise a save leaves that as another device has set it. */
  let chosen = false
  /** Counts what opens the piece to others or closes it: the last press holds. */
  let presses = 0
  /** No answer came to what may have opened it. */
  let unsure = false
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
    const key = writingDraftKey(uid, place)
    if (isBlank(title + body)) return clearDraft(key)
    const { piece, kind, mood, deleted } = state
    const draft = { id, title, body, kind, mood, deleted, savedAt: Date.now(), from: [...seen], piece }
    const kept = await writeDraft(key, draft satisfies WritingDraft)
    if (!kept) show({ error: "This phone can't keep your writing right now. Save it before you leave." })
  }

  function edit(next: Partial<PieceState> = {}) {
    edits += 1
    const words = countWords(body)
    if (Object.keys(next).length > 0 || !state.dirty || words !== state.words) show({ ...next, words, dirty: true })
    draftTimer ??= setTimeout(keepDraft, DRAFT_MS)
    clearTimeout(saveTimer)
    if (!state.deleted) saveTimer = setTimeout(() => void save({ silent: true }), SAVE_MS)
  }

  // Loading ----------------------------------------------------------------------------------------------------------

  async function load() {
    show({ status: 'loading' })
    const [answer, draft] = await Promise.all([wanted ? loadPiece(wanted) : null, readPieceDraft(uid, wanted)])
    const kept = answer?.state === 'failed' && answer.why === 'offline' ? await keptPiece(uid, wanted, draft) : null
    if (!answer) {
      if (hasWords(draft)) takeDraft(draft, draft.deleted)
      return show({ status: 'ready' })
    }
    if (answer.state !== 'ready' && !kept && !draft?.deleted) return show({ status: 'failed' })
    const piece = answer.state === 'ready' ? answer.value : kept
    if (answer.state === 'ready') keepPiece(uid, wanted, piece)
    else show({ notice: "You're offline. This is what your phone saved." })
    if (!piece) {
      if (!hasWords(draft)) return show({ status: 'missing' })
      takeDraft(draft, true)
      return show({ status: 'ready' })
    }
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
          notice: grows ? 'Brought back changes that had not been saved yet.' : state.notice,
        })
        edit()
      }
    }
    show({ status: 'ready' })
  }

  function takeDraft(draft: WritingDraft, deleted = false) {
    // What is left of a piece becomes another one. Its first save may have got there without an answer.
    id = (draft.id !== wanted && draft.id) || uuidv4()
    for (const mark of draft.from ?? []) seen.add(mark)
    put(draft, { kind: isWritingKind(draft.kind) ? draft.kind : kind, mood: draft.mood ?? null, deleted })
    edit()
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
      if (answer.state !== 'failed' || answer.why !== 'gone') return answer
      const now = await loadPiece(id)
      if (now.state !== 'ready') return now
      if (!now.value) return answer
      if (!seen.has(markOf(now.value))) {
        show({ other: now.value })
        return null
      }
      if (tries > TRIES) return failed('refused')
      const { visibility, shares } = now.value
      const sharedWith = shares.map(({ circle_id }) => circle_id)
      show({ piece: now.value, sharedWith, ...(!chosen && { visibility }) })
    }
  }

  async function write(publish: boolean): Promise<boolean> {
    const upTo = edits
    const { piece, mood, visibility } = state
    // A newer app's kind, shown here as a free one, stays until another is chosen.
    const kind = piece && knownKind(piece.kind) === state.kind ? piece.kind : state.kind
    const words = { title: cutText(storable(title).trim(), 200) || null, body: storable(body) }
    const open = publish && visibility === 'private' ? 'circles' : visibility
    const row = { ...words, kind, mood, ...(publish && { published_at: new Date().toISOString() }) }
    const opens = !piece || publish || chosen
    // On the phone first, and with the mark: should the answer get lost, the stored piece is still known as this one.
    seen.add(markOf(words))
    await keepDraft()
    const answer = piece
      ? await change(opens ? { ...row, visibility: open } : row)
      : await addOnce(
          'writing_pieces',
          { ...row, visibility: open, id, user_id: uid, local_date: isoDay(new Date()), timezone: timeZone() },
          {
            back: BACK,
            isOurs: (stored) => seen.has(markOf(stored)),
            tells: ['title', 'body', 'kind', 'mood', 'visibility', 'published_at'],
          },
        )
    if (!answer) return false
    if (answer.state !== 'ready') {
      if (answer.state === 'failed' && answer.why === 'gone') {
        id = uuidv4()
        clearTimeout(saveTimer)
        warn()
        show({ piece: null, visibility: 'private', sharedWith: [], deleted: true, dirty: true })
        await keepDraft()
        return false
      }
      fail(failureWords(answer, SAVE_WORDS))
      if (publish && answer.state === 'failed' && answer.why === 'offline') {
        unsure = true
        // One more save tells whether others read it by now.
        edit()
      }
      return false
    }
    unsure = false
    const known = piece ?? {
      user_id: uid,
      sealed: false,
      unsent: false,
      unsent_to: null,
      hard_day: false,
      author: null,
    }
    const { visibility: now } = answer.value
    id = answer.value.id
    const keptPrivate = opens && open !== 'private' && now === 'private'
    saved = upTo
    // What was only chosen while the piece was being published doesn't open it any further.
    const isChosen = publish || state.visibility === visibility || !chosen
    if (isChosen) chosen = false
    show({
      piece: { shares: [], ...known, ...answer.value, kind, mood, visibility: now as Visibility },
      visibility: isChosen ? (now as Visibility) : state.visibility,
      ...(now === 'private' && { sharedWith: [] }),
      deleted: false,
      dirty: edits !== upTo,
      saved: true,
      ...(keptPrivate && { notice: 'Saved privately: sharing is paused.' }),
    })
    keepPiece(uid, id, state.piece)
    const before = place
    place = id
    const hasMore = edits !== upTo
    if (hasMore) await keepDraft()
    if (!hasMore || before !== place) await clearDraft(writingDraftKey(uid, before))
    return true
  }

  async function save({ silent = false, publish = false } = {}): Promise<boolean> {
    if (!silent && isBlank(body)) show({ error: 'There is nothing written yet.' })
    if (isBlank(body)) return false
    if (silent && state.deleted) return false
    clearTimeout(saveTimer)
    const press = publish ? ++presses : presses
    return inTurn('save', async () => {
      if (ended || state.status !== 'ready' || !isMine() || (silent && state.deleted)) return false
      if (state.other) {
        if (!silent) fail(CHOOSE_FIRST)
        return false
      }
      if (publish && press !== presses) return false
      if (state.piece && !publish && edits === saved) {
        show({ saved: true })
        return true
      }
      const done = await write(publish)
      if (done && !silent) success()
      return done
    })
  }

  // Who reads it -----------------------------------------------------------------------------------------------------

  /** A choice, which goes out with the next save. */
  function choose(visibility: Visibility) {
    chosen = true
    edit({ visibility })
  }

  /** Alone and at once, whenever others may read the piece or are about to: it waits for no words, and none can undo it. */
  async function makePrivate() {
    presses += 1
    if (waiting === 0 && !unsure && !state.piece?.published_at) {
      if (state.visibility !== 'private') choose('private')
      return
    }
    chosen = false
    await inTurn('share', async () => {
      const answer = await updateOne('writing_pieces', id, { visibility: 'private' }, { back: ['updated_at'] })
      const isStored = state.piece || answer.state !== 'failed' || answer.why !== 'gone'
      if (answer.state !== 'ready' && isStored) {
        if (state.piece?.published_at) show({ visibility: state.piece.visibility })
        else choose('private')
        return fail(failureWords(answer, NOT_SAVED))
      }
      unsure = false
      chosen = false
      success()
      const closed = {
        ...(answer.state === 'ready' && answer.value),
        visibility: 'private' as const,
        published_at: null,
        shares: [],
      }
      show({
        piece: state.piece && { ...state.piece, ...closed },
        other: state.other && { ...state.other, ...closed },
        visibility: 'private',
        sharedWith: [],
        notice: 'Only you can read this now.',
      })
    })
  }

  async function share(circles: string[], tell: (notes: number) => string): Promise<boolean> {
    const press = ++presses
    if (state.other || state.deleted) {
      fail(state.other ? CHOOSE_FIRST : 'This piece was deleted on another device. Save it as a new one first.')
      return false
    }
    if ((state.dirty || !state.piece) && !(await save({ silent: true }))) {
      if (state.other) fail(CHOOSE_FIRST)
      return false
    }
    return inTurn('share', async () => {
      // "Only you" was pressed meanwhile.
      if (press !== presses) return false
      const answer = await sharePiece(id, circles)
      const notes = answer.state === 'ready' ? answer.value : (await isSharedWith(circles, answer)) ? 0 : null
      if (notes === null) {
        fail(failureWords(answer as Exclude<typeof answer, { state: 'ready' }>, SHARE_WORDS))
        return false
      }
      success()
      chosen = false
      const published_at = state.piece?.published_at ?? new Date().toISOString()
      const piece = state.piece && { ...state.piece, visibility: 'circles' as const, published_at }
      show({ piece, visibility: 'circles', sharedWith: circles, notice: tell(notes) })
      return true
    })
  }

  /** No answer came: it may be shared all the same. */
  async function isSharedWith(circles: string[], answer: Answer<number>): Promise<boolean> {
    if (answer.state !== 'failed' || answer.why !== 'offline') return false
    const now = await loadPiece(id)
    unsure = now.state !== 'ready'
    if (now.state !== 'ready' || now.value?.visibility !== 'circles' || !now.value.published_at) return false
    const { shares } = now.value
    return shares.length === circles.length && shares.every(({ circle_id }) => circles.includes(circle_id))
  }

  return {
    uid,
    wanted,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    state: () => state,
    place: () => place,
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
    choose,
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
      const { shares, visibility } = state.other
      seen.add(markOf(state.other))
      const sharedWith = shares.map(({ circle_id }) => circle_id)
      show({ piece: state.other, other: null, sharedWith, ...(!chosen && { visibility }) })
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
      await clearDraft(writingDraftKey(uid, place))
    },
    /** The piece was deleted elsewhere, and what is left of it here may go too. */
    async letGo() {
      ended = true
      clearTimeout(draftTimer)
      await clearDraft(writingDraftKey(uid, place))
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
        await clearDraft(writingDraftKey(uid, place))
        keepPiece(uid, place, null)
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
    one.uid === uid && (wanted === one.place() || (wanted !== null && wanted === one.wanted))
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
