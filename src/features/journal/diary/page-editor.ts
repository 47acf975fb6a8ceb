import { OFFLINE_WRITES } from '@/core/data/copies'
import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { dropWrite, onOutboxChange } from '@/core/data/outbox'
import { htmlToText } from '@/core/day/diary-text'
import { forgetKeptPhoto, keepPhotoForLater } from '@/core/files/kept-photos'
import { uuidv4 } from '@/core/ids'
import {
  type CommentMode,
  type DiaryDraft,
  diaryDraftKey,
  type NewPhoto,
  numbersAsText,
  type TypedNumbers,
} from '../page-store'
import { anyNumber } from './number-rules'
import { type LoadedPage, loadPage, type QueuedPage, queuedPage, type StoredPage, type StoredPhoto } from './page-load'
import { isBlank, isEmpty, placeDraft, type Version, versionOf } from './version-rules'

/** What the screen shows of a page, but for its text: the field keeps that, so that no key draws the screen anew. */
export type PageState = {
  loaded: boolean
  failed: boolean
  source: LoadedPage['source']
  savedAt: string | null
  entryId: string | null
  /** The day had a page when it was opened. */
  hadPage: boolean
  /** Changes when the text is replaced from outside the field, which then begins anew with `text()`. */
  textRun: number
  blank: boolean
  mood: string | null
  numbers: TypedNumbers
  numbersOpen: boolean
  photos: StoredPhoto[]
  photosFailed: boolean
  newPhotos: NewPhoto[]
  shared: boolean
  replies: CommentMode
  saving: boolean
  /**
   * The page and this phone may hold different words. Open: the page's show, and nothing is written until one is chosen.
   * Phone: this phone's were chosen, and the next save stores them.
   */
  versions: 'one' | 'open' | 'phone'
  /** Waits in the outbox. */
  queued: boolean
  /** The phone couldn't store the draft: what is on the screen is nowhere else. */
  unkept: boolean
  notice: string | null
  photoMessage: string | null
  shareMessage: string | null
  deleteFailed: boolean
}

const NO_PAGE = { text: '', mood: null, numbers: numbersAsText(null) }

const UNLOADED: PageState = {
  loaded: false,
  failed: false,
  source: 'server',
  savedAt: null,
  entryId: null,
  hadPage: false,
  textRun: 0,
  blank: true,
  mood: null,
  numbers: NO_PAGE.numbers,
  numbersOpen: false,
  photos: [],
  photosFailed: false,
  newPhotos: [],
  shared: false,
  replies: 'both',
  saving: false,
  versions: 'one',
  queued: false,
  unkept: false,
  notice: null,
  photoMessage: null,
  shareMessage: null,
  deleteFailed: false,
}

/** No change is on the screen alone for longer, also while somebody writes without a pause. */
const DRAFT_MS = 800

export const isLocked = ({ loaded, failed, source, versions }: PageState): boolean =>
  !loaded || failed || versions === 'open' || (!OFFLINE_WRITES && source !== 'server')

export type PageEditor = ReturnType<typeof openPage>

/**
 * One day's page while it is open. Every change lands in a draft on the phone within a moment, whatever becomes of the
 * screen, the connection or the app; saving, sharing and deleting stand in files of their own.
 */
