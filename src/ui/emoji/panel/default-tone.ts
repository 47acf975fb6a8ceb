import { useEffect, useState } from 'react'
import { store } from '@/platform/store'

const KEY = 'wendlow.emoji.tone.v1'

/** The skin tone that emoji take unless one is chosen for them: an index from 0 (none) to 5, undefined until it is read. */
export function useDefaultTone(): [tone: number | undefined, choose: (tone: number) => void] {
  const [tone, setTone] = useState<number>()

  useEffect(() => {
    let over = false
    const show = (stored: string | null) => {
      if (!over) setTone((chosen) => chosen ?? (/^[1-5]$/.test(stored ?? '') ? Number(stored) : 0))
    }
    store.get(KEY).then(show, () => show(null))
    return () => {
      over = true
    }
  }, [])

  const choose = (next: number) => {
    setTone(next)
    store.set(KEY, String(next)).catch(() => {})
  }
  return [tone, choose]
}
