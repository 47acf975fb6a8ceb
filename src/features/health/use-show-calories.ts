import { useEffect, useSyncExternalStore } from 'react'
import { useLoad } from '@/core/data/use-load'
import type { DayItem } from '@/core/day/day-lines'
import { withoutCalories } from './day-line-rules'
import { cachedShowCalories, knownShowCalories, loadShowCalories, onShowCalories } from './show-calories'

function useKnown(uid: string) {
  const known = () => knownShowCalories(uid)
  return useSyncExternalStore(onShowCalories, known, known)
}

/** A day's lines as somebody wants them by now: they may have been read before calories were hidden. */
export function useCurrentLines(uid: string, items: DayItem[]): DayItem[] {
  const hides = useKnown(uid) === false
  return hides ? withoutCalories(items) : items
}

/**
 * Whether somebody wants to see calories. What the phone remembers counts until the server has answered, so that nothing
 * flashes up for whoever hides them.
 */
export function useShowCalories(uid: string) {
  const load = useLoad(uid ? `show-calories:${uid}` : null, () => loadShowCalories(uid), ['body_prefs'])
  const known = useKnown(uid)
  useEffect(() => void cachedShowCalories(uid), [uid])
  // A choice counts at once, before it is read anew. Without an answer there is none to make.
  const choice = load.loading || load.data !== null ? known : null
  const waiting = load.loading && choice === null
  return {
    shows: !waiting && choice !== false,
    /** Null where there is no such choice, or it can't be asked for. */
    choice,
    waiting,
    reload: load.reload,
  }
}
