import { useSyncExternalStore } from 'react'
import { isInFront, onAppState } from '@/platform/app-state'
import { isoDay } from '../days'

const MINUTE = 60_000
/** A laptop's sleep stops the timers, which then wait for what was left of their time: less than until the first press. */
const LOOK_MS = 1000

/**
 * A clock that ticks as the wall clock does, at whole minutes or seconds, while somebody listens. A phone asleep stops
 * its timers, so it also looks when the app comes back, and often enough for a page that wakes without having been away.
 */
export function makeClock(every: number) {
  const listeners = new Set<() => void>()
  let read = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let stopWatching = () => {}

  function tick() {
    clearTimeout(timer)
    const due = every - (Date.now() % every)
    timer = setTimeout(tick, isInFront() ? Math.min(LOOK_MS, due) : due)
    for (const listener of listeners) listener()
  }

  return {
    /** The same instant until the next tick is due. */
    now() {
      const now = Date.now()
      if (Math.floor(now / every) !== Math.floor(read / every)) read = now
      return read
    },
    subscribe(listener: () => void) {
      listeners.add(listener)
      if (listeners.size === 1) {
        tick()
        stopWatching = onAppState((state) => state === 'active' && tick())
      }
      return () => {
        listeners.delete(listener)
        if (listeners.size > 0) return
        clearTimeout(timer)
        stopWatching()
      }
    },
  }
}

const clocks = new Map<number, ReturnType<typeof makeClock>>()

function clockOf(every: number) {
  const clock = clocks.get(every) ?? makeClock(every)
  clocks.set(every, clock)
  return clock
}

/** Calls back with each minute at least, and when the app comes back. */
export const onClock = clockOf(MINUTE).subscribe

const today = () => isoDay(new Date())

/** The local day, changing at midnight and when the app comes back on another day. */
export const useToday = (): string => useSyncExternalStore(clockOf(MINUTE).subscribe, today, today)

/** The time in milliseconds, each minute anew or as often as asked. */
export function useNow(every = MINUTE): number {
  const clock = clockOf(every)
  return useSyncExternalStore(clock.subscribe, clock.now, clock.now)
}
