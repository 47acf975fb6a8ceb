import { useEffect, useState } from 'react'
import { onChanged } from '@/core/data/changed'
import { t } from '@/core/look/texts'
import { hasPath } from '@/core/paths'
import { knownProfile, loadProfile, type TodayProfile } from '@/features/today/today-store'
import { success, tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { LINKS, type SidebarLink } from './sidebar-links'
import { togglePin } from './sidebar-rules'
import { loadPins, savePins, tableReady } from './sidebar-store'

/** Read anew at each opening, and already when a name was chosen or a page written: the menu then opens with it. */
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

/** The tables that the links' features can't do without. */
const TABLES = [...new Set(LINKS.flatMap(({ href, table }) => (table && hasPath(href) ? table : [])))]

/** Says which links may show. Each opening of the drawer asks for the tables that haven't answered anybody yet. */
export function useShownLinks(userId: string, opens: number): (link: SidebarLink) => boolean {
  const [ready, setReady] = useState<string[]>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies: an opening is what asks anew
  useEffect(() => {
    if (!userId || opens === 0) return
    let current = true
    for (const table of TABLES) {
      tableReady(table).then(
        (is) => current && is && setReady((known) => (known.includes(table) ? known : [...known, table])),
        () => {},
      )
    }
    return () => {
      current = false
    }
  }, [userId, opens])
  return ({ href, table }) => hasPath(href) && (!table || ready.includes(table))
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
