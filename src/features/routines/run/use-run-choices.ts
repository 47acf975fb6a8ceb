/*
 * Reads two choices from the phone's store when the screen opens, and writes each change back. The
 * state follows a change only once the store has taken it, so a failed write leaves the old choice
 * standing beside an error.
 */
import { useEffect, useRef, useState } from 'react'
import { store } from '@/platform/store'

const KEEP_ON_KEY = 'wendlow:routine:keep-screen-on'
const CHIME_KEY = 'wendlow:routine:chime'

/** How somebody likes a run: kept on this phone, for all routines. Only what differs from the usual is stored. */
export function useRunChoices() {
  const [choices, setChoices] = useState({ keepOn: true, chime: false })
  const [error, setError] = useState<string | null>(null)
  const touched = useRef(false)

  useEffect(() => {
    let isOpen = true
    const read = async () => {
      const [keepOn, chime] = await Promise.all([store.get(KEEP_ON_KEY), store.get(CHIME_KEY)])
      // A press made during the read wins over what was read. With nothing stored, the screen
      // stays on and the chime is off.
      if (isOpen && !touched.current) setChoices({ keepOn: keepOn !== '0', chime: chime === '1' })
    }
    void read().catch(() => {})
    return () => {
      isOpen = false
    }
  }, [])

  async function choose(choice: 'keepOn' | 'chime', on: boolean) {
    touched.current = true
    setError(null)
    const [key, usual, value] = choice === 'keepOn' ? [KEEP_ON_KEY, true, '0'] : [CHIME_KEY, false, '1']
    try {
      // Turning the chime on stores '1'; turning it off removes the key.
      if (on === usual) await store.remove(key)
      else await store.set(key, value)
      setChoices((now) => ({ ...now, [choice]: on }))
    } catch {
      setError("That didn't save. Try again.")
    }
  }

  return {
    ...choices,
    error,
    toggleKeepOn: () => void choose('keepOn', !choices.keepOn),
    toggleChime: () => void choose('chime', !choices.chime),
  }
}
