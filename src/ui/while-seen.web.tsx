import { useIsFocused } from 'expo-router'
import { type ReactNode, Suspense, use, useLayoutEffect, useState } from 'react'

const never = new Promise<never>(() => {})

/**
 * In a browser a covered screen has no size, and a list that measures its rows finds room for all of them: so it rests. It waits
 * for what never comes. An `Activity` would end all that goes on in it as well: whoever came back would see every emoji move
 * and every reaction burst once more.
 */
export function WhileSeen({ children }: { children: ReactNode }) {
  const isSeen = useIsFocused()
  const [rests, setRests] = useState(false)
  // Only once the pages have changed over: they would wait for it.
  useLayoutEffect(() => setRests(!isSeen), [isSeen])
  return (
    <Suspense>
      <Resting when={rests}>{children}</Resting>
    </Suspense>
  )
}

function Resting({ when, children }: { when: boolean; children: ReactNode }) {
  if (when) use(never)
  return children
}

/** For a list that rests by itself. */
export const useIsSeen = useIsFocused
