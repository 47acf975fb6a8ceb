import { type RefObject, useEffect, useState } from 'react'

/** So long nothing else has arrived when the page counts as loaded. A page that never rests waits no longer than this. */
const REST_MS = 500
const MOST_MS = 8000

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

/** In the browser: true from when somebody can see the element, it is wanted, and the rest of the page has loaded. */
export function useSeenAfterTheRest(element: RefObject<Element | null>, wanted: boolean): boolean {
  const [due, setDue] = useState(false)
  useEffect(() => {
    if (!wanted || due || !element.current) return
    let here = true
    const sight = new IntersectionObserver(([entry]) => {
      if (!entry?.isIntersecting) return
      sight.disconnect()
      afterTheRest().then(() => here && setDue(true))
    })
    sight.observe(element.current)
    return () => {
      here = false
      sight.disconnect()
    }
  }, [element, wanted, due])
  return due
}
