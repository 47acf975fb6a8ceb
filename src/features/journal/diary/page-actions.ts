import { type Answer, failed } from '@/core/data/answer'
import { lookAgain, overKnown } from '@/core/data/long-words/over-known'
import { keptUntilAnswered, sendOnlyYou } from '@/core/data/only-you'
import { pauseWords } from '@/core/data/pause-words'
import { deleteOne, updateOne } from '@/core/data/writes'
import { forgetKeptPhoto } from '@/core/files/kept-photos'
import { removeJournalFiles } from '@/core/files/signed-photos'
import { isModeratedPrivate, MODERATED_PRIVATE_SENTENCE } from '@/features/safety/safety-words'
import { success, tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { notePageGone } from '../gone-pages'
import { savedPageId } from '../kept-pages'
import { queuePage } from '../page-store'
import { tellSaved } from './after-save'
import { pageOf, showPage } from './open-pages'
import { deleteLater, forgetPageCopies } from './page-deletion'
import type { PageEditor } from './page-editor'
import { type QueuedPage, queuedPage, readPage, readPhotos, type StoredPhoto } from './page-load'
import { CHANGED, saveEnds, savePage } from './page-saving'
import { deletePageKnown } from './page-write'
import { sameVersion } from './version-rules'

const UNCHANGED = "That didn't change. Check your connection and try again."
const WRITTEN_ON = 'You wrote on meanwhile. Tap again to share the page as it is now.'
const BACK = { back: ['is_published'] } as const

/**
 * Shares a page or makes it private: a stored one at once, another one with its next save. Others read what stands on the
 * screen, so that is saved before it is shared.
 */
export async function toggleShared(page: PageEditor): Promise<void> {
  const { shared, isPublic, sharing, entryId } = page.state()
  page.show({ shareMessage: null })
  if (sharing === 'unknown') return page.inTurn(() => (entryId ? tellSharing(page) : readAgain(page)))
  // One that is to be private with its next save, and is read until then, becomes so at once.
  const wanted = !shared && !isPublic
  if (wanted) {
    const edits = page.edits()
    // A save that is under way ends first. It may be the page's first one, and store it only now.
    await saveEnds(page)
    await page.inTurn(async () => {})
    if (edits !== page.edits()) return page.show({ shareMessage: WRITTEN_ON })
    if (page.state().entryId && !(await saveShown(page))) return
  }
  return wanted ? page.inTurn(() => share(page, true)) : makePrivate(page, () => share(page, false))
}

const makePrivate = (page: PageEditor, step: () => Promise<void>) =>
  keptUntilAnswered(page.userId, 'diary_private', page.date, () => page.inTurn(step))

/** Makes a page private for which that was pressed before the app was closed. */
export const sendPrivate = sendOnlyYou((user_id, date) =>
  updateOne('journal_entries', { user_id, date, is_published: true }, { is_published: false }),
)

/** Whether the server has the page as it stands on the screen. */
async function saveShown(page: PageEditor): Promise<boolean> {
  const stored = page.stored()
  const words = page.words()
  const isSaved = stored && sameVersion(words, stored) && words.replies === stored.replies
  if (isSaved && words.newPhotos.length === 0 && !page.state().queued) return true
  const saved = await savePage(page, { toShare: true })
  if (saved?.written) tellSaved(page.userId, page.date, saved)
  else if (saved) page.show({ shareMessage: UNCHANGED })
  return !!saved?.written
}

/** "newer": another phone has written since, or added a photo, which nobody has seen here. */
async function publish({ userId, date, stored, state }: PageEditor): Promise<Answer<{ is_published: boolean }>> {
  const seen = stored()
  const photos = await readPhotos(userId, date)
  if (!photos) return failed('refused')
  if (photos.some(({ id }) => !state().photos.some((shown) => shown.id === id))) return failed('newer')
  return overKnown({
    over: seen,
    mark: seen?.mark ?? '',
    isKnown: (mark) => mark === seen?.mark,
    read: () => readPage(userId, date),
    isWritten: ({ shared }) => shared,
    toWritten: ({ shared }) => ({ is_published: shared }),
    write: async (now) =>
      now?.updatedAt
        ? updateOne('journal_entries', { id: now.id, updated_at: now.updatedAt }, { is_published: true }, BACK)
        : failed('gone'),
    anew: false,
  })
}

/** What waits in the outbox was perhaps to be shared, and may be on its way: it goes once more, for nobody else to read. */
async function closeWaiting({ userId, date }: PageEditor) {
  const waiting = await queuedPage(userId, date)
  if (!waiting || waiting.held) return
  const { entryId: _written, page, choices = page, ...data } = waiting.data
  const closed = { is_published: false }
  await queuePage(userId, date, {
    ...data,
    page: { ...page, ...closed },
    choices: { ...choices, ...closed },
    isPrivate: true,
  })
}

async function share(page: PageEditor, wanted: boolean) {
  let { entryId } = page.state()
  if (entryId) page.show({ sharing: 'asking' })
  // What is written from now on isn't for others, whatever becomes of this: the next save says so, too.
  if (!wanted) {
    page.edit({ shared: false })
    await closeWaiting(page)
    // It may have been sent a moment ago, and the screen doesn't know yet.
    entryId ??= savedPageId(page.userId, page.date)
  }
  const answer = !entryId
    ? failed('gone')
    : wanted
      ? await publish(page)
      : await updateOne('journal_entries', entryId, { is_published: false }, BACK)
  const failure = answer.state === 'failed' ? answer : null
  if (failure?.why === 'offline') return tellSharing(page, wanted)
  if (failure?.why === 'gone') {
    // There is no page, or it was deleted elsewhere: a save makes it.
    page.edit({ shared: wanted }, { sharing: 'known', isPublic: false })
    return tap()
  }
  if (failure?.why === 'newer') {
    await page.load()
    page.show({ shareMessage: CHANGED })
    return warn()
  }
  if (answer.state !== 'ready') {
    const reason = isModeratedPrivate(failure) ? MODERATED_PRIVATE_SENTENCE : UNCHANGED
    page.show({ sharing: 'known', shareMessage: pauseWords(failure) ?? reason })
    return warn()
  }
  settleSharing(page, answer.value.is_published)
  if (wanted && !answer.value.is_published) {
    page.show({ shareMessage: 'Saved privately: sharing is paused.' })
    return warn()
  }
  if (!wanted) return tap()
  success()
  toast.show({ text: 'Shared.', undo: () => undoSharing(page) })
}

/** Whoever has closed the page meanwhile may have it open again, in another editor, which has to know of this. */
async function undoSharing({ userId, date }: PageEditor) {
  const page = pageOf(userId, date)
  const close = showPage(page)
  try {
    await makePrivate(page, () => takeBack(page))
  } finally {
    await close()
  }
}

/** Throws when others can still read the page. */
async function takeBack(page: PageEditor) {
  if (!page.state().isPublic) await page.load()
  // Nobody can tell which page that is.
  if (!page.state().entryId && page.state().sharing === 'unknown') throw new Error(UNCHANGED)
  await share(page, false)
  const { isPublic, sharing } = page.state()
  if (isPublic || sharing === 'unknown') throw new Error(UNCHANGED)
}

function settleSharing(page: PageEditor, shared: boolean) {
  page.setShared(shared)
  // A draft tells whether its words were written for others.
  page.edit()
}

/** An answer that got lost says nothing: only the row itself tells who can read the page now. */
async function tellSharing(page: PageEditor, wanted?: boolean) {
  page.show({ sharing: 'asking' })
  // It stays so for the next save, though others still read what is stored.
  const isMadePrivate = !page.words().shared && page.stored()?.shared
  const now = await lookAgain(() => readPage(page.userId, page.date))
  if (now.state !== 'ready') {
    page.show({ sharing: 'unknown' })
    return warn()
  }
  const shared = now.value?.shared ?? false
  settleSharing(page, shared)
  if (isMadePrivate) page.edit({ shared: false })
  if (wanted === undefined || wanted === shared) return tap()
  page.show({ shareMessage: UNCHANGED })
  warn()
}

async function readAgain(page: PageEditor) {
  page.show({ sharing: 'asking' })
  await page.load()
  if (page.state().sharing === 'unknown') warn()
  else tap()
}

const PHOTO_LEFT = "Couldn't remove that photo. Try again."

/** Answers why it is still there. */
export async function removePhoto(page: PageEditor, photo: StoredPhoto): Promise<string | null> {
  page.show({ photoMessage: null })
  const removed = await deleteOne('journal_media', photo.id)
  // Perhaps only the answer got lost: the page's photos tell.
  const left = removed.state === 'ready' ? null : await readPhotos(page.userId, page.date)
  if (removed.state !== 'ready' && (!left || left.some(({ id }) => id === photo.id))) {
    page.show({ photoMessage: PHOTO_LEFT })
    warn()
    return PHOTO_LEFT
  }
  page.show({ photos: page.state().photos.filter(({ id }) => id !== photo.id) })
  await removeJournalFiles([photo.path])
  return null
}

/** Only the photos: the text on the screen may be ahead of the server's. */
export async function reloadPhotos(page: PageEditor) {
  const photos = await readPhotos(page.userId, page.date)
  page.show(photos ? { photos, photosFailed: false } : { photosFailed: true })
}

const NOT_DELETED = "That didn't delete. Your page is still here. Try again."
const PERHAPS_DELETED = "Your connection was lost, so we can't tell whether that deleted your page. Try again."

/** True once the page is gone. One that holds words nobody saw here stays, and shows them. */
export function deletePage(page: PageEditor): Promise<boolean> {
  tap()
  page.show({ deleteMessage: null, deleting: true })
  return page.inTurn(() => remove(page)).finally(() => page.show({ deleting: false }))
}

/** What waits may be on its way, or there already: only the outbox can tell, which deletes it after that. */
async function deleteQueued({ userId, date, marks }: PageEditor, waiting: QueuedPage | null): Promise<Answer<true>> {
  const { from = [], deleted = [] } = waiting?.data ?? {}
  const isKept = await deleteLater(userId, date, [...new Set([...marks(), ...from, ...deleted])])
  return isKept ? { state: 'ready', value: true } : failed('refused')
}

async function remove(page: PageEditor): Promise<boolean> {
  const { userId, date } = page
  const { photos, newPhotos, entryId, versions, queued } = page.state()
  const waiting = queued ? await queuedPage(userId, date) : null
  const deleted = queued
    ? await deleteQueued(page, waiting)
    : entryId && (await deletePageKnown([userId, date], page.stored(), page.isKnown))
  if (deleted && deleted.state !== 'ready') {
    const why = deleted.state === 'failed' && deleted.why
    if (why === 'newer') await page.load()
    page.show({ deleteMessage: why === 'offline' ? PERHAPS_DELETED : NOT_DELETED })
    warn()
    return false
  }
  for (const uri of waiting?.data.photos ?? []) void forgetKeptPhoto(uri)
  if (!queued) void removeJournalFiles(photos.map(({ path }) => path))
  for (const { uri } of newPhotos) void forgetKeptPhoto(uri)
  void forgetPageCopies(userId, date)
  void notePageGone(userId, date)
  // This phone's own version was promised to stay until it is chosen or not.
  if (versions !== 'open') await page.forgetDraft()
  page.clear()
  return true
}
