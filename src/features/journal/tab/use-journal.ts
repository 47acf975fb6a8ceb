import { useEffect, useRef, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useGonePages } from '../gone-pages'
import { type KeptPage, useKeptPages } from '../kept-pages'
import { type JournalPages, stillThere, withNewest, withOlder, withPage } from './journal-rules'
import {
  JournalProblem,
  loadNewest,
  loadOlder,
  loadPageOf,
  newerPages,
  type SavedJournal,
  savedJournal,
} from './journal-store'

/** The journal's pages, newest first and more of them on demand. What the phone kept stands in until they are there. */
export function useJournal(uid: string) {
  const saved = useSaved(uid)
  const gone = useGonePages(uid)
  const [savedAt, setSavedAt] = useState<string | null>(null)
  const shown = useRef<JournalPages | null>(null)
  const opened = useRef<string | null>(null)
  const [older, setOlder] = useState<'idle' | 'loading' | 'failed'>('idle')

  const [newer, setNewer] = useState<KeptPage[] | null>(null)
  const lookForNewer = () => newerPages(uid).then(setNewer)

  const load = async (): Promise<JournalPages> => {
    // On a line on which this hangs, a page that was just saved shows all the same.
    void lookForNewer()
    try {
      const pages = await loadAnew(uid, shown.current, opened.current)
      setSavedAt(null)
      setOlder((now) => (now === 'failed' ? 'idle' : now))
      return pages
    } catch (problem) {
      setSavedAt(await savedBefore(uid, problem))
      void lookForNewer()
      throw problem
    }
  }
  const { data, loading, failed, refreshing, reload, refresh, change } = useLoad(uid ? `journal:${uid}` : null, load, [
    'journal_entries',
    'journal_media',
  ])
  useEffect(() => {
    shown.current = data
  }, [data])

  const loadMore = async () => {
    const last = data?.days.at(-1)?.date
    if (!last || !data?.hasMore || older === 'loading') return
    setOlder('loading')
    try {
      const days = await loadOlder(uid, last)
      change((now) => (now.days.at(-1)?.date === last ? withOlder(now, days) : now))
      setOlder('idle')
    } catch {
      setOlder('failed')
    }
  }

  const kept = useKeptPages(uid, newer ?? saved?.newer)
  const copy = saved?.pages ?? null
  const pages = data ?? copy
  return {
    pages: pages && stillThere(pages, gone, kept),
    /** Older days can be asked for. */
    hasOlder: data?.hasMore ?? false,
    /** The phone has neither looked up what it kept nor heard from the server. */
    waiting: !data && !copy && (loading || saved === undefined),
    failed: failed && savedAt === null,
    savedAt: failed ? savedAt : null,
    refreshing,
    reload,
    /** Pulled down, the list begins anew. */
    refresh: () => {
      shown.current = null
      setOlder('idle')
      return refresh()
    },
    older,
    loadMore,
    /** Called when somebody goes on to a day's page. */
    leaveFor: (date: string) => {
      opened.current = date
    },
  }
}

/** The newest pages, over those that are shown. Whoever comes back from an old page may have changed it. */
async function loadAnew(uid: string, before: JournalPages | null, opened: string | null): Promise<JournalPages> {
  const left = before?.days.find(({ date }) => date === opened)?.date
  const [newest, page] = await Promise.all([
    loadNewest(uid),
    left ? loadPageOf(uid, left).catch(() => undefined) : undefined,
  ])
  return withNewest(before && left && page !== undefined ? withPage(before, left, page) : before, newest)
}

/** Offline: since when the phone's own copy stands. */
async function savedBefore(uid: string, problem: unknown): Promise<string | null> {
  const offline = problem instanceof JournalProblem && problem.offline
  return offline ? ((await savedJournal(uid))?.savedAt ?? null) : null
}

/** Undefined until the phone has looked. */
function useSaved(uid: string): SavedJournal | null | undefined {
  const [state, setState] = useState<{ uid: string; saved: SavedJournal | null } | null>(null)
  useEffect(() => {
    let over = false
    savedJournal(uid).then((saved) => !over && setState({ uid, saved }))
    return () => {
      over = true
    }
  }, [uid])
  return state?.uid === uid ? state.saved : undefined
}
