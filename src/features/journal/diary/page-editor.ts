import { oneAtATime } from '@/core/data/one-at-a-time'
import { dropWrite, onOutboxChange } from '@/core/data/outbox'
import { htmlToText } from '@/core/day/diary-text'
import { forgetKeptPhoto, keepPhotoForLater } from '@/core/files/kept-photos'
import { uuidv4 } from '@/core/ids'
import { type DiaryDraft, type NewPhoto, numbersAsText } from '../page-store'
import { pagePhotoId } from '../photos/page-photos-store'
import { keptDraftOf } from './kept-draft'
import { anyNumber } from './number-rules'
import { loadPage, type QueuedPage, queuedPage, type StoredPage } from './page-load'
import { type PageState, UNLOADED } from './page-state'
import {
  besideOf,
  besideWords,
  isBlank,
  isNothing,
  placeDraft,
  sameVersion,
  type Version,
  versionOf,
  withBeside,
} from './version-rules'

const NO_PAGE = { text: '', mood: null, numbers: numbersAsText(null) }

/** No change is on the screen alone for longer, also while somebody writes without a pause. */
const DRAFT_MS = 800
const PAUSE_MS = 1500

export type PageEditor = ReturnType<typeof openPage>

/**
 * One day's page while it is open. Every change lands in a draft on the phone within a moment, whatever becomes of the
 * screen, the connection or the app; saving, sharing and deleting stand in files of their own.
 */
