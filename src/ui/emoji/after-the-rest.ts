import { type RefObject, useEffect, useState } from 'react'

/** So long nothing else has arrived when the page counts as loaded. A page that never rests waits no longer than this. */
const REST_MS = 500
const MOST_MS = 8000

/** So long after the last scrolling a list stands still. */
const STILL_MS = 150

let scrolledAt = 0
const scrolled = () => {
  scrolledAt = Date.now()
}
globalThis.document?.addEventListener('scroll', scrolled, { capture: true, passive: true })

let rest: Promise<void> | undefined

/** Resolves once everything else that the page loads has come to rest. */
function afterTheRest(): Promise<void> {
  rest ??= new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer)
      clearTimeout(last)
      arrivals.disconnect()
      resolve()
    }
    let timer = setTimeout(finish, REST_MS)
    const last = setTimeout(finish, MOST_MS)
    const arrivals = new PerformanceObserver(() => {
      clearTimeout(timer)
      timer = setTimeout(finish, REST_MS)
    })
    arrivals.observe({ type: 'resource' })
  })
  return rest
}

/**
 * In the browser: true from when somebody can see the element, it is wanted, and the rest of the page has loaded. With
 * `stays` it must have stood in view for so long, and nothing may scroll: what it takes to begin would be missing there.
 */
export function useSeenAfterTheRest(element: RefObject<Element | null>, wanted: boolean, stays = 0): boolean {
  const [due, setDue] = useState(false)
  useEffect(() => {
    if (!wanted || due || !element.current) return
    let here = true
    let timer: ReturnType<typeof setTimeout> | undefined
    const sight = new IntersectionObserver((entries) => {
      clearTimeout(timer)
      if (!entries.at(-1)?.isIntersecting) return
      const begin = () => {
        if (stays > 0 && Date.now() - scrolledAt < STILL_MS) {
          timer = setTimeout(begin, STILL_MS)
          return
        }
        sight.disconnect()
        afterTheRest().then(() => here && setDue(true))
      }
      timer = setTimeout(begin, stays)
    })
    sight.observe(element.current)
    return () => {
      here = false
      clearTimeout(timer)
      sight.disconnect()
    }
  }, [element, wanted, due, stays])
  return due
}
