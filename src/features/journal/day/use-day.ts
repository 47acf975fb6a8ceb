import { useEffect, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { type DayItem, type DayKind, hiddenFilter } from '@/core/day/day-lines'
import { keptDaySettings, knownDaySettings } from '@/core/day/day-settings'
import { useCurrentLines } from '@/features/health/use-show-calories'
import { type GonePages, useGonePages, withoutGone } from '../gone-pages'
import { type KeptPage, useKeptPages, withKept } from '../kept-pages'
import { type DayPage, keepDay, loadCheckins, loadFirstDay, loadPage } from './day-store'
import { gatherDay } from './gather-day'

/**
 * A day from all its sources. Each part is asked for at once and stands by itself: what has answered is drawn, and what
 * fails leaves the others alone.
 */
export function useDay(uid: string, date: string) {
  const hidden = useHiddenKinds(uid)
  const gone = useGonePages(uid)
  const kept = useKeptPages(uid)
  const page = useLoad(uid ? `day-page:${uid}:${date}` : null, () => loadPage(uid, date), ['journal_entries'])
  const checkins = useLoad(uid ? `day-checkins:${uid}:${date}` : null, () => loadCheckins(uid, date), ['mood_checkins'])
  const lines = useLines(uid, date, hidden.kinds)
  const firstDay = useLoad(uid ? `first-day:${uid}` : null, () => loadFirstDay(uid), ['day_photos', 'journal_entries'])

  // Without a network the phone's copy stands for the whole day.
  const copy = page.data?.copy ?? null
  const clean =
    !copy && lines.data?.failed.length === 0 && [page, checkins, lines].every(({ fresh, failed }) => fresh && !failed)
  useEffect(() => {
    if (!clean || !page.data || !checkins.data || !lines.data) return
    keepDay(uid, date, { page: page.data.page, checkins: checkins.data.rows, items: lines.data.items })
  }, [clean, uid, date, page.data, checkins.data, lines.data])

  // Kept before something was hidden, the copy still holds it.
  const items = useCurrentLines(
    uid,
    copy ? hiddenFilter(copy.value.items, hidden.kinds ?? []) : (lines.data?.items ?? lines.early),
  )

  const others = () => Promise.all([checkins.reload(), lines.reload(), hidden.reload()])
  return {
    savedAt: copy?.savedAt ?? null,
    page: {
      value: page.data && pageNow(date, page.data, gone, kept),
      loading: page.loading,
      failed: page.failed,
    },
    checkins: {
      value: copy?.value.checkins ?? checkins.data?.rows ?? [],
      read: copy ? Date.parse(copy.savedAt) : checkins.data?.read,
      loading: checkins.loading && !copy,
      failed: checkins.failed && !copy,
    },
    lines: {
      value: items,
      read: lines.data?.read,
      loading: lines.loading && !hidden.failed && !copy,
      failed: (hidden.failed || lines.failed || !!lines.data?.failed.length) && !copy,
    },
    /** Null while nobody knows. */
    hidden: hidden.kinds,
    firstDay: firstDay.data,
    refreshing: page.refreshing,
    refresh: () => Promise.all([page.refresh(), others()]),
    reload: () => Promise.all([page.reload(), others()]),
    removeCheckin: (id: string) =>
      checkins.change((now) => ({ ...now, rows: now.rows.filter((row) => row.id !== id) })),
  }
}

/** The page as it was read, or as it was saved or deleted here since. */
function pageNow(
  date: string,
  { page, read }: { page: DayPage | null; read: number },
  gone: GonePages,
  kept: readonly KeptPage[],
): DayPage | null {
  const pages = withoutGone(gone, page ? [{ date, ...page }] : [], read)
  const newer = kept.filter((one) => one.date === date)
  const list = withKept({ pages, hasMore: false, read }, newer, gone, ({ page: { content, mood } }) => {
    return { date, content, mood }
  })
  return list[0] ?? null
}

export type Day = ReturnType<typeof useDay>

/**
 * The kinds of line that the person doesn't want to see; null while nobody knows. What the phone remembers saves the
 * sources the wait for the server's answer.
 */
function useHiddenKinds(uid: string) {
  const [kept, setKept] = useState<{ uid: string; kinds: DayKind[] } | null>(null)
  const { data, failed, reload } = useLoad(uid ? `day-settings:${uid}` : null, () => knownDaySettings(uid), [
    'day_settings',
  ])
  useEffect(() => {
    let over = false
    keptDaySettings(uid).then((settings) => {
      if (settings && !over) setKept({ uid, kinds: settings.hidden_kinds })
    })
    return () => {
      over = true
    }
  }, [uid])
  const kinds = data?.hidden_kinds ?? (kept?.uid === uid ? kept.kinds : null)
  return { kinds, failed: failed && !kinds, reload }
}

const NONE: DayItem[] = []

function useLines(uid: string, date: string, hidden: DayKind[] | null) {
  const key = uid && hidden ? `day-page-lines:${uid}:${date}:${hidden}` : null
  const [early, setEarly] = useState({ key, items: NONE })
  const load = useLoad(
    key,
    async () => {
      const read = Date.now()
      const day = await gatherDay(uid, date, hidden ?? [], (items) => setEarly({ key, items }))
      // Nothing came, and not because there is nothing: what is on the screen stays.
      if (day.items.length === 0 && day.failed.length > 0) throw new Error(`No answer from ${day.failed.join(', ')}`)
      return { ...day, read }
    },
    'all',
  )
  return { ...load, early: early.key === key ? early.items : NONE }
}
