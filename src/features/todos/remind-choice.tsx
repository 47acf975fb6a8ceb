import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { askForReminders } from '@/features/notifications/nudges'
import { useRefused } from '@/features/notifications/use-refused'
import { Chip, Soft } from '@/ui/screen-kit'
import { type RoutineTime, remindAround, remindRefusal, routineLine, routineNear } from './reminder-rules'
import { atLocal, type TodoDue } from './todo-rules'
import { COPY } from './todo-texts'

type Props = {
  /** Whether a reminder is wanted: one that could never come is shown as off. */
  due: TodoDue
  /** So many reminders wait that no other is laid. */
  isFull: boolean
  routines: readonly RoutineTime[] | null
  onRemind: (remind: boolean) => void
}

/** Turns the reminder of a to-do with a time on and off, and says what becomes of it. */
export function RemindChoice({ due, isFull, routines, onRemind }: Props) {
  const now = new Date(useNow())
  /** It was pressed: whoever wanted a reminder is told why there is none. */
  const [tried, setTried] = useState(false)
  const [denied, setDenied] = useRefused()
  const at = atLocal(due.dueOn, due.dueTime)
  if (!at) return null

  const refusal = remindRefusal(due, now, isFull)
  const isOn = due.remind && !refusal
  const routine = isOn ? routineNear(at, routines, now) : null
  const press = async () => {
    setTried(true)
    if (refusal) return
    onRemind(!isOn)
    setDenied(!isOn && !(await askForReminders()))
  }
  return (
    <View style={styles.column}>
      <View style={styles.chip}>
        <Chip
          small
          selected={isOn}
          icon={isOn ? 'notifications-outline' : 'notifications-off-outline'}
          label={isOn ? remindAround(due.dueTime) : COPY.noReminder}
          onPress={press}
        />
      </View>
      {refusal && (due.remind || tried) && <Soft size={13} text={refusal} />}
      {routine && <Soft size={13} text={routineLine(routine.time)} />}
      {isOn && denied && <Soft size={13} text={COPY.notifOff} />}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 8 },
  chip: { flexDirection: 'row' },
})
