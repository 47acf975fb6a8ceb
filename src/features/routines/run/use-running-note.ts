import { useEffect, useRef, useState } from 'react'
import { askForReminders } from '@/features/notifications/nudges'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { onAppState } from '@/platform/app-state'
import { clearRunning, type RunningNote, runningNoteOn, setRunningNoteOn, showRunning } from '../notices'

const REFUSED = "Notifications are off for Wendlow. You can allow them in your phone's settings."

/**
 * Keeps the step that is next among the phone's notifications while somebody is in another app, if they want that. `note`
 * is what it would say now; null where there is nothing to come back to.
 */
export function useRunningNote(note: RunningNote | null) {
  const [isOn, setIsOn] = useState(false)
  const [error, setError] = useState<string | null>(null)
  useOnceAllowed(error === REFUSED, () => setError(null))
  const latest = useRef(note)
  useEffect(() => {
    latest.current = note
  }, [note])

  useEffect(() => {
    void runningNoteOn().then(setIsOn)
    // One may be left from before.
    void clearRunning()
    const stop = onAppState((state) => {
      if (state === 'active') void clearRunning()
      else if (latest.current) void showRunning(latest.current)
    })
    return () => {
      stop()
      void clearRunning()
    }
  }, [])

  async function toggle() {
    setError(null)
    if (!isOn && !(await askForReminders())) setError(REFUSED)
    else if (await setRunningNoteOn(!isOn)) setIsOn(!isOn)
    else setError("That didn't save. Try again.")
  }

  return { isOn, error, toggle: () => void toggle() }
}
