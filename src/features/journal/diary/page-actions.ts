import { backend } from '@/core/data/backend'
import { forgetCopy } from '@/core/data/copies'
import { forgetKeptPhoto } from '@/core/files/kept-photos'
import { removeJournalFiles } from '@/core/files/signed-photos'
import {
  isModeratedPrivate,
  MODERATED_PRIVATE_SENTENCE,
  parseRestriction,
  restrictionSentence,
} from '@/features/circles/safety-words'
import { success, tap, warn } from '@/ui/haptics'
import type { PageEditor } from './page-editor'
import { readPhotos, type StoredPhoto } from './page-load'
import { deleteKnown } from './page-write'

/** Shares a page or makes it private: a stored one at once, another one with its next save. */
export function toggleShared(page: PageEditor): Promise<void> {
  const wanted = !page.state().shared
  page.show({ shareMessage: null })
  return page.inTurn(() => share(page, wanted))
}

async function share(page: PageEditor, wanted: boolean) {
  const { entryId } = page.state()
  const answer = entryId
    ? await backend
        .from('journal_entries')
        .update({ is_published: wanted })
        .eq('id', entryId)
        .select('is_published')
        .maybeSingle()
    : null
  if (answer?.error) {
    const restriction = parseRestriction(answer.error)
    const reason = isModeratedPrivate(answer.error)
      ? MODERATED_PRIVATE_SENTENCE
      : "That didn't change. Check your connection and try again."
    page.show({ shareMessage: restriction ? restrictionSentence(restriction) : reason })
    return warn()
  }
  // No row: the page was deleted elsewhere, and a save makes it anew.
  if (!answer?.data) {
    page.edit({ shared: wanted })
    return tap()
  }
  const now = answer.data.is_published
  page.show({ shared: now, shareMessage: wanted && !now ? 'Saved privately: sharing is paused.' : null })
  if (!wanted) return tap()
  return now ? success() : warn()
}

export async function removePhoto(page: PageEditor, photo: StoredPhoto) {
  page.show({ photoMessage: null })
  const { error } = await backend.from('journal_media').delete().eq('id', photo.id)
  if (error) {
    page.show({ photoMessage: "Couldn't remove that photo. Try again." })
    return warn()
  }
  page.show({ photos: page.state().photos.filter(({ id }) => id !== photo.id) })
  await removeJournalFiles([photo.path])
}

/** Only the photos: the text on the screen may be ahead of the server's. */
export async function reloadPhotos(page: PageEditor) {
  const photos = await readPhotos(page.userId, page.date)
  page.show(photos ? { photos, photosFailed: false } : { photosFailed: true })
}

/** True once the page is gone. One that holds words nobody saw here stays, and shows them. */
export function deletePage(page: PageEditor): Promise<boolean> {
  tap()
  page.show({ deleteFailed: false })
  return page.inTurn(() => remove(page))
}

async function remove(page: PageEditor): Promise<boolean> {
  const { userId, date } = page
  const { photos, newPhotos, entryId, versions } = page.state()
  const outcome = entryId
    ? await deleteKnown([userId, date], page.stored()?.updatedAt ?? null, page.seen.has)
    : 'deleted'
  if (outcome !== 'deleted') {
    if (outcome === 'changed') await page.load()
    page.show({ deleteFailed: true })
    warn()
    return false
  }
  void removeJournalFiles(photos.map(({ path }) => path))
  for (const { uri } of newPhotos) void forgetKeptPhoto(uri)
  void forgetCopy(userId, `diary:${date}`)
  // This phone's own version was promised to stay until it is chosen or not.
  if (versions !== 'open') await page.forgetDraft()
  page.clear()
  return true
}
