import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { useVisit } from '../use-visit'
import { type LoadState, makeLoader } from './loads'

export type Load<T> = Omit<LoadState<T>, 'key'> & {
  /** Loads again quietly, after a write or for "Try again". */
  reload: () => Promise<void>
  /** Loads again because the screen was pulled down: `refreshing` until the answer. */
  refresh: () => Promise<void>
  /** Changes what is on the screen ahead of the server; no load begun before takes it back. */
  change: (update: (data: T) => T) => void
}

/**
 * Loads what a screen or card shows: whenever its screen comes into view, and when `key` changes. The key tells apart
 * everything that the load depends on (`water:${userId}:${day}`); equal loads under way share one request. With the key
 * null nothing is loaded yet. A load fails by throwing, or by an answer whose `failed` is true.
 */
export function useLoad<T>(key: string | null, load: () => Promise<T>): Load<T> {
  const [loader] = useState(() => makeLoader<T>())
  const { key: shown, ...state } = useSyncExternalStore(loader.subscribe, loader.state, loader.state)

  useEffect(() => loader.want(key, load))
  useVisit(
    useCallback(() => {
      if (key !== null) loader.visit()
    }, [loader, key]),
  )

  // Another day's data never shows under this day's heading, not even for one frame.
  const current = shown === key ? state : { data: null, loading: true, failed: false, refreshing: false }
  return { ...current, reload: loader.reload, refresh: loader.refresh, change: loader.change }
}
