import { useState } from 'react'

/**
 * What is offered to be pressed, as it stood when something of it was first pressed. What that changes would otherwise move the
 * others, and the next tap would do something else than was meant. It holds until the card or sheet is opened anew, or something
 * else is offered there: `of` tells what.
 */
export function useStill<T>(offered: T, isPressed: boolean, of = ''): T {
  const [still, setStill] = useState<{ offered: T; of: string } | null>(null)
  const holds = still?.of === of
  if (isPressed && !holds) setStill({ offered, of })
  return holds ? still.offered : offered
}
