import { useCallback, useState } from 'react'
import { useUserId } from '@/core/session/session'
import { useVisit } from '@/core/use-visit'
import { useLastPress } from '@/ui/screen-kit'
import { formatMoney, maskedMoney, maskedWords } from './amounts'

/** The name under which the switches of the settings are pressed. */
export const switchesOf = (uid: string) => `money switches ${uid}`

/**
 * Writes amounts on a screen or card: masked while they are hidden, until one of them is tapped. Leaving the screen hides
 * them again; one that `opensEntries` shows them until it is closed. While the settings load nothing is shown.
 */
export function useAmounts(stored: boolean, opensEntries = false) {
  // Whoever hides them on a slow line doesn't wait for that.
  const hidden = useLastPress<boolean>(switchesOf(useUserId()), { shown: false }).shown('hideAmounts', stored)
  const [revealed, setRevealed] = useState(false)
  useVisit(useCallback(() => () => setRevealed((now) => now && opensEntries), [opensEntries]))
  // Hidden once more, they are all masked again.
  if (revealed && !hidden) setRevealed(false)
  const masked = hidden && !revealed
  return {
    masked,
    write: (minor: number, currency: string) => (masked ? maskedMoney(currency) : formatMoney(minor, currency)),
    /** What somebody has written beside an amount. */
    words: (text: string) => (masked ? maskedWords(text) : text),
    reveal: () => setRevealed(true),
  }
}

export type Amounts = ReturnType<typeof useAmounts>
