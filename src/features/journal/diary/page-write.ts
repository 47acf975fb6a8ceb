import { backend } from '@/core/data/backend'
import { isOffline } from '@/core/data/copies'
import { inTime } from '@/core/data/in-time'
import { type PageNumbers, type PageWords, type PageWriteResult, writePage } from '../page-store'
import { readPage } from './page-load'

const TRIES = 3

type Day = [userId: string, date: string]

const LOOK_MS = 4000

/** After an answer that got lost: nobody waits for long to hear what has become of the page. */
export const lookAgain = ([userId, date]: Day) =>
  inTime(readPage(userId, date), { ms: LOOK_MS }).catch(() => ({ page: null, failed: true, offline: true }))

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
