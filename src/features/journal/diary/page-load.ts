import { type Answer, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { forgetCopy, isOffline, readCopy } from '@/core/data/copies'
import { inTime } from '@/core/data/in-time'
import { type OutboxItem, outboxOf } from '@/core/data/outbox'
import { htmlToText } from '@/core/day/diary-text'
import { loadDayNumbersOn } from '@/features/health/day-numbers-store'
import { PAGE_DELETION } from '../gone-pages'
import { type CommentMode, type DiaryCopy, keepDiaryCopy, numbersAsText, type QueuedDiaryPage } from '../page-store'
import { type KnownPage, markOf } from './version-rules'

const MOST_TRIES = 5

export type StoredPhoto = { id: string; path: string; place: number }
export type StoredPage = KnownPage & { id: string; shared: boolean; replies: CommentMode }
export type QueuedPage = OutboxItem<QueuedDiaryPage>
/** Marks of the versions that it may take: what this phone has sent or shown. */
export type Deletion = { marks: readonly string[] }

export type LoadedPage = {
  /** The page couldn't be read, though there is a connection: nothing may be written over it. */
  failed: boolean
  /** Offline the phone's copy stands in, or nothing. */
  source: 'server' | 'copy' | 'none'
  savedAt: string | null
  stored: StoredPage | null
  photos: StoredPhoto[]
  photosFailed: boolean
  queued: QueuedPage | null
}

function storedPage(row: DiaryCopy): StoredPage {
  const { id, content, mood, is_published, comment_mode, updated_at, metrics } = row
  return {
    id,
    text: htmlToText(content),
    mood,
    numbers: metrics,
    shared: is_published,
    replies: comment_mode ?? 'both',
    updatedAt: updated_at,
    mark: markOf(content, mood, metrics),
  }
}

const readRow = (userId: string, date: string) =>
  inTime(
    Promise.all([
      backend
        .from('journal_entries')
        .select('id, content, mood, is_published, comment_mode, updated_at')
        .match({ user_id: userId, date })
        .maybeSingle(),
      loadDayNumbersOn(userId, date),
    ]),
  ).catch(() => null)

/** Words and numbers are asked for apart: another phone may have saved between the two. */
function isOneVersion([page, numbers]: NonNullable<Awaited<ReturnType<typeof readRow>>>): boolean {
  const written = numbers.row?.updated_at
  if (!page.data || numbers.error) return true
  return written ? Date.parse(written) === Date.parse(page.data.updated_at) : true
}

/** The page as the server has it now. */
export async function readPage(userId: string, date: string): Promise<Answer<StoredPage | null>> {
  let row = await readRow(userId, date)
  for (let tries = 1; row && !isOneVersion(row); tries += 1) {
    if (tries === MOST_TRIES) return failed('refused')
    row = await readRow(userId, date)
  }
  if (!row) return failed('offline')
  const [found, numbers] = row
  const failure = found.error ? found : found.data && numbers.error ? numbers : null
  if (failure) return failed(isOffline(failure) ? 'offline' : 'refused')
  if (!found.data) {
    // Deleted on another phone: the copy here would bring its words back the next time that there is no connection.
    void forgetCopy(userId, `diary:${date}`)
    return { state: 'ready', value: null }
  }
  const copy = {
    ...found.data,
    comment_mode: found.data.comment_mode as CommentMode | null,
    metrics: numbersAsText(numbers.row),
  }
  keepDiaryCopy(userId, date, copy)
  return { state: 'ready', value: storedPage(copy) }
}

export async function readPhotos(userId: string, date: string): Promise<StoredPhoto[] | null> {
  const { data } = await backend
    .from('journal_media')
    .select('id, url, sort_order, journal_entries!inner(date)')
    .eq('user_id', userId)
    .eq('journal_entries.date', date)
    .order('sort_order')
  return data?.map(({ id, url, sort_order }) => ({ id, path: url, place: sort_order })) ?? null
}

async function waiting<Item extends OutboxItem>(userId: string, kind: string, date: string): Promise<Item | null> {
  const items = await outboxOf(userId)
  return (items.find((item) => item.kind === kind && item.key === date) as Item | undefined) ?? null
}

export const queuedPage = (userId: string, date: string) => waiting<QueuedPage>(userId, 'diary_page', date)

/** What the day's page may still say on the server, though it was deleted here. Null: nothing waits to be deleted. */
export const deletedMarks = async (userId: string, date: string): Promise<readonly string[] | null> =>
  (await waiting<OutboxItem<Deletion>>(userId, PAGE_DELETION, date))?.data.marks ?? null

export async function loadPage(userId: string, date: string): Promise<LoadedPage> {
  const [read, photos, queued, deleted] = await Promise.all([
    readPage(userId, date),
    inTime(readPhotos(userId, date)).catch(() => null),
    queuedPage(userId, date),
    deletedMarks(userId, date),
  ])
  const unlessDeleted = (page: StoredPage | null) => (page && deleted?.includes(page.mark) ? null : page)
  if (read.state === 'failed' && read.why === 'offline') {
    const copy = await readCopy<DiaryCopy>(userId, `diary:${date}`)
    return {
      queued,
      failed: false,
      source: copy ? 'copy' : 'none',
      savedAt: copy?.savedAt ?? null,
      stored: unlessDeleted(copy?.value.id ? storedPage(copy.value) : null),
      photos: [],
      photosFailed: false,
    }
  }
  const stored = read.state === 'ready' ? unlessDeleted(read.value) : null
  return {
    queued,
    failed: read.state !== 'ready',
    source: 'server',
    savedAt: null,
    stored,
    photos: (stored && photos) ?? [],
    photosFailed: stored !== null && photos === null,
  }
}
