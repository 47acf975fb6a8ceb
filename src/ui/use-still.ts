import { useState } from 'react'

/**
 * What is offered to be pressed, as it stood when something of it was first pressed. What that changes would otherwise move the
 * others, and the next tap would do something else than was meant. It holds until the card or sheet is opened anew.
 */
export function useStill<T>(offered: T, isPressed: boolean): T {
  const [still, setStill] = useState<{ offered: T } | null>(null)
  if (isPressed && !still) setStill({ offered })
  return still ? still.offered : offered
}
