import { type ComponentRef, createContext, type ReactNode, useCallback, useContext, useRef, useState } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { isAwaiting } from '@/core/data/at-rest'
import { useVisit } from '@/core/use-visit'

type Listener = () => void

/** Where a scroll view says that it moved. */
export const ScrolledContext = createContext<{ listen: (listener: Listener) => Listener }>({ listen: () => () => {} })

export function makeScrolled() {
  const listeners = new Set<Listener>()
  return {
    tell: () => {
      for (const listener of listeners) listener()
    },
    listen: (listener: Listener) => {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

const AT_ONCE = 3
/** So many screenfuls below the view's upper edge are drawn ahead. */
const AHEAD = 2
const LOOK_MS = 80
/** Longer than this no card waits for what the others have asked. */
const PATIENCE_MS = 1500

/**
 * Draws cards as the view nears them, a few at a time: each loads its own data, and those in view ask first. As many as
 * `first` says are there at once. Each keeps its place in the list: what doesn't show is null.
 */
export function AsNeeded({ first, children }: { first: number; children: ReactNode[] }) {
  const [count, setCount] = useState(first)
  const { height } = useWindowDimensions()
  const { listen } = useContext(ScrolledContext)
  const end = useRef<ComponentRef<typeof View>>(null)
  const next = placeAfter(children, count, AT_ONCE)
  const done = next === count

  useVisit(
    useCallback(() => {
      if (done) return
      const began = Date.now()
      let timer: ReturnType<typeof setTimeout> | undefined
      // Never at once: what was just drawn has still to ask for its data, and then to take its room.
      const lookSoon = () => {
        if (timer) return
        timer = setTimeout(() => {
          timer = undefined
          end.current?.measureInWindow((_left, top) => {
            if (top > height * AHEAD) return
            if (isAwaiting(LOOK_MS) && Date.now() - began < PATIENCE_MS) lookSoon()
            else setCount(next)
          })
        }, LOOK_MS)
      }
      lookSoon()
      const stop = listen(lookSoon)
      return () => {
        clearTimeout(timer)
        stop()
      }
    }, [next, done, height, listen]),
  )

  return (
    <>
      {children.slice(0, count)}
      {!done && <View ref={end} collapsable={false} />}
    </>
  )
}

/** The place behind so many more cards; the same one when none follows. */
function placeAfter(cards: ReactNode[], from: number, more: number): number {
  const places = cards.flatMap((card, place) => (place >= from && card !== null ? [place + 1] : []))
  return places[more - 1] ?? places.at(-1) ?? from
}
