import { useState } from 'react'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { success, warn } from '@/ui/haptics'
import { TimeChoice } from '@/ui/screen-kit'
import { type HabitTime, habitTimeWords, REMINDER_HOURS } from './reminder-rules'
import { setHabitTime } from './reminders'

const FAILED = "That didn't save on this phone. Try again."
const DENIED = "Notifications are off for Wendlow. Turn them on in your phone's settings, then try again."

/** Sets a habit's reminder, one pick at a time. */
export function useTimePick(uid: string, habitId: string | null, onSet: (time: HabitTime) => void) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  useOnceAllowed(error === DENIED, () => setError(null))
  const pick = async (time: HabitTime) => {
    if (busy || !habitId) return
    setBusy(true)
    setError(null)
    const answer = await setHabitTime(uid, habitId, time)
    setBusy(false)
    if (answer === 'ok') {
      success()
      onSet(time)
      return
    }
    warn()
    setError(answer === 'denied' ? DENIED : FAILED)
  }
  return { error, pick }
}

type Props = { time: HabitTime | null; onPick: (time: HabitTime) => void }

export function TimeChips({ time, onPick }: Props) {
  return (
    <TimeChoice
      label="Time of the reminder"
      hours={REMINDER_HOURS}
      hour={time?.minute === 0 ? time.hour : null}
      write={(hour) => habitTimeWords({ hour, minute: 0 })}
      onHour={(hour) => onPick({ hour, minute: 0 })}
    />
  )
}
