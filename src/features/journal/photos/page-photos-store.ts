import { ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce } from '@/core/data/writes'
import { forgetKeptPhoto } from '@/core/files/kept-photos'
import { addPhotoRow, type PhotoOutcome } from '@/core/files/photo-rows'
import { uploadEntryImageFor } from '@/core/files/photos'
import { removeJournalFiles } from '@/core/files/signed-photos'
import { uuidOf } from '@/core/ids'

/** The id of a photo's row comes from its page and its file. */
export const pagePhotoId = (entryId: string, { uri }: { uri: string }): string => uuidOf(`${entryId} ${uri}`)

/**
 * Adds photos to a stored page in their order, after those that are there `before`. The id of each is always the same, so that it is stored once, whether the open page or the outbox sends it, and however often. What the phone has lost is dropped.
 * Answers those that are stored, and those still to send: all that follow the first one that found no network.
 */
export async function addPagePhotos<Photo extends { uri: string }>(
  userId: string,
  entryId: string,
  photos: Photo[],
  before: readonly { place: number }[],
): Promise<{ stored: { id: string; path: string; place: number }[]; unsent: Photo[] }> {
  const stored: { id: string; path: string; place: number }[] = []
  const unsent: Photo[] = []
  let offline = false
  // Where one was removed, their number is the place of another.
  const firstPlace = Math.max(-1, ...before.map(({ place }) => place)) + 1
  for (const photo of photos) {
    const id = pagePhotoId(entryId, photo)
    const place = firstPlace + stored.length
    const added: PhotoOutcome = offline ? { offline } : await addOne(userId, entryId, photo.uri, id, place)
    if ('path' in added) {
      stored.push({ id, path: added.path, place })
      await forgetKeptPhoto(photo.uri)
    } else if (!('gone' in added)) {
      unsent.push(photo)
      offline ||= 'offline' in added
    }
  }
  return { stored, unsent }
}

async function addOne(userId: string, entryId: string, uri: string, id: string, place: number): Promise<PhotoOutcome> {
  const file = await uploadEntryImageFor(uri, userId)
  // Perhaps an earlier try stored it and cleared up here.
  if ('gone' in file) {
    const row = await ask(backend.from('journal_media').select('url').eq('id', id).maybeSingle())
    return row.state === 'ready' && row.value ? { path: row.value.url } : file
  }
  return addPhotoRow(
    file,
    async (url) => {
      const row = { id, entry_id: entryId, user_id: userId, url, sort_order: place }
      const added = await addOnce('journal_media', row, { tells: [], back: ['url'] })
      return mapAnswer(added, (value) => value.url)
    },
    (path) => removeJournalFiles([path]),
  )
}
