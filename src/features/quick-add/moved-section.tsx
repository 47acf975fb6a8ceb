import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { mapAnswer } from '@/core/data/answer'
import { hasPath } from '@/core/paths'
import { type ActivityKind, kindLook } from '@/features/health/exercise-types'
import { MOVING_KINDS } from '@/features/health/metrics-store'
import { quickWorkout, WORKOUT_LIMITS } from '@/features/health/quick-workout'
import { removeSession, saveTypedWorkout } from '@/features/workouts/quick-log'
import { parseWorkoutText, typedLine } from '@/features/workouts/typed-workout'
import { Chip } from '@/ui/notebook/chip'
import { TextBox } from '@/ui/screen/text-box'
import { LinkText } from '@/ui/screen/words'
import { ChipRow, Soft } from '@/ui/screen-kit'
import { MinuteChips, Section } from './parts'
import { type AddSaves, TYPED_WORKOUT } from './use-add-saves'

type Props = {
  uid: string
  kind: ActivityKind
  onKind: (kind: ActivityKind) => void
  saves: AddSaves
  onOpen: (href: string) => void
}

/** Minutes of movement, or the sets of a workout as one would write them down. */
export function MovedSection({ uid, kind, onKind, saves, onOpen }: Props) {
  const [typing, setTyping] = useState<boolean | null>(null)
  // The phone brings back what was typed a moment after the sheet has opened.
  if (typing === null && saves.workout.value.text !== '') setTyping(true)
  const keyOf = (minutes: number) => `move:${kind}:${minutes}`

  const move = (minutes: number) => {
    const write = async (id: string, at: Date) =>
      mapAnswer(await quickWorkout(uid, minutes, kind, id, at), (session) => ({
        text: `Saved to today: ${kind}, ${minutes} min.`,
        undo: () => removeSession(session.id),
        sessionId: session.id,
        source: kind === 'walk' ? ('walk' as const) : ('workout' as const),
      }))
    return saves.press(
      keyOf(minutes),
      `${kindLook(kind).label}, ${minutes} min`,
      `move ${kind}`,
      'activity_sessions',
      write,
      WORKOUT_LIMITS,
    )
  }
  return (
    <Section title="I moved">
      <ChipRow>
        {[...MOVING_KINDS].map((one) => (
          <Chip key={one} label={kindLook(one).label} selected={one === kind} onPress={() => onKind(one)} />
        ))}
      </ChipRow>
      <MinuteChips busy={saves.busy} keyOf={keyOf} onPick={move} />
      <View style={styles.ways}>
        {hasPath('/workout') && <LinkText label="Log sets and reps" onPress={() => onOpen('/workout')} />}
        <LinkText
          label={typing ? 'Hide typing' : 'Type it'}
          onPress={() => {
            setTyping(!typing)
            saves.putAway()
          }}
        />
      </View>
      {typing && <TypedWorkout uid={uid} saves={saves} />}
    </Section>
  )
}

const MOST_TYPED = 400

function TypedWorkout({ uid, saves }: { uid: string; saves: AddSaves }) {
  const { text } = saves.workout.value
  const height = useRef(0)
  const [room, setRoom] = useState(0)
  const { exercises, unclear } = parseWorkoutText(text)
  const keyOf = (minutes: number) => `${TYPED_WORKOUT}${minutes}`

  const save = async (minutes: number) => {
    // Emptied it is lower: its room stays, or another button would come to lie where the next one is pressed.
    setRoom(height.current)
    const written = saves.workout.save((_, id) => saveTypedWorkout(uid, exercises, minutes, id))
    const write = async () =>
      mapAnswer(await written, ({ id: sessionId, sets }) => {
        const count = exercises.length === 1 ? '1 exercise' : `${exercises.length} exercises`
        return {
          text: `Saved today's workout: ${count}, ${sets} ${sets === 1 ? 'set' : 'sets'}, ${minutes} min.`,
          undo: () => removeSession(sessionId),
          sessionId,
          source: 'workout' as const,
        }
      })
    const saved = await saves.save(keyOf(minutes), 'Your workout', write)
    if (!saved || unclear.length === 0) return
    // What wasn't understood isn't saved, and stays to be written otherwise, before what was typed meanwhile.
    const since = saves.workout.change({}).text
    saves.workout.change({ text: [...unclear, since].filter(Boolean).join('\n') })
  }
  return (
    <View
      onLayout={({ nativeEvent }) => {
        height.current = nativeEvent.layout.height
      }}
      style={[styles.typing, { minHeight: room }]}
    >
      <TextBox
        aria-label="Your workout"
        multiline
        autoFocus
        value={text}
        onChangeText={(words) => saves.workout.change({ text: words })}
        maxLength={MOST_TYPED}
        placeholder="Like bench 3x8 60, squat 5x5 100, plank 3x45s"
        style={styles.box}
      />
      {exercises.length > 0 && <Soft size={13.5} text={exercises.map(typedLine).join('\n')} />}
      {unclear.length > 0 && (
        <Soft size={13.5} text={`Not sure about: ${unclear.join(', ')}. Try a name and sets, like rows 3x10 40.`} />
      )}
      {exercises.length > 0 && (
        <>
          <Soft size={13.5} text="How long was it? A tap saves it as today's workout." />
          <MinuteChips busy={saves.busy} keyOf={keyOf} onPick={save} disabled={saves.workout.saving} />
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  typing: { gap: 10 },
  box: { flexGrow: 1 },
  ways: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20, rowGap: 12, marginTop: 2 },
})
