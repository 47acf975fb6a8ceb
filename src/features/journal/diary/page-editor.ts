import { ownDraft } from '@/core/data/long-words/own-draft'
import { openStored, type StoredEditor } from '@/core/data/long-words/stored-words'
import { dropWrite, onOutboxChange } from '@/core/data/outbox'
import { forgetKeptPhoto, keepPhotoForLater } from '@/core/files/kept-photos'
import { uuidv4 } from '@/core/ids'
import { type DiaryDraft, diaryDraftKey, type NewPhoto } from '../page-store'
import { anyNumber, numbersProblem } from './number-rules'
import { loadPage, type QueuedPage, queuedPage, type StoredPage } from './page-load'
import { draftOfPage, meetDraft, NO_WORDS, type OnPage, onPageOf } from './page-meeting'
import { type PageState, UNLOADED } from './page-state'
import { isBlank, markOfPage } from './version-rules'

const DRAFT_MS = 800
/** Somebody who has typed so lately is in the middle of a word. */
const PAUSE_MS = 1500

export type PageEditor = ReturnType<typeof openPage>

/**
 * One day's page while it is open: long words, with a mood, numbers and photos, which may wait in the outbox. Saving, sharing
 * and deleting stand in files of their own.
 */
export function openPage(userId: string, date: string) {
  /** This phone's version waited in the outbox. */
  let held: QueuedPage | null = null
  /** Photos that came with this phone's version, while both are there. */
  let brought: NewPhoto[] = []
  let gone = false

  const draft = ownDraft<DiaryDraft>(diaryDraftKey(userId, date))
  const page: StoredEditor<OnPage, PageState, DiaryDraft, StoredPage> = openStored({
    words: NO_WORDS,
    state: UNLOADED,
    drawn: ({ text, ...beside }, kept) => ({ ...beside, blank: isBlank(text), unkept: kept === 'failed' }),
    texts: ({ text }) => [text],
    draftOf: (words, base, from) => draftOfPage(words, base, from, state().sharing),
    shelf: draft,
    keepMs: DRAFT_MS,
    read: () => loadPage(userId, date),
    readDraft: draft.read,
    meet(found, kept, onScreen) {
      const { arrived, ...met } = meetDraft(found, kept, onScreen.newPhotos)
      for (const { uri } of arrived) void forgetKeptPhoto(uri)
      held = found.queued?.held ? found.queued : null
      brought = met.isOpen ? met.words.newPhotos : []
      const { stored, failed, source, savedAt, photos, photosFailed, queued } = found
      // Whoever saved one that waits knew who reads the day's page: what they chose can be taken back without a line.
      const waits = queued && !queued.held ? queued.data : null
      const isChosen = waits !== null && waits.base !== 'unknown'
      // Its words were taken off the screen, and go to others all the same.
      const isOpened = !met.words.shared && (waits?.choices ?? waits?.page)?.is_published === true
      const state = {
        loaded: true,
        failed,
        source,
        savedAt,
        entryId: stored?.id ?? null,
        hadPage: stored !== null,
        isPublic: stored?.shared ?? false,
        sharing: failed || isOpened || (source === 'none' && !isChosen) ? ('unknown' as const) : ('known' as const),
        photos,
        photosFailed,
        queued: queued !== null && !queued.held,
        ...(anyNumber((met.isOpen ? onPageOf(stored) : met.words).numbers) && { numbersOpen: true }),
      }
      return { ...met, state }
    },
    markOf: markOfPage,
    wordsOf: onPageOf,
    showsOther: true,
  })
  const { state, show, words } = page
  const openNumbers = () => anyNumber(state().numbers) && show({ numbersOpen: true })

  async function dropWaiting() {
    held = null
    if (await queuedPage(userId, date)) await dropWrite(userId, 'diary_page', date)
  }

  /** The outbox holds or drops a page by itself. What is being written stays: its save will meet the other version. */
  const followOutbox = async () => {
    const item = await queuedPage(userId, date)
    const queued = item !== null && !item.held
    const wasSent = state().queued && item === null
    if (queued !== state().queued) show({ queued })
    const settled = state().loaded && !state().saving && !page.isNewer() && state().versions !== 'phone'
    if (settled && (wasSent || (item?.held ?? false) !== (held !== null))) await page.load()
  }
  let stopOutbox = () => {}

  const isBusy = () => state().saving || page.isBusy()

  return {
    userId,
    date,
    state,
    subscribe: page.subscribe,
    show,
    inTurn: page.inTurn,
    isBusy,
    text: () => page.shown().text,
    words,
    type: (text: string) => page.change({ text }),
    edit(part?: Partial<OnPage>, next?: Partial<PageState>) {
      // What a save has said of the numbers was about those that stood there.
      const isMended = part?.numbers && state().notice === numbersProblem(state().numbers)
      page.change(part, isMended ? { ...next, notice: null } : next)
    },
    edits: page.edits,
    /** Somebody is in the middle of a word: nothing may close under their fingers. */
    isBeingWritten: () => Date.now() - page.lastEdit() < PAUSE_MS,
    keepDraft: page.keep,
    forgetDraft: page.forget,
    load: page.load,
    save: page.save,
    takePhoneVersion() {
      page.takeMine()
      openNumbers()
    },
    async keepOtherVersion() {
      const uris = new Set(brought.map(({ uri }) => uri))
      const newPhotos = words().newPhotos.filter(({ uri }) => !uris.has(uri))
      const forgotten = page.takeOther()
      openNumbers()
      await dropWaiting()
      await forgotten
      if (newPhotos.length > 0) page.change({ newPhotos })
      for (const uri of uris) void forgetKeptPhoto(uri)
    },
    isHeld: () => held !== null,
    isKnown: page.isKnown,
    marks: page.marks,
    stored: page.stored,
    /** After a write: the page is on the server as the screen has it. */
    setStored(now: StoredPage) {
      page.settle(now)
      show({ entryId: now.id, isPublic: now.shared, sharing: 'known' })
    },
    /** The server has said whether the page is shared. */
    setShared(shared: boolean) {
      const now = page.stored()
      if (now) page.learn({ ...now, shared })
      page.put({ ...words(), shared }, { isPublic: shared, sharing: 'known' })
    },
    /** After a save the choice is made, and what waited in the outbox holds older words. */
    async settleVersions() {
      page.chosen()
      await dropWaiting()
    },
    async addPhotos(uris: string[]) {
      const photos = await Promise.all(
        uris.map(async (uri) => ({ id: uuidv4(), uri: await keepPhotoForLater(userId, uri) })),
      )
      page.change({ newPhotos: [...words().newPhotos, ...photos] })
    },
    dropNewPhoto(photo: NewPhoto) {
      page.change({ newPhotos: words().newPhotos.filter(({ id }) => id !== photo.id) })
      void forgetKeptPhoto(photo.uri)
    },
    /** These are on the server by now. */
    uploaded(done: ReadonlySet<NewPhoto>, photos: PageState['photos']) {
      page.put({ ...words(), newPhotos: words().newPhotos.filter((photo) => !done.has(photo)) }, { photos })
    },
    /** The page was deleted. Another screen below may still show it, and loads anew when it comes back into view. */
    clear() {
      gone = true
      page.learn(null)
      page.put(NO_WORDS, { ...UNLOADED, sharing: 'known', textRun: state().textRun + 1 })
    },
    revisit() {
      if (!gone) return
      gone = false
      void page.load()
    },
    /** A save that went on after its screen was closed knows the page better than a new load would. */
    async open() {
      stopOutbox = onOutboxChange(followOutbox)
      if (!state().loaded || !isBusy()) await page.load()
    },
    /** Leaves nothing on the screen alone: what was typed a moment ago is kept first. True when something isn't saved. */
    async close(): Promise<boolean> {
      stopOutbox()
      if (!isBusy()) page.dropLoad()
      return (await page.keep()) && (await draft.isThere())
    },
  }
}
