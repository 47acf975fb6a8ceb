import { failed } from '@/core/data/answer'
import { OFFLINE_WRITES } from '@/core/data/copies'
import type { Sent } from '@/core/data/long-words/stored-words'
import { textToHtml } from '@/core/day/diary-text'
import { isoDay } from '@/core/days'
import { tellSessionAgain } from '@/core/session/follow'
import { storable } from '@/core/text-mark'
import { success, warn } from '@/ui/haptics'
import { noteSaved } from '../kept-pages'
import { numbersAsText, type QueuedDiaryPage, queuePage } from '../page-store'
import { addPagePhotos } from '../photos/page-photos-store'
import { numbersProblem, storedNumbers } from './number-rules'
import type { PageEditor } from './page-editor'
import { deletedMarks, queuedPage, type StoredPage } from './page-load'
import { isAddedUnread, type OnPage } from './page-meeting'
import { isLocked } from './page-state'
import { writeOverKnown } from './page-write'
import { besideWords, isBlank, isEmpty, markOf } from './version-rules'

/** How a save ended after which the page can be left. */
export type Saved = {
  /** Empty pages aren't written, and some wait in the outbox. */
  written: boolean
  isFirstOfToday: boolean
  hasWords: boolean
  /** It was to be shared, but the server keeps it private. */
  keptPrivate: boolean
  /** The stored page was private already, and the save didn't ask for more. */
  wasPrivate: boolean
}

export const NOT_SAVED = 'Not saved. Your writing is safe on this phone. Try again.'
export const CHANGED = 'This page also changed on another device. Look at it once more, then try again.'
const NOWHERE_SAFE = "Not saved, and this phone can't keep your writing right now. Stay on this page and try again."
const NO_NUMBERS = 'Your page is saved, but the day in numbers is not. Try again.'
const missingPhotos = (count: number) =>
  `Your page is saved, but ${count === 1 ? '1 photo' : `${count} photos`} did not upload. Tap Save to try again.`

const UNWRITTEN: Saved = {
  written: false,
  isFirstOfToday: false,
  hasWords: false,
  keptPrivate: false,
  wasPrivate: false,
}

/** Why a page stays open. Null: the screen shows it by itself. */
class Stop {
  readonly notice: string | null
  constructor(notice: string | null) {
    this.notice = notice
  }
}
/** Everything was taken off the page while it was saved. */
const WIPED = new Stop(null)

const isBare = (page: PageEditor): boolean => {
  const { newPhotos, photos } = page.state()
  return isEmpty(page.words()) && newPhotos.length + photos.length === 0
}

const saves = new WeakMap<PageEditor, Promise<unknown>>()
/** The save that is under way has ended, with all that was typed meanwhile. */
export const saveEnds = async (page: PageEditor) => void (await saves.get(page))

/**
 * Saves the page. Null: it stays open, and the screen says why. `toShare` saves it as it stands there now, for others to read: what is
 * typed meanwhile waits for the next save, and where it has changed on another phone, the newer page only shows.
 */
export async function savePage(page: PageEditor, { toShare = false } = {}): Promise<Saved | null> {
  const { saving } = page.state()
  if (!page.userId || saving || isLocked(page.state())) return null
  const save = saveAll(page, toShare)
  saves.set(page, save)
  return save
}

async function saveAll(page: PageEditor, toShare: boolean): Promise<Saved | null> {
  if (isBare(page)) return endBare(page)
  const stop = (notice: string | null) => {
    page.show({ saving: false, notice })
    warn()
    return null
  }
  const stopAt = (problem: string) => {
    page.show({ numbersOpen: true })
    void page.keepDraft()
    return stop(problem)
  }
  const problem = numbersProblem(page.state().numbers)
  if (problem) return stopAt(problem)

  const isFirstOfToday = !page.state().hadPage && page.date === isoDay(new Date())
  page.show({ saving: true, notice: null })
  let edits: number
  let outcome: Saved | Stop
  do {
    // What is typed while the page is on its way is saved as well, before anybody leaves.
    edits = page.edits()
    outcome = await page.inTurn(() => saveOnce(page, !toShare))
    if (outcome === WIPED) return endBare(page)
    if (outcome instanceof Stop) return stop(outcome.notice)
    const typedSince = numbersProblem(page.state().numbers)
    if (typedSince) return stopAt(typedSince)
  } while (!toShare && edits !== page.edits())
  if (outcome.written && edits === page.edits()) await page.forgetDraft()
  page.show({ saving: false })
  success()
  return { ...outcome, isFirstOfToday: outcome.written && isFirstOfToday }
}

/** An empty page isn't written, and the words that were taken off it would still be there, perhaps for others. */
async function endBare(page: PageEditor): Promise<Saved | null> {
  const old = page.stored()
  const emptied = page.state().queued || (old !== null && !isEmpty(old))
  page.show({ saving: false, emptied, notice: null })
  if (emptied) warn()
  else await page.forgetDraft()
  return emptied ? null : UNWRITTEN
}

