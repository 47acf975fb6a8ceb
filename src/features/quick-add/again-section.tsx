import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { mapAnswer } from '@/core/data/answer'
import { lastDone } from '@/core/date-words'
import { hasPath } from '@/core/paths'
import { type AgainWorkout, removeSession, repeatDone, WORKOUT_ROW } from '@/features/workouts/quick-log'
import { Chip } from '@/ui/notebook/chip'
import { LinkText } from '@/ui/screen/words'
import { ChipRow, Soft } from '@/ui/screen-kit'
import { MinuteChips, Section } from './parts'
import type { AddSaves } from './use-add-saves'

type Props = { uid: string; today: string; workouts: AgainWorkout[]; saves: AddSaves; onOpen: (href: string) => void }

const nameOf = ({ label }: AgainWorkout) => label?.trim() || 'Your last workout'

/** The last workouts, to do or to note once more. */
export function AgainSection({ uid, today, workouts, saves, onOpen }: Props) {
  const [chosenId, setChosen] = useState<string | null>(null)
  const [asking, setAsking] = useState(false)
  const chosen = workouts.find(({ id }) => id === chosenId)
  const choose = (id: string | null) => {
    setChosen(id)
    setAsking(false)
    saves.putAway()
  }

  // What is open stays open: what stands below it may be pressed next.
  const repeat = (workout: AgainWorkout, minutes: number) => {
    const write = async (id: string, at: Date) =>
      mapAnswer(await repeatDone(uid, workout, minutes, id, at), (written) => ({
        text: `Saved ${nameOf(workout)} with last time's sets.`,
        undo: () => removeSession(written.id),
        sessionId: written.id,
        source: 'workout' as const,
      }))
    return saves.press(keyOf(workout, minutes), nameOf(workout), `again ${workout.id}`, WORKOUT_ROW, write)
  }
  return (
    <Section title="Again">
      <ChipRow>
        {workouts.map((workout) => (
          <Chip
            key={workout.id}
            icon="repeat-outline"
            label={workout.minutes ? `${nameOf(workout)} · ${workout.minutes} min` : nameOf(workout)}
            selected={workout.id === chosenId}
            onPress={() => choose(workout.id === chosenId ? null : workout.id)}
          />
        ))}
      </ChipRow>
      {chosen && (
        <>
          <Soft size={13.5} text={aboutIt(chosen, today)} />
          <View style={styles.ways}>
            {hasPath('/workout') && (
              <LinkText label="Start now" icon="play" onPress={() => onOpen(`/workout?repeat=${chosen.id}`)} />
            )}
            <LinkText label="Already done today" onPress={() => setAsking(!asking)} />
          </View>
          {asking && (
            <>
              <Soft size={13.5} text="How long was it? A tap saves it with last time's sets." />
              <MinuteChips
                own={chosen.minutes}
                busy={saves.busy}
                keyOf={(minutes) => keyOf(chosen, minutes)}
                onPick={(minutes) => repeat(chosen, minutes)}
              />
            </>
          )}
        </>
      )}
    </Section>
  )
}

const keyOf = ({ id }: AgainWorkout, minutes: number) => `again:${id}:${minutes}`

function aboutIt(workout: AgainWorkout, today: string): string {
  const { local_date, minutes, exercises } = workout
  const length = minutes ? [`${minutes} min`] : []
  const work = exercises === 1 ? '1 exercise' : `${exercises} exercises`
  return [within(nameOf(workout)), `last done ${lastDone(local_date, today)}`, ...length, work].join(', ')
}

const styles = StyleSheet.create({
  ways: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20, rowGap: 12 },
})
