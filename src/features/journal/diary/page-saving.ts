import { OFFLINE_WRITES } from '@/core/data/copies'
import { textToHtml } from '@/core/day/diary-text'
import { isoDay } from '@/core/days'
import { storable } from '@/core/text-mark'
import { success, warn } from '@/ui/haptics'
import { keepDiaryCopy, numbersAsText, type QueuedDiaryPage, queuePage } from '../page-store'
import { addPagePhotos } from '../photos/page-photos-store'
import { numbersProblem, storedNumbers } from './number-rules'
import type { PageEditor } from './page-editor'
import { queuedPage } from './page-load'
import { isLocked } from './page-state'
import { writeOverKnown } from './page-write'
import { isBlank, isEmpty, markOf } from './version-rules'

/** How a save ended after which the page can be left. */
export type Saved = {
  /** Empty pages aren't written, and some wait in the outbox. */
  written: boolean
  isFirstOfToday: boolean
  hasWords: boolean
  /** It was to be shared, but the server keeps it private. */
  keptPrivate: boolean
}

export const NOT_SAVED = 'Not saved. Your writing is safe on this phone. Try again.'
const NOWHERE_SAFE = "Not saved, and this phone can't keep your writing right now. Stay on this page and try again."
const NO_NUMBERS = 'Your page is saved, but the day in numbers is not. Try again.'
const missingPhotos = (count: number) =>
  `Your page is saved, but ${count === 1 ? '1 photo' : `${count} photos`} did not upload. Tap Save to try again.`

/** So often may another phone be faster than one save. */
const TRIES = 3

const UNWRITTEN: Saved = { written: false, isFirstOfToday: false, hasWords: false, keptPrivate: false }

/** Why a page stays open. Null: the screen shows it by itself. */
class Stop {
  readonly notice: string | null
  constructor(notice: string | null) {
    this.notice = notice
  }
}

/** Saves the page. Null: it stays open, and the screen says why. */
export async function savePage(page: PageEditor): Promise<Saved | null> {
  const { saving, newPhotos, photos, numbers, hadPage, queued } = page.state()
  if (!page.userId || saving || isLocked(page.state())) return null
  if (isEmpty(page.version()) && newPhotos.length + photos.length === 0) {
    const old = page.stored()
    if (queued || (old && !isEmpty(old))) {
      // An empty page isn't written, and the words that were taken off it would still be there, perhaps for others.
      page.show({ emptied: true, notice: null })
      warn()
      return null
    }
    await page.forgetDraft()
    return UNWRITTEN
  }
  const stop = (notice: string | null) => {
    page.show({ saving: false, notice })
    warn()
    return null
  }
  const problem = numbersProblem(numbers)
  if (problem) {
    page.show({ numbersOpen: true })
    void page.keepDraft()
    return stop(problem)
  }

  const isFirstOfToday = !hadPage && page.date === isoDay(new Date())
  page.show({ saving: true, notice: null })
  let edits: number
  let outcome: Saved | Stop
  do {
    // What is typed while the page is on its way is saved as well, before anybody leaves.
    edits = page.edits()
    outcome = await page.inTurn(() => saveOnce(page))
    if (outcome instanceof Stop) return stop(outcome.notice)
  } while (edits !== page.edits())
  if (outcome.written) await page.forgetDraft()
  page.show({ saving: false })
  success()
  return { ...outcome, isFirstOfToday: outcome.written && isFirstOfToday }
}