async function saveOnce(page: PageEditor, mayMerge: boolean): Promise<Saved | Stop> {
  const mayGoOn = () => !isLocked(page.state())
  // Deleted a moment ago.
  if (!mayGoOn()) return new Stop(null)
  if (isBare(page)) return WIPED
  const end = await page.save(
    (sent) => send(page, sent),
    () => mayMerge && mayGoOn(),
  )
  if (end === 'newer') return new Stop(page.state().versions === 'open' ? null : CHANGED)
  return end ?? notSaved(!page.state().unkept)
}

const notSaved = (isKept: boolean) => new Stop(isKept ? NOT_SAVED : NOWHERE_SAFE)

async function send(
  page: PageEditor,
  { words, mark, over, from, at, isKept }: Sent<OnPage, StoredPage>,
): Promise<Saved | Stop | 'newer'> {
  const { userId, date } = page
  const { sharing, source, queued } = page.state()
  const { text, mood, shared, replies, newPhotos } = words
  const content = textToHtml(storable(text))
  const numbers = storedNumbers(words.numbers)
  const choices = {
    ...(shared !== over?.shared && !isAddedUnread(words, over, sharing) && { is_published: shared }),
    ...(replies !== over?.replies && { comment_mode: replies }),
  }
  const isPrivate = !shared && sharing === 'known'
  // After a deletion that waits, the outbox writes it in the place of what is still there.
  const isFree = source === 'server' && !queued && !(await deletedMarks(userId, date))
  const direct = !OFFLINE_WRITES || isFree
  const result = direct
    ? await writeOverKnown(
        [userId, date],
        { content, mood, ...choices, mark, isPrivate },
        numbers,
        over?.updatedAt ?? null,
        (other) => from.includes(other),
      )
    : failed('offline')

  if (result.state !== 'ready') {
    const why = result.state === 'failed' && result.why
    if (why === 'newer' || why === 'gone' || why === 'taken') return 'newer'
    if (!OFFLINE_WRITES || why !== 'offline') return notSaved(isKept)
    const isQueued = await queue(page, {
      page: { content, mood, is_published: shared, comment_mode: replies },
      numbers,
      base: source === 'none' ? 'unknown' : (over?.updatedAt ?? null),
      photos: newPhotos.map(({ uri }) => uri),
      from: [...from],
      choices,
      isPrivate,
      draftAt: at,
      beside: besideWords(words, over),
    })
    return isQueued ? UNWRITTEN : notSaved(isKept)
  }

  const { id, updatedAt, isPublished, wasShared, lacksNumbers } = result.value
  const stored = { id, text, mood, shared: isPublished, replies, updatedAt }
  if (lacksNumbers) {
    const old = over?.numbers ?? numbersAsText(null)
    page.setStored({ ...stored, shared, numbers: old, mark: markOf(content, mood, old) })
    await page.keepDraft({ pending: true })
    return new Stop(NO_NUMBERS)
  }
  const metrics = numbersAsText(numbers)
  page.setStored({ ...stored, numbers: metrics, mark })
  page.setShared(isPublished)
  const row = { id, content, mood, is_published: isPublished, comment_mode: replies, updated_at: updatedAt, metrics }
  noteSaved(userId, date, row)
  await page.settleVersions()
  const unsent = await uploadPhotos(page, id)
  if (unsent > 0) return new Stop(missingPhotos(unsent))
  return {
    written: true,
    isFirstOfToday: false,
    hasWords: !isBlank(text),
    keptPrivate: shared && !isPublished,
    wasPrivate: !(choices.is_published ?? wasShared ?? over?.shared),
  }
}

/** Keeps the page to send it later, with the photos that wait already. */
async function queue({ userId, date, show }: PageEditor, data: QueuedDiaryPage): Promise<boolean> {
  const waiting = await queuedPage(userId, date)
  const photos = [...new Set([...(waiting?.data.photos ?? []), ...data.photos])]
  const deleted = waiting?.data.deleted ?? (await deletedMarks(userId, date))
  // Without a line nothing is learnt of the day's page since the first of these saves.
  const base = data.base === 'unknown' && waiting && !waiting.held ? waiting.data.base : data.base
  if (!(await queuePage(userId, date, { ...data, base, photos, ...(deleted && { deleted }) }))) return false
  // The outbox tells of it a moment later, when the screen may have said already that nothing is saved.
  show({ queued: true })
  tellSessionAgain()
  return true
}

/** How many photos are still on the phone alone. */
async function uploadPhotos(page: PageEditor, entryId: string): Promise<number> {
  const { newPhotos, photos } = page.state()
  if (newPhotos.length === 0) return 0
  const { stored, unsent } = await addPagePhotos(page.userId, entryId, newPhotos, photos)
  // One may have been taken off the page meanwhile.
  const others = page.state().photos.filter(({ id }) => !stored.some((one) => one.id === id))
  page.uploaded(new Set(newPhotos.filter((photo) => !unsent.includes(photo))), [...others, ...stored])
  if (unsent.length > 0) await page.keepDraft({})
  return unsent.length
}
