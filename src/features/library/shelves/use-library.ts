import { useCallback, useState } from 'react'
import { type Answer, withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useVisit } from '@/core/use-visit'
import { allWithAhead, putAhead, useChangesAhead } from '../ahead'
import type { LibraryItem } from '../item-rules'
import { loadItems, SHELVES_COPY, shelvesKey } from '../items-store'
import { asTheyStood } from './shelf-rules'

const NOTHING: LibraryItem[] = []

/** What a load answered, or an empty list as long as there is nothing. */
export const listOf = <T>(answer: Answer<T[]> | null): T[] => (answer?.state === 'ready' ? answer.value : [])

export type Library = ReturnType<typeof useLibrary>

/** All that is on a person's shelves. While one looks at them, nothing changes its place. */
export function useLibrary(uid: string) {
  const load = useLoad(uid && shelvesKey(uid), () => loadItems(uid), ['library_items'], SHELVES_COPY)
  const loaded = load.data?.state === 'ready' ? load.data.value : NOTHING
  const [stand, setStand] = useState({ loaded, items: loaded, anew: true })
  if (stand.loaded !== loaded) {
    setStand({ loaded, items: stand.anew ? loaded : asTheyStood(loaded, stand.items), anew: !load.fresh })
  }
  useVisit(useCallback(() => setStand((now) => ({ ...now, anew: true })), []))

  const ahead = useChangesAhead()
  return {
    load,
    items: allWithAhead(ahead, stand.items, load.data?.askedAt ?? 0),
    /** Lays over a thing what was just saved of it. */
    patch: putAhead,
    remove: (id: string) => load.change((shown) => withValue(shown, (items) => items.filter((item) => item.id !== id))),
  }
}
