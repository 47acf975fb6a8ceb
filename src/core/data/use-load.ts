import { useNavigation, useRoute } from 'expo-router'
import { useCallback, useEffect, useInsertionEffect, useRef, useState, useSyncExternalStore } from 'react'
import { onAppState } from '@/platform/app-state'
import { useUserId } from '../session/session'
import { useVisit } from '../use-visit'
import {
  type CopyOfSome,
  type Follows,
  type Loading,
  type LoadState,
  loadsAreOf,
  makeLoader,
  type Shown,
} from './loads'
import { forget, type Page, show } from './pages'

export type Load<T> = Omit<LoadState<T>, 'key'> & {
  /** Loads again quietly, for "Try again". What was written to `follows` is loaded by itself. */
  reload: () => Promise<void>
  /** Loads again because the screen was pulled down: `refreshing` until the answer. */
  refresh: () => Promise<void>
  /** Changes what is on the screen ahead of the server; no load begun before takes it back. */
  change: (update: (data: T) => T) => void
}

/**
 * Loads what a screen or card shows: whenever its screen or the app comes into view, when `key` changes, and after every write to
 * the tables that it `follows`. It begins with what was last shown under its key. The key tells apart everything that the
 * load depends on (`water:${userId}:${day}`); equal loads under way share one request. With the key null nothing is
 * loaded yet. A load fails by throwing, or by an answer that says so; what is on the screen then stays.
 * It must not write to what it follows. After a write it is told which tables that was, and may ask for no more than that.
 *
 * With the name of a `copy` the phone keeps the last answer. It stands in until the server has answered, also after a new
 * start and without a network; `savedAt` is for the page's note about it. Of many days or things each names its own,
 * "food:2026-05-01", and the latest are kept. What may be of somebody else says of which answers a copy is kept.
 */
export function useLoad<T>(
  key: string | null,
  load: Loading<T>,
  follows?: Follows,
  copy?: string | CopyOfSome<T>,
): Load<Shown<T>> {
  const userId = useUserId()
  const [loader] = useState(() => makeLoader<T>())
  const shown = () => {
    loadsAreOf(userId)
    return loader.state(key)
  }
  const { key: _key, ...state } = useSyncExternalStore(loader.subscribe, shown, shown)

  useEffect(() => loader.want(key, load, follows, copy))
  const page: Page = useNavigation()
  const { key: route } = useRoute()
  const isGone = useRef(false)
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
      forget(loader)
    }
  }, [loader])
  useVisit(
    useCallback(() => {
      // What asks for nothing any more is no page that was left.
      if (key === null) return forget(loader)
      const leave = show(loader, page, route)
      const stop = onAppState((state) => state === 'active' && void loader.visit())
      return () => {
        stop()
        leave(isGone.current)
      }
    }, [loader, key, page, route]),
  )
  return { ...state, reload: loader.reload, refresh: loader.refresh, change: loader.change }
}
