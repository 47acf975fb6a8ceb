import { useEffect } from 'react'
import { isInFront, onAppState } from '@/platform/app-state'
import { settings } from '../settings'
import { loadAllInView } from './pages'
import { cutsSoFar, isCutOff, patientFetch } from './patient-fetch'

const LOOK_EVERY_MS = 10_000
/** A server with too much to do answers some requests and not others: nobody may then ask it for everything all the time. */
const LEAST_BETWEEN_MS = 20_000
const MOST_BETWEEN_MS = 120_000
const SOON_MS = 600_000

const look = () =>
  patientFetch(`${settings.backendUrl}/auth/v1/health`, { headers: { apikey: settings.backendKey } }).catch(() => {})

const listeners = new Set<() => unknown>()

/** For what no load brings, such as a picture that failed: the line is back, or the app is, and it may come now. */
export function onLineBack(listener: () => unknown): () => void {
  listeners.add(listener)
  const stop = onAppState((state) => state === 'active' && listener())
  return () => {
    listeners.delete(listener)
    stop()
  }
}

/**
 * No phone tells when its network is back. After a request that found none this looks for it, and then everything on the screen
 * loads anew: what the phone had kept would stand there until somebody presses. `whenBack` comes after that.
 */
export function useLineRunner(whenBack: () => void) {
  useEffect(() => {
    let known = cutsSoFar()
    let loadedAt = 0
    let between = 0
    const timer = setInterval(async () => {
      const since = Date.now() - loadedAt
      if (cutsSoFar() === known || since < between || !isInFront()) return
      if (isCutOff()) await look()
      // On a line that leaves requests without an answer several looks end at once.
      if (isCutOff() || cutsSoFar() === known) return
      known = cutsSoFar()
      loadedAt = Date.now()
      between = since < SOON_MS ? Math.min(Math.max(between * 2, LEAST_BETWEEN_MS), MOST_BETWEEN_MS) : 0
      for (const listener of listeners) listener()
      await loadAllInView()
      whenBack()
    }, LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [whenBack])
}
