import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { hourLabel } from '@/core/days'
import { type HabitReminder, loadHabitReminder, saveHabitReminder } from '@/features/circles/reminder/habit-reminder'
import { habitInSentence } from '@/features/circles/reminder/reminder-rules'
import { useCircleDay } from '@/features/circles/use-circle-day'
import { askForReminders } from '@/features/notifications/nudges'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, TimeChoice, useAction } from '@/ui/screen-kit'

const DENIED = "Allow notifications for Wendlow in your phone's settings, then try again."
const NOT_KEPT = "Couldn't keep that on this phone. Try again."

type Props = {
  uid: string
  circleId: string
  circleName: string
  above: ReactNode
  /** Stands there where the circle has no habit. */
  without: ReactNode
}

/** This phone's own daily reminder of the circle's habit. */
export function DailyHabit({ uid, circleId, circleName, above, without }: Props) {
  const { day, isDone } = useCircleDay(uid, circleId)
  const choice = useLoad(`circle-reminder:${uid}:${circleId}`, () => loadHabitReminder(uid, circleId))
  const [isOpen, setOpen] = useState(false)
  const action = useAction()
  useOnceAllowed(action.error === DENIED, () => action.say(null))
  if (!day?.habit || !choice.data) return day?.habit === null ? without : null

  const { on, hour, minute } = choice.data
  const circle = { name: circleName, habit: day.habit.name, isDone }
  const change = (part: Partial<HabitReminder>) => {
    const next = { on, hour, minute, ...part }
    const save = async () => {
      if (next.on && !(await askForReminders())) return DENIED
      return (await saveHabitReminder(uid, circleId, next, circle)) || NOT_KEPT
    }
    void action.run('daily', save, { feel: 'tap', after: () => choice.change(() => next) })
  }
  const busy = action.busy !== null
  return (
    <View style={{ gap: 10 }}>
      {above}
      <SwitchRow
        title={`Remind me every day at ${hourLabel(hour, minute)} to ${habitInSentence(day.habit.name)}`}
        label="Remind me every day to do my habit"
        value={on}
        disabled={busy}
        onChange={(on) => change({ on })}
      />
      {on && <LinkText label={isOpen ? 'Done' : 'Change the time'} onPress={() => setOpen(!isOpen)} />}
      {on && isOpen && (
        <TimeChoice
          label="Time of the daily reminder"
          edge={20}
          hour={hour}
          onHour={(hour) => change({ hour })}
          minute={minute}
          onMinute={(minute) => change({ minute })}
          disabled={busy}
        />
      )}
      <ErrorLine text={action.error} />
      <Soft
        size={13}
        text="Only on this phone, and nobody is told. It comes at the time you pick, even in quiet hours."
      />
    </View>
  )
}
