import { clearDraft } from '@/core/data/drafts'
import { noteSent } from '@/core/data/just-sent'
import type { OutboxItem, SenderAnswer } from '@/core/data/outbox'
import { textToHtml } from '@/core/day/diary-text'
import { store } from '@/platform/store'
import { noteSaved } from '../kept-pages'
import { type BesideWords, type DiaryDraft, diaryDraftKey, numbersAsText, type QueuedDiaryPage } from '../page-store'
import { addPagePhotos } from '../photos/page-photos-store'
import { storedNumbers } from './number-rules'
import { deleteSent } from './page-deletion'
import { readPage, readPhotos, type StoredPage } from './page-load'
import { writeOverKnown } from './page-write'
import { markOf, withBeside } from './version-rules'

/**
 * Sends a page that waited, as a save would have. Held: the page holds words that this phone hasn't seen, and the person
 * chooses which version stays.
 */
export async function sendPage(userId: string, item: OutboxItem<QueuedDiaryPage>): Promise<SenderAnswer> {
  const { key: date } = item
  const { deleted, ...data } = item.data
  let { entryId } = data

  if (!entryId) {
    const before = deleted ? await deleteSent(userId, date, deleted) : 'sent'
    if (before !== 'sent') return { status: before }
    const { page, numbers, base, from = [], isPrivate = false, choices = page } = data
    const { content, mood } = page
    const { is_published, comment_mode } = choices
    const metrics = numbersAsText(numbers)
    const mark = markOf(content, mood, metrics)
    const words = {
      content,
      mood,
      ...(is_published !== undefined && { is_published }),
      ...(comment_mode !== undefined && { comment_mode }),
    }
    const written = await writeOverKnown(
      [userId, date],
      { ...words, mark, isPrivate },
      numbers,
      base === 'unknown' ? null : base,
      (other) => other === mark || from.includes(other),
    )
    if (written.state !== 'ready') {
      const why = written.state === 'failed' && written.why
      if (why === 'offline') return { status: 'offline' }
      if (why === 'refused') return { status: 'retry' }
      if (!data.beside) return { status: 'held' }
      // Without words of its own there is nothing to choose: the rest goes onto the newer page.
      const now = await readPage(userId, date)
      if (now.state === 'ready' && now.value) {
        return sendPage(userId, { ...item, data: onPage(now.value, data.beside, data) })
      }
      return { status: now.state === 'failed' && now.why === 'offline' ? 'offline' : 'retry' }
    }
    const { id, updatedAt, isPublished, lacksNumbers } = written.value
    // Its words are stored, and the next try goes over them.
    if (lacksNumbers) return { status: 'partly', data: { ...data, base: updatedAt } }
    entryId = id
    const row = { ...page, id: entryId, is_published: isPublished, updated_at: updatedAt, metrics }
    noteSaved(userId, date, row)
  }

  const unsent = await sendPhotos(userId, date, entryId, data.photos)
  if (unsent.length > 0) {
    const now = await readPage(userId, date)
    // Deleted elsewhere since its words arrived: no photo can follow them, and the person chooses what stays.
    if (now.state === 'ready' && now.value?.id !== entryId) return { status: 'held' }
    return { status: 'partly', data: { ...data, entryId, photos: unsent } }
  }
  await forgetDraft(userId, date, data.draftAt)
  noteSent(userId, item)
  return { status: 'sent' }
}

function onPage(page: StoredPage, beside: BesideWords, data: QueuedDiaryPage): QueuedDiaryPage {
  const { text, mood, numbers, mark, updatedAt } = withBeside(page, beside)
  const { is_published: shares, ...others } = data.choices ?? {}
  return {
    ...data,
    page: { ...data.page, content: textToHtml(text), mood },
    numbers: storedNumbers(numbers),
    base: updatedAt,
    from: [...(data.from ?? []), mark],
    // These words didn't stand on the screen on which it was to be shared.
    ...(shares && { choices: others }),
  }
}

/** Gives back the photos that are still to be sent. */
async function sendPhotos(userId: string, date: string, entryId: string, photos: string[]): Promise<string[]> {
  if (photos.length === 0) return []
  const before = await readPhotos(userId, date)
  const waiting = photos.map((uri) => ({ uri }))
  const { unsent } = await addPagePhotos(userId, entryId, waiting, before ?? [])
  return unsent.map(({ uri }) => uri)
}

/** Only the one that says the same: whatever was typed since stays, whichever time the phone took it for. */
async function forgetDraft(userId: string, date: string, at: string | undefined) {
  const keys = await store.keys(diaryDraftKey(userId, date)).catch(() => [])
  for (const key of keys) await clearDraft<DiaryDraft>(key, (draft) => draft.at === at)
}
