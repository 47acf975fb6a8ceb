import { forgetCopy } from '@/core/data/copies'
import { type OutboxItem, queueWrite, type SenderAnswer } from '@/core/data/outbox'
import { removeJournalFiles } from '@/core/files/signed-photos'
import { notePageGone, PAGE_DELETION } from '../gone-pages'
import { type Deletion, readPage, readPhotos } from './page-load'
import { deletePageKnown } from './page-write'

/**
 * For a page whose save is on its way, or was never answered: it is deleted after whatever has been sent, and as soon as there
 * is a connection. False: the phone couldn't keep that.
 */
export const deleteLater = (userId: string, date: string, marks: readonly string[]): Promise<boolean> =>
  queueWrite(userId, PAGE_DELETION, date, { marks } satisfies Deletion, { insteadOf: 'diary_page', tells: 'never' })

/** Other words than those stay: another phone has gone on with the page. */
export async function deleteSent(
  userId: string,
  date: string,
  marks: readonly string[],
): Promise<'sent' | 'offline' | 'retry'> {
  const isKnown = (mark: string) => marks.includes(mark)
  const now = await readPage(userId, date)
  if (now.state !== 'ready') return now.state === 'failed' && now.why === 'offline' ? 'offline' : 'retry'
  if (!now.value || !isKnown(now.value.mark)) return 'sent'
  const photos = await readPhotos(userId, date)
  const gone = await deletePageKnown([userId, date], now.value, isKnown)
  const why = gone.state === 'failed' && gone.why
  if (why === 'newer') return 'sent'
  if (gone.state !== 'ready') return why === 'offline' ? 'offline' : 'retry'
  void removeJournalFiles(photos?.map(({ path }) => path) ?? [])
  await Promise.all([forgetPageCopies(userId, date), notePageGone(userId, date)])
  return 'sent'
}

export const sendDeletion = async (
  userId: string,
  { key: date, data }: OutboxItem<Deletion>,
): Promise<SenderAnswer> => ({ status: await deleteSent(userId, date, data.marks) })

/** What the phone keeps of the whole day holds the page's words, too. */
export const forgetPageCopies = (userId: string, date: string) =>
  Promise.all([forgetCopy(userId, `diary:${date}`), forgetCopy(userId, `day:${date}`)])
