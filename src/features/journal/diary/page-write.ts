import { backend } from '@/core/data/backend'
import { isOffline } from '@/core/data/copies'
import { forgetKeptPhoto } from '@/core/files/kept-photos'
import { uploadEntryImage } from '@/core/files/photos'
import { removeJournalFiles } from '@/core/files/signed-photos'
import { type DiaryPage, type NewPhoto, type PageNumbers, type PageWriteResult, writePage } from '../page-store'
import { readPage } from './page-load'

const TRIES = 3
const ALREADY_THERE = '23505'

/**
 * Writes a page over what the person has seen of it, and over nothing else. Changed: it now holds words that `isKnown`
 * doesn't recognise, and stays as it is.
 */
export async function writeOverKnown(
  [userId, date]: [userId: string, date: string],
  page: DiaryPage,
  numbers: PageNumbers,
  seen: string | null,
  isKnown: (mark: string) => boolean,
): Promise<PageWriteResult> {
  let over = seen
  let result = await writePage(userId, date, page, numbers, over)
  for (let tries = 1; tries < TRIES && !result.ok && result.changed; tries += 1) {
    const now = await readPage(userId, date)
    if (now.failed) return { ok: false, id: null, offline: now.offline, changed: false }
    if (now.page && !isKnown(now.page.mark)) return result
    over = now.page?.updatedAt ?? null
    result = await writePage(userId, date, page, numbers, over)
  }
  return result
}

/** Uploads new photos in their order; gives back those that are stored and those that are not. */
export async function addPhotos(userId: string, entryId: string, photos: NewPhoto[], firstPlace: number) {
  const stored: { id: string; path: string }[] = []
  const failed: NewPhoto[] = []
  for (const [at, photo] of photos.entries()) {
    const path = await uploadEntryImage(photo.uri, userId)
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

/** An earlier try reached the server, though its answer got lost: its file counts, and the new one goes. */
async function pathOfEarlierTry(id: string, path: string): Promise<string> {
  const { data } = await backend.from('journal_media').select('url').eq('id', id).maybeSingle()
  if (!data) return path
  void removeJournalFiles([path])
  return data.url
}

/**
 * Deletes the page that the person has seen. Changed: it holds other words by now. A page that is gone already counts as
 * deleted.
 */
export async function deleteKnown(
  [userId, date]: [userId: string, date: string],
  seen: string | null,
  isKnown: (mark: string) => boolean,
): Promise<'deleted' | 'changed' | 'failed'> {
  let over = seen
  for (let tries = 0; tries < TRIES; tries += 1) {
    const page = backend.from('journal_entries').delete().match({ user_id: userId, date })
    const { data, error } = await (over ? page.eq('updated_at', over) : page).select('id')
    if (error) return 'failed'
    if (data.length > 0) return 'deleted'
    const now = await readPage(userId, date)
    if (now.failed) return 'failed'
    if (!now.page) return 'deleted'
    if (!isKnown(now.page.mark)) return 'changed'
    over = now.page.updatedAt
  }
  return 'changed'
}
