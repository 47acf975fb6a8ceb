import type { OutboxItem } from '@/core/data/outbox'
import { htmlToPreview } from '@/core/day/diary-text'
import { shiftDay } from '@/core/days'
import { type GonePages, withoutGone } from '../gone-pages'
import { type KeptPage, withKept } from '../kept-pages'
import type { QueuedDiaryPage } from '../page-store'

export const PAGE_SIZE = 30

const PREVIEW_LENGTH = 280
/** More HTML than a preview needs, also where it is full of tags. */
const ENOUGH_HTML = 4000

export type JournalDay = {
  id: string
  date: string
  /** The page's first words, on one line. */
  content: string
  mood: string | null
  /** The page's first photo. */
  thumb: string | null
  photoCount: number
}

/** Newest first, without gaps: the older ones are loaded in turn. */
export type JournalPages = {
  days: JournalDay[]
  /** Of all pages there are. */
  total: number
  hasMore: boolean
  /** The current run of days with a page, as the server counts it. */
  run: number
  /** When they were asked for. */
  read?: number
}

export type StoredPage = {
  id: string
  date: string
  content: string | null
  mood: string | null
  journal_media: { url: string; sort_order: number | null }[] | null
}

export const previewOf = (html: string | null): string =>
  htmlToPreview(html?.slice(0, ENOUGH_HTML)).slice(0, PREVIEW_LENGTH)

export function toDay({ id, date, content, mood, journal_media }: StoredPage): JournalDay {
  const photos = [...(journal_media ?? [])].sort((a, b) => (a.sort_order ?? 0) - (b.sort_order ?? 0))
  return { id, date, content: previewOf(content), mood, thumb: photos[0]?.url ?? null, photoCount: photos.length }
}

/**
 * The newest pages over those that are on the screen. What was scrolled to stays, so that nobody who comes back from a
 * page has to find their place again.
 */
export function withNewest(shown: JournalPages | null, newest: JournalPages): JournalPages {
  const last = newest.days.at(-1)?.date
  if (!shown || !newest.hasMore || !last) return newest
  const older = shown.days.filter(({ date }) => date < last)
  return older.length === 0 ? newest : { ...newest, days: [...newest.days, ...older], hasMore: shown.hasMore }
}

/** With the pages before its oldest one. */
export function withOlder(shown: JournalPages, older: JournalDay[]): JournalPages {
  const last = shown.days.at(-1)?.date ?? ''
  const days = [...shown.days, ...older.filter(({ date }) => date < last)]
  return { ...shown, days, hasMore: older.length === PAGE_SIZE }
}

/** With one day's page as it stands now: changed, or gone. */
export const withPage = (shown: JournalPages, date: string, page: JournalDay | null): JournalPages => ({
  ...shown,
  days: shown.days.flatMap((day) => (day.date === date ? (page ?? []) : day)),
})

/** Without those that were deleted on this phone after they had been read, and with the `newer` ones. */
export function stillThere(pages: JournalPages, gone: GonePages, newer: readonly KeptPage[]): JournalPages {
  const list = { ...pages, pages: withoutGone(gone, pages.days, pages.read) }
  const days = withKept(list, newer, gone, ({ date, page: { id, content, mood } }, known) => {
    return { thumb: null, photoCount: 0, ...known, id, date, content: previewOf(content), mood }
  })
  return days === pages.days ? pages : { ...pages, days, total: pages.total - pages.days.length + days.length }
}

type Run = Pick<JournalPages, 'hasMore' | 'run'> & { days: readonly { date: string }[] }

type Waiting = OutboxItem<QueuedDiaryPage>

/** The pages that wait on this phone to be sent. One that waits for a choice isn't what the day shows. */
export const waitingPages = (outbox: readonly OutboxItem[]): Waiting[] =>
  outbox.filter((item): item is Waiting => item.kind === 'diary_page' && !item.held)

/** The same pages, and those days whose first one waits on this phone. */
export function withWaiting<R extends Run>(pages: R, outbox: readonly OutboxItem[]): Run {
  const { days, hasMore, run } = pages
  const [newest = '', oldest = ''] = [days[0]?.date, days.at(-1)?.date]
  // Further back than what is loaded there may be a page already.
  const added = waitingPages(outbox)
    .map(({ key }) => ({ date: key }))
    .filter(({ date }) => !(hasMore && date < oldest) && !days.some((day) => day.date === date))
  if (added.length === 0) return pages
  return { days: [...added, ...days], hasMore, run: run + added.filter(({ date }) => date > newest).length }
}

/** The days in a row with a page. A run lives until its next day is over. */
export function streakOf({ days, hasMore, run }: Run, today: string): number {
  const dates = new Set(days.map(({ date }) => date))
  let day = dates.has(today) ? today : shiftDay(today, -1)
  let count = 0
  for (; dates.has(day); day = shiftDay(day, -1)) count += 1
  // It goes on past the pages that are loaded: only the server knows how long it is.
  const open = hasMore && count > 0 && day < (days.at(-1)?.date ?? '')
  return open ? Math.max(count, run) : count
}

export type JournalRow =
  { kind: 'month'; id: string; month: string } | ({ kind: 'page' | 'photo'; waiting: boolean } & JournalDay)

/** The list as it is drawn: pages that wait on this phone over the server's, and a heading above each month. */
export function rowsOf(days: JournalDay[], outbox: OutboxItem[]): JournalRow[] {
  const queued = waitingPages(outbox)
  const waiting = new Set(queued.map(({ key }) => key))
  const pages = waiting.size === 0 ? days : [...days.filter(({ date }) => !waiting.has(date)), ...queued.map(dayOf)]
  if (waiting.size > 0) pages.sort((a, b) => (a.date < b.date ? 1 : -1))

  const rows: JournalRow[] = []
  let month = ''
  for (const page of pages) {
    if (!page.date.startsWith(month) || !month) {
      month = page.date.slice(0, 7)
      rows.push({ kind: 'month', id: month, month })
    }
    rows.push({ ...page, kind: page.thumb ? 'photo' : 'page', waiting: waiting.has(page.date) })
  }
  return rows

  function dayOf({ key, data }: Waiting): JournalDay {
    const { content, mood } = data.page
    const { id, thumb, photoCount } = days.find(({ date }) => date === key) ?? {
      id: `waiting:${key}`,
      thumb: null,
      photoCount: 0,
    }
    return { id, date: key, content: previewOf(content), mood, thumb, photoCount }
  }
}
