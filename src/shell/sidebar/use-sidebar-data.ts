import { useEffect, useState } from 'react'
import { onChanged } from '@/core/data/changed'
import type { OutboxItem } from '@/core/data/outbox'
import { useOutbox } from '@/core/data/use-outbox'
import { useToday } from '@/core/day/use-today'
import { t } from '@/core/look/texts'
import { hasPath } from '@/core/paths'
import { waitingPages } from '@/features/journal/tab/journal-rules'
import { keptProfile, keptRun, knownProfile, loadProfile, type TodayProfile } from '@/features/today/today-store'
import { success, tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { LINKS, type SidebarLink } from './sidebar-links'
import { togglePin } from './sidebar-rules'
import { loadPins, savePins, tableReady } from './sidebar-store'

/**
 * Begins with what the phone kept for Today. Read anew at each opening, and already when a name was chosen or a page
 * written: the menu then opens with it.
 */
export function useProfile(userId: string, opens: number): TodayProfile | null {
  const [profile, setProfile] = useState<{ of: string; row: TodayProfile | null }>({ of: '', row: null })
  useEffect(() => {
    if (!userId) return
    let current = true
    const show = (asked: Promise<TodayProfile>) =>
      asked.then(
        (row) => current && setProfile({ of: userId, row }),
        () => {},
      )
    keptProfile(userId).then(
      (row) => current && row && setProfile((now) => (now.of === userId ? now : { of: userId, row })),
    )
    void show(opens > 0 ? loadProfile(userId) : knownProfile(userId))
    const stop = onChanged(
      (tables) => (tables.has('users') || tables.has('journal_entries')) && show(knownProfile(userId)),
    )
    return () => {
      current = false
      stop()
    }
  }, [userId, opens])
  return profile.of === userId ? profile.row : null
}

type Run = Awaited<ReturnType<typeof keptRun>>

/** The days in a row with a page, as Today tells them, with a page that waits on this phone. Null: not known yet. */
export function useRun(userId: string, profile: TodayProfile | null, opens: number): Run | null {
  const today = useToday()
  const stored = profile?.streak_days ?? 0
  const { items } = useOutbox(userId)
  const isWaiting = waitingPages(items).length > 0
  const [kept, setKept] = useState<{ items: OutboxItem[]; run: Run } | null>(null)
  useEffect(() => {
    if (opens === 0 && !isWaiting) return
    let current = true
    keptRun(userId, today, stored, items).then((run) => current && setKept({ items, run }))
    return () => {
      current = false
    }
  }, [userId, today, stored, items, isWaiting, opens])
  if (!profile) return null
  return {
    days: isWaiting && kept?.items === items ? kept.run.days : stored,
    isWritten: kept?.run.isWritten ?? false,
  }
}

const LONGEST_MS = 1000
/** The tables that the links' features can't do without. */
const TABLES = [...new Set(LINKS.flatMap(({ href, table }) => (table && hasPath(href) ? table : [])))]

/**
 * Says which links may show; null until that is known, and then for all of them at once. The tables that haven't answered
 * anybody yet are asked for when the menu is filled, so that no row moves under the finger, and again at each opening.
 */
export function useShownLinks(userId: string, opens: number): ((link: SidebarLink) => boolean) | null {
  const [ready, setReady] = useState<string[] | null>(userId ? null : [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: an opening is what asks anew
  useEffect(() => {
    if (!userId) return
    const found: string[] = []
    const show = () => setReady((known) => [...new Set([...(known ?? []), ...found])])
    const asked = TABLES.map(async (table) => (await tableReady(table).catch(() => false)) && found.push(table))
    let current = true
    Promise.all(asked).then(() => current && show())
    // On a dead line nobody waits for all of them.
    const timer = setTimeout(show, LONGEST_MS)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [userId, opens])
  return ready && (({ href, table }) => hasPath(href) && (!table || ready.includes(table)))
}

const ANSWERS = {
  removed: { text: 'sidebar.pin.removed', feel: tap },
  full: { text: 'sidebar.pin.full', feel: warn },
  added: { text: 'sidebar.pin.done', feel: success },
}

export function usePins(): { pins: string[]; toggle: (route: string) => void } {
  const [pins, setPins] = useState<string[]>([])
  useEffect(() => {
    loadPins().then(setPins)
  }, [])

  const toggle = (route: string) => {
    const change = togglePin(pins, route)
    const { text, feel } = ANSWERS[change.done]
    feel()
    toast.show({ text: t(text) })
    if (change.done === 'full') return
    setPins(change.pins)
    savePins(change.pins)
  }
  return { pins, toggle }
}