export function openPage(userId: string, date: string) {
  const draftKey = diaryDraftKey(userId, date)
  const listeners = new Set<() => void>()
  let state = UNLOADED
  let text = ''
  /** The page as it was last read or written here. */
  let stored: StoredPage | null = null
  /** Marks of the stored versions that the text on the screen grew from. A save may replace these, and no others. */
  let seen = new Set<string>()
  /** This phone's words, while the page's show. */
  let mine: DiaryDraft | null = null
  let held: QueuedPage | null = null
  let loads = 0
  let gone = false

  function show(next: Partial<PageState>) {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }

  const version = (): Version => ({ text, mood: state.mood, numbers: state.numbers })

  function put({ text: words, mood, numbers }: Version, more: Partial<PageState> = {}) {
    const textRun = words === text ? state.textRun : state.textRun + 1
    text = words
    const numbersOpen = state.numbersOpen || anyNumber(numbers)
    show({ textRun, blank: isBlank(words), mood, numbers, numbersOpen, ...more })
  }

  // The draft --------------------------------------------------------------------------------------------------------

  let edits = 0
  let kept = 0
  /** When the draft on the phone was written, as far as this page knows. */
  let keptAt: string | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function draftNow(): DiaryDraft {
    const { mood, numbers: metrics, newPhotos: photos } = state
    return { text, mood, metrics, at: new Date().toISOString(), from: [...seen], ...(photos.length > 0 && { photos }) }
  }

  /** Takes a change by the person's own hand. */
  function edit(next: Partial<PageState> = {}) {
    edits += 1
    if (Object.keys(next).length > 0) show(next)
    timer ??= setTimeout(keepDraft, DRAFT_MS)
  }

  /** Stores what is on the screen, if it changed since. False: the phone couldn't. */
  async function keepDraft(more?: Pick<DiaryDraft, 'pending'>): Promise<boolean> {
    clearTimeout(timer)
    timer = undefined
    if (edits === kept && !more) return true
    const upTo = edits
    // While the page's own version shows, this phone's is the one to keep.
    const draft = { ...(state.versions === 'open' && mine ? mine : draftNow()), ...more }
    const empty = isEmpty(versionOf(draft)) && !draft.photos?.length
    const done = empty ? await clearDraft(draftKey).then(() => true) : await writeDraft(draftKey, draft)
    if (done) {
      kept = Math.max(kept, upTo)
      keptAt = draft.at
    }
    if (state.unkept === done) show({ unkept: !done })
    return done
  }

  /** Only its own: the page may be open once more by now, with newer words. */
  async function forgetDraft() {
    clearTimeout(timer)
    timer = undefined
    kept = edits
    const own = keptAt
    await clearDraft<DiaryDraft>(draftKey, ({ at }) => at === own)
    if (state.unkept) show({ unkept: false })
  }

  // Loading ----------------------------------------------------------------------------------------------------------

  /** With `ask`, differing words are always put to the person, even a mood or a number alone. */
  async function load({ ask = false } = {}) {
    loads += 1
    const turn = loads
    const before = edits
    const found = await loadPage(userId, date)
    if (turn !== loads) return
    // What was typed meanwhile is newer than the draft that was read.
    const draft = edits > before || edits > kept ? draftNow() : found.draft
    if (draft === found.draft) keptAt = draft?.at
    const { page, queued, failed, source, savedAt, photos, photosFailed } = found

    stored = page
    seen = new Set(page ? [page.mark] : [])
    held = queued?.held ? queued : null
    mine = held ? heldVersion(held, draft) : draft
    let place = mine ? placeDraft(mine, page) : 'leave'
    if (held || (place === 'leave' && ask && mine && !isEmpty(versionOf(mine)))) place = 'ask'
    if (place === 'stored') void forgetDraft()
    if (place === 'use') for (const mark of mine?.from ?? []) seen.add(mark)

    const restored = place === 'ask' ? [] : (mine?.photos ?? [])
    put(place === 'use' && mine ? versionOf(mine) : (page ?? NO_PAGE), {
      loaded: true,
      failed,
      source,
      savedAt,
      entryId: page?.id ?? null,
      hadPage: page !== null,
      shared: page?.shared ?? false,
      replies: page?.replies ?? 'both',
      photos,
      photosFailed,
      newPhotos: together(restored, place === 'ask' ? [] : state.newPhotos),
      versions: place === 'ask' ? 'open' : 'one',
      queued: queued !== null && !queued.held,
    })
  }

  // Two versions -----------------------------------------------------------------------------------------------------

  function takePhoneVersion() {
    if (!mine) return
    put(versionOf(mine), { versions: 'phone', newPhotos: together(mine.photos ?? [], state.newPhotos) })
    edit()
  }

  async function keepOtherVersion() {
    const photos = mine?.photos ?? []
    const dropped = held
    held = null
    mine = null
    const gone = new Set(photos.map(({ uri }) => uri))
    put(stored ?? NO_PAGE, { versions: 'one', newPhotos: state.newPhotos.filter(({ uri }) => !gone.has(uri)) })
    if (dropped) await dropWrite(userId, 'diary_page', date)
    kept = edits
    clearTimeout(timer)
    await clearDraft(draftKey)
    for (const { uri } of photos) void forgetKeptPhoto(uri)
  }

  /** The outbox holds or drops a page by itself. What is being written stays: its save will meet the other version. */
  const followOutbox = async () => {
    const item = await queuedPage(userId, date)
    const queued = item !== null && !item.held
    if (queued !== state.queued) show({ queued })
    const settled = state.loaded && !state.saving && edits === kept && state.versions !== 'phone'
    if (settled && (item?.held ?? false) !== (held !== null)) await load()
  }
  let stopOutbox = () => {}

  return {
    userId,
    date,
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    show,
    /** Saving, sharing and deleting write the same row: each waits for the one before, and goes by what it left. */
    inTurn: oneAtATime(),
    text: () => text,
    version,
    type(words: string) {
      text = words
      const blank = isBlank(words)
      edit(blank === state.blank ? {} : { blank })
    },
    edit,
    edits: () => edits,
    keepDraft,
    forgetDraft,
    load,
    takePhoneVersion,
    keepOtherVersion,
    /** This phone's version waited in the outbox. */
    isHeld: () => held !== null,
    seen: { add: (mark: string) => void seen.add(mark), has: (mark: string) => seen.has(mark) },
    stored: () => stored,
    /** After a write: the page is on the server as the screen has it. */
    setStored(page: StoredPage) {
      stored = page
      seen.add(page.mark)
      show({ entryId: page.id })
    },
    /** After a save the choice is made, and the held write that this phone's version came from has done its part. */
    async settleVersions() {
      if (state.versions === 'one') return
      const dropped = held
      held = null
      mine = null
      show({ versions: 'one' })
      if (dropped) await dropWrite(userId, 'diary_page', date)
    },
    async addPhotos(uris: string[]) {
      const photos = await Promise.all(
        uris.map(async (uri) => ({ id: uuidv4(), uri: await keepPhotoForLater(userId, uri) })),
      )
      edit({ newPhotos: [...state.newPhotos, ...photos] })
    },
    dropNewPhoto(photo: NewPhoto) {
      edit({ newPhotos: state.newPhotos.filter(({ id }) => id !== photo.id) })
      void forgetKeptPhoto(photo.uri)
    },
    /** The page was deleted. Another screen below may still show it, and loads anew when it comes back into view. */
    clear() {
      text = ''
      stored = null
      mine = null
      gone = true
      show({ ...UNLOADED, textRun: state.textRun + 1 })
    },
    revisit() {
      if (!gone) return
      gone = false
      void load()
    },
    open() {
      stopOutbox = onOutboxChange(followOutbox)
      return load()
    },
    /** Leaves nothing on the screen alone: what was typed a moment ago is kept first. True when something isn't saved. */
    async close(): Promise<boolean> {
      loads += 1
      stopOutbox()
      return (await keepDraft()) && (await readDraft(draftKey)) !== null
    },
  }
}

/** What waited in the outbox, or what was typed since. */
function heldVersion({ data, queuedAt }: QueuedPage, draft: DiaryDraft | null): DiaryDraft {
  const photos = data.photos.map((uri) => ({ id: uuidv4(), uri }))
  if (draft && draft.at > queuedAt && typeof draft.text === 'string') {
    return { ...draft, photos: together(photos, draft.photos ?? []) }
  }
  const { content, mood } = data.page
  return { text: htmlToText(content), mood, metrics: numbersAsText(data.numbers), at: queuedAt, photos }
}

const together = (first: NewPhoto[], then: NewPhoto[]) => [
  ...first,
  ...then.filter(({ uri }) => !first.some((photo) => photo.uri === uri)),
]
