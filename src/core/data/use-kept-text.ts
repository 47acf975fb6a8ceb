import { useEffect, useState } from 'react'
import { store } from '@/platform/store'

/**
 * A short answer that the phone keeps, such as the day on which a card was put away: undefined until it has been read, null
 * when there is none. What is set shows at once. The key holds the person's id.
 */
export function useKeptText(key: string): [text: string | null | undefined, set: (text: string) => void] {
  const [kept, setKept] = useState<{ key: string; text: string | null } | null>(null)
  useEffect(() => {
    let here = true
    const show = (text: string | null) => here && setKept({ key, text })
    store.get(key).then(show, () => show(null))
    return () => {
      here = false
    }
  }, [key])

  const set = (text: string) => {
    setKept({ key, text })
    store.set(key, text).catch(() => {})
  }
  return [kept?.key === key ? kept.text : undefined, set]
}