export function openPage(userId: string, date: string) {
  const listeners = new Set<() => void>()
  let state = UNLOADED
  let text = ''
  /** The page as it was last read or written here. */
  let stored: StoredPage | null = null
  /**
   * Marks of the stored versions that the text on the screen grew from. A save may replace these, and no others. One
   * that the person may still choose isn't among them.
   */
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

  const draft = keptDraftOf(userId, date)
  let edits = 0
  let lastEdit = 0
  let kept = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  /** This phone's words, also while the page's own show. */
  function draftNow(): DiaryDraft {
    if (state.versions === 'open' && mine) return mine
    const { mood, numbers: metrics, newPhotos: photos, shared, replies } = state
    const beside = besideWords(version(), stored)
    return {
      text,
      mood,
      metrics,
      at: new Date().toISOString(),
      from: [...seen],
      shared,
      ...(photos.length > 0 && { photos }),
      ...(replies !== (stored?.replies ?? 'both') && { replies }),
      ...(stored && sameVersion(version(), stored) && { untouched: true }),
      ...(beside && { beside }),
    }
  }

  /** Takes a change by the person's own hand. */
  function edit(next: Partial<PageState> = {}) {
    edits += 1
    lastEdit = Date.now()
    if (Object.keys(next).length > 0) show(next)
    timer ??= setTimeout(keepDraft, DRAFT_MS)
  }

  /** Stores what is on the screen, if it changed since. False: the phone couldn't. */
  async function keepDraft(more?: Partial<Pick<DiaryDraft, 'pending' | 'at'>>): Promise<boolean> {
    clearTimeout(timer)
    timer = undefined
    if (edits === kept && !more) return true
    const upTo = edits
    const now = { ...draftNow(), ...more }
    const done = isNothing(now) ? await draft.forget().then(() => true) : await draft.write(now)
    if (done) kept = Math.max(kept, upTo)
    if (state.unkept === done) show({ unkept: !done })
    return done
  }

  async function forgetDraft() {
    clearTimeout(timer)
    timer = undefined
    kept = edits
    await draft.forget()
    if (state.unkept) show({ unkept: false })
  }

  // Loading ----------------------------------------------------------------------------------------------------------

  async function load() {
    loads += 1
    const turn = loads
    const before = edits
    const [found, onPhone] = await Promise.all([loadPage(userId, date), draft.read()])
    if (turn !== loads) return
    const { page, queued, failed, source, savedAt, photos, photosFailed } = found
    // What was typed meanwhile is newer than the draft that was read.
    const latest = edits > before || edits > kept ? draftNow() : onPhone

    // Killed between a photo's upload and its end here.
    const isNew = (photo: NewPhoto) => !page || !photos.some(({ id }) => id === pagePhotoId(page.id, photo))
    for (const { uri } of latest?.photos?.filter((photo) => !isNew(photo)) ?? []) void forgetKeptPhoto(uri)

    stored = page
    held = queued?.held ? queued : null
    mine = held ? heldVersion(held, latest) : latest
    if (mine?.photos) mine = { ...mine, photos: mine.photos.filter(isNew) }
    const place = held ? 'ask' : mine ? placeDraft(mine, page) : 'stored'
    if (place === 'stored' && mine) void forgetDraft()

    const brought = place === 'use' || place === 'add' ? mine : null
    seen = new Set(place === 'use' || place === 'ask' ? mine?.from : [])
    if (page && place !== 'ask') seen.add(page.mark)
    const theirs = { shared: page?.shared ?? false, replies: page?.replies ?? 'both' }
    const added = place === 'add' && mine && page ? besideOf(mine) : undefined
    const theirVersion = page && added ? withBeside(page, added) : (page ?? NO_PAGE)
    put(place === 'use' && mine ? versionOf(mine) : theirVersion, {
      loaded: true,
      failed,
      source,
      savedAt,
      entryId: page?.id ?? null,
      hadPage: page !== null,
      ...(brought ? choicesOf(brought, page) : theirs),
      isPublic: theirs.shared,
      sharing: 'known',
      photos,
      photosFailed,
      newPhotos: place === 'ask' ? [] : together(brought?.photos ?? [], state.newPhotos.filter(isNew)),
      versions: place === 'ask' ? 'open' : 'one',
      queued: queued !== null && !queued.held,
    })
  }

  // Two versions -----------------------------------------------------------------------------------------------------

  function takePhoneVersion() {
    if (!mine) return
    const newPhotos = together(mine.photos ?? [], state.newPhotos)
    put(versionOf(mine), { versions: 'phone', newPhotos, ...choicesOf(mine, stored) })
    edit()
  }

  async function keepOtherVersion() {
    const photos = mine?.photos ?? []
    const dropped = held
    held = null
    mine = null
    seen = new Set(stored ? [stored.mark] : [])
    const gone = new Set(photos.map(({ uri }) => uri))
    put(stored ?? NO_PAGE, {
      versions: 'one',
      newPhotos: state.newPhotos.filter(({ uri }) => !gone.has(uri)),
      shared: stored?.shared ?? false,
      replies: stored?.replies ?? 'both',
    })
    if (dropped) await dropWrite(userId, 'diary_page', date)
    await forgetDraft()
    for (const { uri } of photos) void forgetKeptPhoto(uri)
  }

  /** The outbox holds or drops a page by itself. What is being written stays: its save will meet the other version. */
  const followOutbox = async () => {
    const item = await queuedPage(userId, date)
    const queued = item !== null && !item.held
    const wasSent = state.queued && item === null
    if (queued !== state.queued) show({ queued })
    const settled = state.loaded && !state.saving && edits === kept && state.versions !== 'phone'
    if (settled && (wasSent || (item?.held ?? false) !== (held !== null))) await load()
  }
  let stopOutbox = () => {}

  const queue = oneAtATime()
  let waiting = 0
  const isBusy = () => state.saving || waiting > 0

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
    async inTurn<T>(step: () => Promise<T>): Promise<T> {
      waiting += 1
      try {
        return await queue(step)
      } finally {
        waiting -= 1
        show({})
      }
    },
    /** Something is on its way to the server. Until it has ended, nobody else may edit this page. */
    isBusy,
    text: () => text,
    version,
    type(words: string) {
      text = words
      const blank = isBlank(words)
      edit(blank === state.blank ? {} : { blank })
    },
    edit,
    edits: () => edits,
    /** Somebody is in the middle of a word: nothing may close under their fingers. */
    isBeingWritten: () => Date.now() - lastEdit < PAUSE_MS,
    keepDraft,
    forgetDraft,
    load,
    takePhoneVersion,
    keepOtherVersion,
    /** This phone's version waited in the outbox. */
    isHeld: () => held !== null,
    /** A save is about to store this version. */
    willStore: (mark: string) => void seen.add(mark),
    /** Marks of all versions that the words on the screen may replace. */
    seen: () => [...seen, ...(stored ? [stored.mark] : [])],
    /** What a save brings to a page that was written elsewhere meanwhile, unless it has words of its own. */
    beside: () => besideWords(version(), stored),
    /** Whether the person knows this version of the page, and the words on the screen may replace it. */
    mayReplace: (mark: string) => seen.has(mark) || mark === stored?.mark,
    stored: () => stored,
    /** After a write: the page is on the server as the screen has it. */
    setStored(page: StoredPage) {
      stored = page
      seen.add(page.mark)
      show({ entryId: page.id, isPublic: page.shared, sharing: 'known' })
    },
    /** The server has said whether the page is shared. */
    setShared(shared: boolean) {
      if (stored) stored = { ...stored, shared }
      show({ shared, isPublic: shared, sharing: 'known' })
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
    /** A save that went on after its screen was closed knows the page better than a new load would. */
    async open() {
      stopOutbox = onOutboxChange(followOutbox)
      if (!state.loaded || !isBusy()) await load()
    },
    /** Leaves nothing on the screen alone: what was typed a moment ago is kept first. True when something isn't saved. */
    async close(): Promise<boolean> {
      stopOutbox()
      if (!isBusy()) loads += 1
      return (await keepDraft()) && (await draft.isThere())
    },
  }
}

/** Sharing and replies as they were where these words were written; what others may read is only ever less. */
function choicesOf(draft: DiaryDraft, page: StoredPage | null): Pick<PageState, 'shared' | 'replies'> {
  return {
    shared: page ? page.shared && draft.shared !== false : (draft.shared ?? false),
    replies: draft.replies ?? page?.replies ?? 'both',
  }
}

/** What waited in the outbox, or the draft: one was kept before it was queued, and goes on with what was typed since. */
function heldVersion({ data, queuedAt }: QueuedPage, draft: DiaryDraft | null): DiaryDraft {
  const photos = data.photos.map((uri) => ({ id: uuidv4(), uri }))
  if (draft && typeof draft.text === 'string') {
    return { ...draft, photos: together(photos, draft.photos ?? []) }
  }
  const { content, mood, is_published: shared } = data.page
  return { text: htmlToText(content), mood, metrics: numbersAsText(data.numbers), at: queuedAt, photos, shared }
}

const together = (first: NewPhoto[], then: NewPhoto[]) => [
  ...first,
  ...then.filter(({ uri }) => !first.some((photo) => photo.uri === uri)),
]
