import { useEffect } from 'react'
import { isInFront } from '@/platform/app-state'
import { settings } from '../settings'
import { cutsSoFar, isCutOff, patientFetch } from './patient-fetch'
import { loadAllInView } from './use-load'

const LOOK_EVERY_MS = 10_000

const look = () =>
  patientFetch(`${settings.backendUrl}/auth/v1/health`, { headers: { apikey: settings.backendKey } }).catch(() => {})

/**
 * No phone tells when its network is back. After a request that found none this looks for it, and then everything on the screen
 * loads anew: what the phone had kept would stand there until somebody presses.
 */
export function useLineRunner() {
  useEffect(() => {
    let known = cutsSoFar()
    const timer = setInterval(async () => {
      if (cutsSoFar() === known || !isInFront()) return
      if (isCutOff()) await look()
      if (isCutOff()) return
      known = cutsSoFar()
      await loadAllInView()
    }, LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [])
}
