import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { success, warn } from '@/ui/haptics'
import { Chip } from '@/ui/notebook-kit'
import { type HabitTime, habitTimeWords, TIME_CHOICES } from './reminder-rules'
import { setHabitTime } from './reminders'

const FAILED = "That didn't save on this phone. Try again."
const DENIED = "Notifications are off for Wendlow. Turn them on in your phone's settings, then try again."

/** Sets a habit's reminder, one pick at a time. */
export function useTimePick(uid: string, habitId: string | null, onSet: (time: HabitTime) => void) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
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
    <View style={styles.row}>
      {TIME_CHOICES.map((choice) => (
        <Chip
          key={choice.hour}
          label={habitTimeWords(choice)}
          selected={time?.hour === choice.hour && time.minute === choice.minute}
          onPress={() => onPick(choice)}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 } })
