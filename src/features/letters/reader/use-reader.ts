import { useEffect, useRef, useState } from 'react'
import { tap } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { type Letter, loadByLink } from '../letters-store'

/** A letter as it is read. One that was opened by its link brings its words, and is nobody's yet or somebody else's. */
export type OpenLetter = Letter & { body?: string; link?: { token: string; arrived: boolean } }

type Reading = {
  letter: OpenLetter | null
  /** Everything that went between the person and somebody else, under the letter. */
  personId: string | null
}

const NOTHING: Reading = { letter: null, personId: null }
const NO_LETTER = 'That link does not open a letter. It may have been unsent.'
const NOT_OPENED = 'Could not open that letter. Check your connection and try again.'

/** What lies open over the mailbox. */
export function useReader(uid: string, letters: readonly Letter[], now: Date) {
  const [reading, setReading] = useState(NOTHING)
  const { letter: opened, personId } = reading
  const isOpen = opened !== null || personId !== null
  const last = useRef(reading)
  useEffect(() => {
    last.current = reading
  }, [reading])
  const stored = opened && letters.find(({ id }) => id === opened.id)

  /** Whether the link opened a letter. */
  const openLink = async (token: string): Promise<boolean> => {
    const before = last.current
    const answer = await loadByLink(token)
    if (answer.state === 'missing') return false
    const found = answer.state === 'ready' ? answer.value : null
    if (!found) {
      toast.show({ text: answer.state === 'ready' ? NO_LETTER : NOT_OPENED })
      return false
    }
    // Another one is being read since.
    if (last.current !== before && (last.current.letter || last.current.personId)) return false
    tap()
    const isOwn = [found.senderId, found.recipientId].includes(uid)
    setReading({ personId: null, letter: isOwn ? { ...found, link: undefined } : found })
    return true
  }

  const minute = now.getTime()
  const isLanding = !!opened?.link && !opened.link.arrived && Date.parse(opened.deliverAt) <= minute
  const landing = isLanding ? opened.link?.token : undefined
  // One that lands while it is looked at opens by itself.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each minute anew, until the server says so, too
  useEffect(() => {
    if (!landing) return
    void loadByLink(landing).then((answer) => {
      const letter = answer.state === 'ready' ? answer.value : null
      if (letter) setReading((now) => (now.letter?.link?.token === landing ? { ...now, letter } : now))
    })
  }, [landing, minute])

  return {
    // What is stored knows whether it was opened meanwhile.
    letter: opened && { ...opened, ...stored },
    personId,
    isOpen,
    open: (letter: OpenLetter) => setReading((now) => ({ ...now, letter })),
    openPerson: (id: string) => setReading({ letter: null, personId: id }),
    openLink,
    /** From a letter to what it was opened from. */
    back: () => setReading((now) => (now.letter ? { ...now, letter: null } : NOTHING)),
    close: () => setReading(NOTHING),
  }
}

export type Reader = ReturnType<typeof useReader>
