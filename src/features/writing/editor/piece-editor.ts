import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { deleteKnown } from '@/core/data/long-words/over-known'
import { openStored, type StoredEditor } from '@/core/data/long-words/stored-words'
import { keptUntilAnswered } from '@/core/data/only-you'
import { isoDay } from '@/core/days'
import { success, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { hasWords, type WritingDraft } from '../drafts'
import { deleteVersion, loadPiece, type StoredPiece } from '../pieces-store'
import { countWords, isBlank, isClosed, isWritingKind, type Visibility, type WritingKind } from '../writing-rules'
import { type Found, placeOf } from './piece-place'
import { CHANGED, savingOf } from './piece-saving'
import { NEW_PIECE, type PieceState } from './piece-state'
import { markOfWords, meetPiece, type OnPiece, wordsOfPiece } from './piece-words'
import { NOT_SHARED, openReaders } from './readers'
import { type Question, sameReaders } from './readers-rules'

const DRAFT_MS = 700
const SAVE_MS = 2500

const MAYBE_SHARED = 'Your writing may still be shared. Open it to look again.'
const WRITTEN_ON = 'You wrote on meanwhile. Tap again to share it as it is now.'
const READ_BY_NOW = 'Others can read this piece by now, but not what you wrote here. Tap Save to add it.'
const CHOOSE_FIRST = 'This piece also changed on another device. Choose one of the two versions first.'
const SAVE_FIRST = 'This piece was deleted on another device. Save it as a new one first.'
const DELETE_WORDS: OwnWords = {
  newer: 'This piece also changed on another device. Look at it once more before you delete it.',
  otherwise: 'Could not delete it. Check your connection and try again.',
}

export type PieceEditor = ReturnType<typeof openPiece>

/** One piece while it is open: long words that save themselves. Who may read them is a matter of its own. */
export function openPiece(
  uid: string,
  wanted: string | null,
  kind: WritingKind,
  ask?: (question: Question) => Promise<boolean>,
) {
  const place = placeOf(uid, wanted)
  let saveTimer: ReturnType<typeof setTimeout> | undefined
  let day = isoDay(new Date())
  /** What isn't saved was typed where nobody else read the piece. */
  let isUnread = false

  const page: StoredEditor<OnPiece, PieceState, WritingDraft, StoredPiece> = openStored({
    words: { title: '', body: '', kind, mood: null },
    state: { ...NEW_PIECE, kind },
    drawn: ({ body, kind, mood }, kept) => ({ words: countWords(body), kind, mood, unkept: kept === 'failed' }),
    texts: ({ title, body }) => [title, body],
    draftOf(words, piece, from) {
      if (!isMine()) return undefined
      if (isBlank(words.title + words.body)) return null
      const { deleted, visibility } = state()
      const savedAt = Date.now()
      const at = new Date(savedAt).toISOString()
      const unread = isUnread && { unread: true }
      return {
        ...words,
        id: place.id(),
        deleted,
        savedAt,
        at,
        from,
        piece,
        ...(!piece && { day, visibility }),
        ...unread,
      }
    },
    shelf: place.shelf,
    keepMs: DRAFT_MS,
    read: place.read,
    readDraft: place.readDraft,
    meet,
    markOf: markOfWords,
    wordsOf: (piece) => (piece ? wordsOfPiece(piece) : { title: '', body: '', kind, mood: null }),
  })
  const { state, show } = page
  const isMine = () => !state().piece || state().piece?.user_id === uid
  const fail = (error: string): false => {
    warn()
    show({ error })
    return false
  }
  let isLeft = false
  /** Whoever has left the piece relies on what they pressed last about its readers. */
  const failReaders = (error: string): false => {
    const text = state().piece?.published_at ? MAYBE_SHARED : error
    if (isLeft) toast.show({ text, ms: 6000 })
    return fail(error)
  }
  const isBusy = () => page.isBusy() || readers.isChanging()
  async function inTurn<T>(busy: PieceState['busy'], step: () => Promise<T>): Promise<T> {
    try {
      return await page.inTurn(() => {
        show({ busy, error: null })
        return step()
      })
    } finally {
      if (!page.isBusy()) show({ busy: null })
    }
  }
  const readers = openReaders({
    id: place.id,
    stored: page.stored,
    visibility: () => state().visibility,
    learn(piece, next) {
      page.learn(piece)
      show({ piece, ...next })
    },
    show,
    inTurn: (step) => inTurn('share', step),
    fail: failReaders,
    ask,
    saveShown: () => saveToShare({ silent: true }),
  })
  /** Another phone has shared the piece since: until the person knows and presses "Save", these words stay here. */
  const isHeld = () => isUnread && !!state().piece?.published_at
  const saving = savingOf({ uid, day: () => day, page, place, readers, fail, isHeld })

  function edit(part?: Partial<OnPiece>) {
    if (part) day = isoDay(new Date())
    page.change(part, { dirty: true })
    clearTimeout(saveTimer)
    if (!state().deleted) saveTimer = setTimeout(() => void save({ silent: true }), SAVE_MS)
  }

  /** What the screen shows once the server and the phone have told what they have. */
  function meet({ stored, isFailed, isCopy }: Found, kept: WritingDraft | null, onScreen: OnPiece) {
    if (!stored) {
      if (isFailed && !kept?.deleted) return { words: onScreen, state: { status: 'failed' as const } }
      if (hasWords(kept)) return takeWhatIsLeft(kept, onScreen)
      return { words: onScreen, state: { status: place.place() ? ('missing' as const) : ('ready' as const) } }
    }
    const met = kept && stored.user_id === uid ? meetPiece(stored, kept) : { words: wordsOfPiece(stored) }
    const isBrought = !met.isDone && met.from !== undefined
    const isFirst = state().status !== 'ready'
    const before = page.stored()
    isUnread = isBrought && (kept?.unread || (!!kept?.piece && !kept.piece.published_at))
    const next: Partial<PieceState> = {
      status: 'ready',
      piece: stored,
      ...readers.of(stored, isCopy),
      other: met.isOpen ? stored : null,
      dirty: isBrought,
      ...(before && !sameReaders(before, stored) && { notice: null }),
      ...(isFirst && isCopy && { notice: "You're offline. This is what your phone saved." }),
      ...(isFirst && isBrought && !met.isOpen && { notice: 'Brought back changes that had not been saved yet.' }),
      ...(isUnread && stored.published_at && { notice: READ_BY_NOW }),
    }
    return { ...met, state: next }
  }

  /** A new piece, or one that was deleted elsewhere: what is left of that becomes another one. */
  function takeWhatIsLeft(kept: WritingDraft, onScreen: OnPiece) {
    const { title = '', body = '', mood = null, from, deleted = false, visibility } = kept
    place.begin(kept.id)
    if (kept.day) day = kept.day
    if (visibility) readers.take(visibility)
    const words = { title, body, mood, kind: isWritingKind(kept.kind) ? kept.kind : onScreen.kind }
    return { words, from, state: { status: 'ready' as const, deleted: deleted || place.place() !== null, dirty: true } }
  }

  async function load() {
    await page.load()
    // What was brought back is saved like anything that was typed.
    if (state().dirty && !page.isNewer()) edit()
  }

  /** Others read what stands on the screen: what another phone has written since shows here first. */
  const isShown = () =>
    inTurn('share', async () => {
      const now = await loadPiece(place.id())
      if (now.state !== 'ready') return failReaders(NOT_SHARED)
      if (!now.value || now.value.mark === page.stored()?.mark) return true
      await page.load()
      return failReaders(CHANGED)
    })

  /** `toShare` saves the words of this moment for others to read, and none that are typed or come from elsewhere meanwhile. */
  async function saveNow({ silent = false, toShare = false } = {}): Promise<boolean> {
    const isEmpty = isBlank(page.words().body)
    if (isEmpty && !silent) show({ error: 'There is nothing written yet.' })
    if (isEmpty || (silent && state().deleted)) return false
    clearTimeout(saveTimer)
    const [edits, isSaved] = [page.edits(), saving.isSaved()]
    const knowsReaders = (!silent || toShare) && !!state().piece?.published_at
    return inTurn('save', async () => {
      if (page.isOver() || state().status !== 'ready' || !isMine() || (silent && state().deleted)) return false
      if (state().other) return !silent && fail(CHOOSE_FIRST)
      if (isHeld() && !knowsReaders) return toShare && fail(CHANGED)
      isUnread = false
      if (state().notice === READ_BY_NOW) show({ notice: null })
      if (toShare && isSaved) return true
      // A save that was under way took longer than the next word.
      if (toShare && edits !== page.edits()) return fail(WRITTEN_ON)
      return saving.save(!toShare)
    })
  }

  /** Others read the words of this moment, or whoever pressed that hears why not, wherever they are by now. */
  async function saveToShare({ silent = false } = {}): Promise<boolean> {
    if (await saveNow({ silent, toShare: true })) return isShown()
    const { error } = state()
    if (isLeft && error) toast.show({ text: error, ms: 6000 })
    return false
  }

  async function save({ silent = false, publish = false } = {}): Promise<boolean> {
    if (publish) return readers.publish(saveToShare)
    if (readers.isChanging()) {
      // Others read what stood there at the press. What is typed since goes out once it shows who reads that.
      await readers.settled()
      if (silent && (state().piece?.published_at || state().reach === 'unsure')) {
        if (!isLeft && state().dirty && state().reach === 'known') edit()
        return false
      }
    }
    const done = await saveNow({ silent })
    if (done && !silent) success()
    return done
  }

  return {
    uid,
    wanted,
    subscribe: page.subscribe,
    state,
    place: place.place,
    isOver: page.isOver,
    isBusy,
    isLeft: () => isLeft,
    title: () => page.words().title,
    body: () => page.words().body,
    typeTitle: (title: string) => edit({ title }),
    typeBody: (body: string) => edit({ body }),
    edit,
    say: (error: string | null) => (error ? fail(error) : show({ error })),
    load,
    save,
    keepDraft: page.keep,
    /** Others can read it, as far as this phone knows. */
    isPublished: () => !!state().piece?.published_at,
    isClosed: () => !!state().piece && isClosed(state().piece as StoredPiece),

    async choose(to: Visibility): Promise<void> {
      // It goes out with the first save.
      if (!page.stored()) edit()
      await readers.choose(to)
    },
    makePrivate: (): Promise<void> =>
      page.stored() ? keptUntilAnswered(uid, 'piece_private', place.id(), readers.makePrivate) : readers.makePrivate(),
    async share(circles: string[], say: (notes: number) => string): Promise<boolean> {
      const { other, deleted } = state()
      if (other || deleted) return fail(other ? CHOOSE_FIRST : SAVE_FIRST)
      show({ picked: circles })
      const done = await readers.share(circles, say)
      if (done) show({ picked: null })
      return done || (state().other !== null && fail(CHOOSE_FIRST))
    },

    keepMine() {
      if (!state().other) return
      page.takeMine()
      show({ other: null, dirty: true })
      void save()
    },
    async takeOther() {
      if (!state().other) return
      clearTimeout(saveTimer)
      saving.drop()
      show({ other: null, dirty: false })
      await page.takeOther()
    },
    /** The piece was deleted elsewhere, and what is left of it here may go too. */
    letGo: page.end,
    remove(): Promise<boolean> {
      clearTimeout(saveTimer)
      // Also while it waits for a save.
      show({ busy: 'delete', error: null })
      return inTurn('delete', async () => {
        const answer = await deleteKnown({
          over: page.stored(),
          isKnown: page.isKnown,
          read: () => loadPiece(place.id()),
          remove: (now) => deleteVersion(place.id(), now?.updated_at ?? ''),
        })
        if (answer.state === 'failed' && answer.why === 'newer') await page.load()
        if (answer.state !== 'ready') return fail(failureWords(answer, DELETE_WORDS))
        await page.end()
        place.gone()
        success()
        return true
      })
    },

    async open() {
      isLeft = false
      if (state().status !== 'ready' || !isBusy()) await load()
    },
    /** Back after a while: another phone may have written meanwhile, or changed who reads it. */
    async comeBack() {
      if (state().status === 'ready' && !state().dirty && !isBusy()) await page.inTurn(page.load)
    },
    /** The screen is left: what isn't saved is kept, and goes out. */
    async close(): Promise<boolean> {
      isLeft = true
      const kept = page.keep()
      if (state().dirty) await save({ silent: true })
      await kept
      return false
    },
  }
}
