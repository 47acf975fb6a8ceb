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

/**
 * In the browser: true from when somebody can see the element, it is wanted, and the rest of the page has loaded. With
 * `stays` it must have stood in view for so long.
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
      timer = setTimeout(() => {
        sight.disconnect()
        afterTheRest().then(() => here && setDue(true))
      }, stays)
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
