/*
 * Reads a user's journal entries from the backend and keeps a copy of the newest ones on the
 * phone. Every entry query starts from one shared builder and ends in one reader, which maps the
 * rows to days or throws a JournalProblem. Loading the newest entries also stores the moment of
 * reading, and that moment later decides which pages kept on the phone count as newer than the
 * copy.
 */
import { backend } from '@/core/data/backend'
import { isOffline, keepCopy, readCopy } from '@/core/data/copies'
import { noteListed, readGonePages } from '../gone-pages'
import { type KeptPage, pagesKeptSince } from '../kept-pages'
import { type JournalDay, type JournalPages, PAGE_SIZE, type StoredPage, toDay } from './journal-rules'

const COPY = 'journal:list'

/** Why the pages weren't read. */
export class JournalProblem extends Error {
  readonly offline: boolean
  constructor(offline: boolean) {
    super('The journal was not read')
    this.offline = offline
  }
}

/**
 * The opening column is handed over under the name content, so content holds a page's opening
 * here. Nothing is sent until the query is awaited, which lets callers still add filters, order
 * and limit.
 */
const pages = (userId: string, counted?: { count: 'exact' }) =>
  backend
    .from('journal_entries')
    .select('id, date, content:opening, mood, journal_media(url, sort_order)', counted)
    .eq('user_id', userId)

type Answer = { data: StoredPage[] | null; error: { message: string } | null; status: number; count?: number | null }

async function readCounted(asked: PromiseLike<Answer>): Promise<{ days: JournalDay[]; count: number | null }> {
  const answer = await asked
  if (answer.error) throw new JournalProblem(isOffline(answer))
  // The count stays null unless the query asked for one.
  return { days: (answer.data ?? []).map(toDay), count: answer.count ?? null }
}

const read = async (asked: PromiseLike<Answer>) => (await readCounted(asked)).days

const newestFirst = { ascending: false }

/** The newest pages. The phone keeps them, to open the journal with them the next time. */
export async function loadNewest(userId: string): Promise<JournalPages> {
  // Taken before the request goes out, so that a page saved while it runs has a later time than
  // this.
  const read = Date.now()
  const [{ days, count }, person] = await Promise.all([
    readCounted(pages(userId, { count: 'exact' }).order('date', newestFirst).limit(PAGE_SIZE)),
    backend.from('users').select('streak_days').eq('id', userId).maybeSingle(),
  ])
  // A full page is taken to mean that more follow: with exactly PAGE_SIZE entries in all, hasMore
  // is true and the next loadOlder brings an empty list. Without a users row the run is 0.
  const loaded = {
    days,
    total: count ?? days.length,
    hasMore: days.length === PAGE_SIZE,
    run: person.data?.streak_days ?? 0,
    read,
  }
  // Not awaited, so the caller gets the pages without waiting for the phone's storage.
  void keepCopy(userId, COPY, loaded)
  void noteListed(userId, 'journal', { ...loaded, pages: days })
  return loaded
}

/** The pages before a day. */
export const loadOlder = (userId: string, before: string): Promise<JournalDay[]> =>
  read(pages(userId).lt('date', before).order('date', newestFirst).limit(PAGE_SIZE))

export const loadPageOf = async (userId: string, date: string): Promise<JournalDay | null> =>
  (await read(pages(userId).eq('date', date)))[0] ?? null

/** The pages that were saved or opened here since the phone last read the journal. */
export const newerPages = async (userId: string): Promise<KeptPage[]> =>
  pagesKeptSince(userId, (await readCopy<JournalPages>(userId, COPY))?.value.read)

export type SavedJournal = { pages: JournalPages; savedAt: string; newer: KeptPage[] }

/** What the phone kept of the newest pages. */
export async function savedJournal(userId: string): Promise<SavedJournal | null> {
  const [copy, newer] = await Promise.all([
    readCopy<JournalPages>(userId, COPY),
    newerPages(userId),
    readGonePages(userId),
  ])
  // Without a copy the result is null, even when newer holds pages.
  return copy && { pages: copy.value, savedAt: copy.savedAt, newer }
}
