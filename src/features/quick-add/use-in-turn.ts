import { useRef, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'

/**
 * Each press counts and waits for the one before, however quickly they follow each other: what was done last is what can be
 * taken back. Only what is on its way already isn't done twice.
 */
export function useInTurn() {
  const [inTurn] = useState(oneAtATime)
  const underWay = useRef<string[]>([])
  const [busy, setBusy] = useState<readonly string[]>([])

  /** Answers whether it was done. */
  const run = async (key: string, step: () => Promise<boolean>): Promise<boolean> => {
    if (underWay.current.includes(key)) return false
    const show = (keys: string[]) => {
      underWay.current = keys
      setBusy(keys)
    }
    show([...underWay.current, key])
    return inTurn(step).finally(() => show(underWay.current.filter((one) => one !== key)))
  }
  /** The keys of all that is on its way. */
  return { busy, run }
}
