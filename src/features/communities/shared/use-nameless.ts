import { useState } from 'react'

type Reply = { mine: boolean; is_anonymous: boolean }

/**
 * Whether one's next answer begins "as a member": below one's own nameless words, and after a nameless answer, also one that was
 * written on another phone. With a name beside them everybody would know whose they are. So it also stays where that answer is
 * deleted to be written anew. What somebody has `chosen` holds.
 */
export function useNameless(isBelowOwn: boolean, replies: readonly Reply[]) {
  const [isNameless, setNameless] = useState(isBelowOwn)
  if (!isNameless && (isBelowOwn || replies.some(({ mine, is_anonymous }) => mine && is_anonymous))) setNameless(true)
  return {
    shown: (chosen: boolean | null) => chosen ?? isNameless,
    /** For an answer that is being sent. */
    sent: (chosen: boolean | null) => {
      const anon = chosen ?? isNameless
      // The list may not have it yet.
      if (anon) setNameless(true)
      return anon
    },
  }
}
