import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine } from '@/ui/screen-kit'
import { type HabitTime, habitTimeWords } from './reminder-rules'
import { clearHabitTime, loadHabitTime } from './reminders'
import { TimeChips, useTimePick } from './time-chips'

type Props = { uid: string; habitId: string }

/** The card that sets, changes and turns off a habit's daily reminder. */
export const HabitReminderRow = ({ uid, habitId }: Props) => <ReminderRow key={habitId} uid={uid} habitId={habitId} />

function ReminderRow({ uid, habitId }: Props) {
  const look = useNotebook()
  /** Undefined until it has been read. */
  const [time, setTime] = useState<HabitTime | null | undefined>(undefined)
  const [editing, setEditing] = useState(false)
  const [ending, setEnding] = useState(false)
  const { error, pick } = useTimePick(uid, habitId, (next) => {
    setTime(next)
    setEditing(false)
  })

  useEffect(() => {
    let here = true
    loadHabitTime(habitId).then((stored) => here && setTime(stored))
    return () => {
      here = false
    }
  }, [habitId])

  const turnOff = async () => {
    setEnding(true)
    await clearHabitTime(uid, habitId)
    setEnding(false)
    tap()
    setTime(null)
    setEditing(false)
  }

  if (time === undefined) return null
  const words = (text: string) => <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>{text}</Text>
  return (
    <Card>
      <CardHead title="Daily reminder" />
      <View style={styles.body}>
        {editing ? (
          <>
            {words('Pick a time. A day you already kept gets no reminder.')}
            <TimeChips time={time} onPick={pick} />
          </>
        ) : time ? (
          <>
            {words(`Daily at ${habitTimeWords(time)}.`)}
            <View style={styles.buttons}>
              <QuietButton label="Change" onPress={() => setEditing(true)} />
              <QuietButton label="Off" disabled={ending} onPress={turnOff} />
            </View>
          </>
        ) : (
          <QuietButton
            label="Remind me daily"
            icon="alarm-outline"
            onPress={() => setEditing(true)}
            style={styles.start}
          />
        )}
        <ErrorLine text={error} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  body: { gap: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  start: { alignSelf: 'flex-start' },
})
