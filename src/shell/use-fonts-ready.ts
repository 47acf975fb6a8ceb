import { useEffect, useState } from 'react'
import { loadFonts } from '@/platform/fonts'

const LONGEST_WAIT_MS = 4000

const fonts = loadFonts().catch(() => {})

/** Whether the app's faces are there, or no longer worth waiting for. */
export function useFontsReady(): boolean {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    const go = () => setReady(true)
    fonts.then(go)
    const timer = setTimeout(go, LONGEST_WAIT_MS)
    return () => clearTimeout(timer)
  }, [])
  return ready
}
