import { backend } from '@/core/data/backend'
import { isOffline } from '@/core/data/copies'
import { forgetKeptPhoto } from '@/core/files/kept-photos'
import { uploadEntryImageFor } from '@/core/files/photos'
import { removeJournalFiles } from '@/core/files/signed-photos'
import { inTime } from '../day/in-time'
import { type NewPhoto, type PageNumbers, type PageWords, type PageWriteResult, writePage } from '../page-store'
import { readPage } from './page-load'

const TRIES = 3
const ALREADY_THERE = '23505'

type Day = [userId: string, date: string]

/** After an answer that got lost: nobody waits for long to hear what has become of the page. */
export const lookAgain = ([userId, date]: Day) =>
  inTime(readPage(userId, date)).catch(() => ({ page: null, failed: true, offline: true }))

type Words = PageWords & {
  mark: string
  /** The screen says that nobody else can read this: it holds, though the page was shared elsewhere meanwhile. */
  isPrivate: boolean
}

/**
 * Writes a page over what the person has seen of it, and over nothing else. Changed: it now holds words that `isKnown`
 * doesn't recognise, and stays as it is.
 */
export async function writeOverKnown(
  day: Day,
  page: Words,
  numbers: PageNumbers,
  seen: string | null,
  isKnown: (mark: string) => boolean,
): Promise<PageWriteResult> {
  const { mark, isPrivate, ...given } = page
  let words: PageWords = given
  let over = seen
  for (let tries = 1; ; tries += 1) {
    const result = await writePage(...day, words, numbers, over)
    if (result.ok || result.id !== null || (!result.changed && !result.offline)) return result
    const { page: now, failed, offline } = await (result.offline ? lookAgain(day) : readPage(...day))
    if (failed) return { ok: false, id: null, offline, changed: false }
    // Only the answer got lost.
    if (result.offline && now?.mark === mark) {
      return { ok: true, id: now.id, updatedAt: now.updatedAt, isPublished: now.shared }
    }
    if (now && !isKnown(now.mark)) return { ok: false, id: null, offline: false, changed: true }
    if (tries === TRIES) return result
    if (isPrivate && now?.shared) words = { ...words, is_published: false }
    over = now?.updatedAt ?? null
  }
}

/** Uploads new photos in their order; gives back those that are stored and those that are not. */
export async function addPhotos(userId: string, entryId: string, photos: NewPhoto[], firstPlace: number) {
  const stored: { id: string; path: string }[] = []
  const failed: NewPhoto[] = []
  for (const [at, photo] of photos.entries()) {
    const file = await uploadEntryImageFor(photo.uri, userId)
    if ('gone' in file) {
      // An earlier try has stored it and cleared up here, or the phone has lost it: either way it is done.
      const path = await storedPath(photo.id)
      if (path) stored.push({ id: photo.id, path })
      continue
    }
    const path = 'path' in file ? file.path : null
    const row = { id: photo.id, entry_id: entryId, user_id: userId, url: path ?? '', sort_order: firstPlace + at }
    const added = path ? await backend.from('journal_media').insert(row) : null
    if (path && added && (!added.error || added.error.code === ALREADY_THERE)) {
      stored.push({ id: photo.id, path: added.error ? await pathOfEarlierTry(photo.id, path) : path })
      void forgetKeptPhoto(photo.uri)
    } else {
      if (path && added && !isOffline(added)) void removeJournalFiles([path])
      failed.push(photo)
    }
  }
  return { stored, failed }
}

async function storedPath(id: string): Promise<string | null> {
  const { data } = await backend.from('journal_media').select('url').eq('id', id).maybeSingle()
  return data?.url ?? null
}

/** An earlier try reached the server, though its answer got lost: its file counts, and the new one goes. */
async function pathOfEarlierTry(id: string, path: string): Promise<string> {
  const earlier = await storedPath(id)
  if (!earlier) return path
  void removeJournalFiles([path])
  return earlier
}

/**
 * Deletes the page that the person has seen. Changed: it holds other words by now. A page that is gone already counts as
 * deleted. Unknown: no answer came, and the page can't be looked at either.
 */
export async function deleteKnown(
  day: Day,
  seen: string | null,
  isKnown: (mark: string) => boolean,
): Promise<'deleted' | 'changed' | 'failed' | 'unknown'> {
  const [user_id, date] = day
  let over = seen
  for (let tries = 0; tries < TRIES; tries += 1) {
    const page = backend.from('journal_entries').delete().match({ user_id, date })
    const answer = await (over ? page.eq('updated_at', over) : page).select('id')
    if (answer.error) {
      if (!isOffline(answer)) return 'failed'
      const now = await lookAgain(day)
      if (now.failed) return 'unknown'
      return now.page ? 'failed' : 'deleted'
    }
    if (answer.data.length > 0) return 'deleted'
    const now = await readPage(...day)
    if (now.failed) return 'failed'
    if (!now.page) return 'deleted'
    if (!isKnown(now.page.mark)) return 'changed'
    over = now.page.updatedAt
  }
  return 'changed'
}