async function saveOnce(page: PageEditor, tries = TRIES): Promise<Saved | Stop> {
  // Deleted a moment ago.
  if (isLocked(page.state())) return new Stop(null)
  const { userId, date } = page
  const { mood, shared, sharing, replies, source, queued } = page.state()
  const text = page.text()
  const before = page.stored()
  const words = { content: textToHtml(storable(text)), mood }
  const numbers = storedNumbers(page.state().numbers)
  const metrics = numbersAsText(numbers)
  const mark = markOf(words.content, mood, metrics)
  page.willStore(mark)
  // Taken with the words: another phone's may come onto the screen before this is over.
  const from = page.seen()
  const draftAt = new Date().toISOString()
  const base = source === 'none' ? 'unknown' : (before?.updatedAt ?? null)
  const later = { base, from, draftAt, beside: page.beside(), photos: page.state().newPhotos.map(({ uri }) => uri) }
  // On the phone first, and with the mark: should the answer get lost, the stored page is still known as this one.
  const kept = await page.keepDraft({ at: draftAt })

  const direct = !OFFLINE_WRITES || (source === 'server' && !queued)
  const choices = {
    ...(shared !== before?.shared && { is_published: shared }),
    ...(replies !== before?.replies && { comment_mode: replies }),
  }
  const isPrivate = !shared && sharing === 'known'
  const result = direct
    ? await writeOverKnown(
        [userId, date],
        { ...words, ...choices, mark, isPrivate },
        numbers,
        before?.updatedAt ?? null,
        (other) => from.includes(other),
      )
    : null
  if (!result || (OFFLINE_WRITES && !result.ok && result.offline)) {
    const whole = { ...words, is_published: shared, comment_mode: replies }
    return (await queue(page, { ...later, page: whole, choices, isPrivate, numbers }))
      ? UNWRITTEN
      : new Stop(kept ? NOT_SAVED : NOWHERE_SAFE)
  }

  if (!result.ok) {
    if (result.id) {
      const old = before?.numbers ?? numbersAsText(null)
      const { id, updatedAt } = result
      page.setStored({
        id,
        text,
        mood,
        shared,
        replies,
        updatedAt,
        numbers: old,
        mark: markOf(words.content, mood, old),
      })
      await page.keepDraft({ pending: true })
      return new Stop(NO_NUMBERS)
    }
    if (result.changed) {
      await page.load()
      const isNewer = page.stored()?.updatedAt !== before?.updatedAt
      // Without words of one's own there is nothing to choose: what was added here stands on the newer page now.
      if (isNewer && tries > 1 && !isLocked(page.state())) return saveOnce(page, tries - 1)
      if (isNewer || page.state().versions === 'open') return new Stop(null)
    }
    return new Stop(kept ? NOT_SAVED : NOWHERE_SAFE)
  }

  const { id, updatedAt, isPublished } = result
  page.setStored({ id, text, mood, shared: isPublished, replies, updatedAt, numbers: metrics, mark })
  page.setShared(isPublished)
  const row = { id, ...words, is_published: isPublished, comment_mode: replies, updated_at: updatedAt, metrics }
  keepDiaryCopy(userId, date, row)
  await page.settleVersions()
  const failed = await uploadPhotos(page, id)
  if (failed > 0) return new Stop(missingPhotos(failed))
  return { written: true, isFirstOfToday: false, hasWords: !isBlank(text), keptPrivate: shared && !isPublished }
}

/** Keeps the page to send it later, with the photos that wait already. */
async function queue({ userId, date }: PageEditor, data: QueuedDiaryPage): Promise<boolean> {
  const waiting = await queuedPage(userId, date)
  const photos = [...new Set([...(waiting?.data.photos ?? []), ...data.photos])]
  return queuePage(userId, date, { ...data, photos })
}

/** How many photos are still on the phone alone. */
async function uploadPhotos(page: PageEditor, entryId: string): Promise<number> {
  const { newPhotos, photos } = page.state()
  if (newPhotos.length === 0) return 0
  const { stored, unsent } = await addPagePhotos(page.userId, entryId, newPhotos, photos.length)
  const done = new Set(newPhotos.filter((photo) => !unsent.includes(photo)))
  page.show({
    photos: [...photos, ...stored],
    newPhotos: page.state().newPhotos.filter((photo) => !done.has(photo)),
  })
  if (unsent.length > 0) await page.keepDraft({})
  return unsent.length
}
