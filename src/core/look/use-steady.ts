import { useEffect, useRef, useState } from 'react'

// biome-ignore lint/suspicious/noExplicitAny: each action knows its own arguments
type Actions = Record<string, ((...args: any[]) => unknown) | undefined>

/**
 * The same functions for as long as a component stands; each does what the newest of its name would do. The rows of a list
 * that are given them are drawn again only when something in them has changed.
 */
export function useSteady<A extends Actions>(actions: A): A {
  const newest = useRef(actions)
  useEffect(() => {
    newest.current = actions
  })
  const [steady] = useState(() => {
    const entries = Object.entries(actions).map(([name, action]) => [
      name,
      action && ((...args: unknown[]) => newest.current[name]?.(...args)),
    ])
    return Object.fromEntries(entries) as A
  })
  return steady
}
