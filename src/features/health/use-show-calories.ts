import { useEffect, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { cachedShowCalories, knownShowCalories, loadShowCalories } from './show-calories'

/**
 * Whether somebody wants to see calories. What the phone remembers counts until the server has answered, so that nothing
 * flashes up for whoever hides them.
 */
export function useShowCalories(uid: string) {
  const load = useLoad(uid ? `show-calories:${uid}` : null, () => loadShowCalories(uid), ['body_prefs'])
  const [kept, setKept] = useState(() => knownShowCalories(uid))
  useEffect(() => {
    let over = false
    cachedShowCalories(uid).then((show) => !over && setKept(show))
    return () => {
      over = true
    }
  }, [uid])
  const choice = load.loading ? kept : load.data
  const waiting = load.loading && choice === null
  return {
    shows: !waiting && choice !== false,
    /** Null where there is no such choice, or it can't be asked for. */
    choice,
    waiting,
    reload: load.reload,
  }
}
