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
 * Draws cards as the view nears them, a few at a time: each loads its own data, and those in view ask first. `first` are
 * there at once.
 */
export function AsNeeded({ first, children }: { first: number; children: ReactNode[] }) {
  const [count, setCount] = useState(first)
  const { height } = useWindowDimensions()
  const { listen } = useContext(ScrolledContext)
  const end = useRef<ComponentRef<typeof View>>(null)
  const done = count >= children.length

  useVisit(
    useCallback(() => {
      if (done) return
      const began = Date.now()
      let timer = setTimeout(look, LOOK_MS)
      function look() {
        clearTimeout(timer)
        end.current?.measureInWindow((_left, top) => {
          if (top > height * AHEAD) return
          if (isAwaiting() && Date.now() - began < PATIENCE_MS) timer = setTimeout(look, LOOK_MS)
          else setCount(count + AT_ONCE)
        })
      }
      const stop = listen(look)
      return () => {
        clearTimeout(timer)
        stop()
      }
    }, [count, done, height, listen]),
  )

  return (
    <>
      {children.slice(0, count)}
      {!done && <View ref={end} collapsable={false} />}
    </>
  )
}
