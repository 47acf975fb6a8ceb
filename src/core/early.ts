import { useEffect, useState } from 'react'

type Early = { over: Promise<void>; isOver: boolean; longestMs: number }

/** Asks for something as soon as the app's code runs. Whether it failed is its own matter. */
export function early(asked: Promise<unknown>, longestMs: number): Early {
  const end = () => {
    begun.isOver = true
  }
  const begun: Early = { over: asked.then(end, end), isOver: false, longestMs }
  return begun
}

/**
 * True once it is there, or no longer worth waiting for. Where that is so before anything is drawn, the first picture needs
 * no second one.
 */
export function useEarly({ over, isOver, longestMs }: Early): boolean {
  const [ready, setReady] = useState(isOver)
  useEffect(() => {
    const go = () => setReady(true)
    over.then(go)
    const timer = setTimeout(go, longestMs)
    return () => clearTimeout(timer)
  }, [over, longestMs])
  return ready
}
