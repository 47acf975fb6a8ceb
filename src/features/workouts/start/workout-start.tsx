import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { useOutbox } from '@/core/data/use-outbox'
import { lastDone } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FormRoom } from '@/ui/fields-shut'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, CardHead, Chip, PrintedButton, QuietButton, Rule, SkeletonCard } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { Together } from '@/ui/together'
import { ExercisePhoto } from '../exercises/exercise-photo'
import { dbFor } from '../exercises/library'
import { useLibrary } from '../exercises/use-library'
import type { Program } from '../program-rules'
import { withWaitingWorkouts } from '../waiting-sessions'
import { JustTheTime } from './just-the-time'
import { ProgramSheet } from './program-sheet'
import { nextDay, nextDayIndex, PROGRAMS } from './programs'
import { type Earlier, loadEarlier, type RecentWorkout } from './start-store'

type Props = {
  uid: string
  /** The earlier workout that is on its way. */
  filling: string | null
  /** Does an earlier workout again. */
  onRepeat: (id: string) => void
  onProgram: (program: Program, dayIndex: number) => void
  /** Begins with an exercise of one's own choice. */
  onPick: () => void
}

/** The ways to begin a workout. */
export function WorkoutStart({ uid, filling, onRepeat, onProgram, onPick }: Props) {
  const follows = ['activity_sessions', 'activity_exercises'] as const
  const load = useLoad(uid && `workout-start:${uid}`, () => loadEarlier(uid), follows, 'workout-start')
  const earlier = load.data?.state === 'ready' ? load.data.value : null
  const waiting = withWaitingWorkouts([], useOutbox(uid).items)
  return (
    <Together waiting={[150, 320, 210].map((height) => <SkeletonCard key={height} height={height} />)}>
      <Card style={styles.card}>
        <CardHead title="Do it again" />
        {earlier ? (
          <Again workouts={earlier.workouts} filling={filling} onRepeat={onRepeat} />
        ) : load.failed ? (
          <LoadError compact title="Couldn't load your past workouts" onRetry={load.reload} />
        ) : (
          <SkeletonCard height={84} />
        )}
      </Card>
      <Programs labels={[...waiting.map(({ label }) => label), ...(earlier?.labels ?? [])]} onProgram={onProgram} />
      <JustTheTime uid={uid} />
      <QuietButton label="Pick an exercise" icon="add" onPress={onPick} />
    </Together>
  )
}

const titleOf = ({ label }: RecentWorkout) => label?.trim() || 'Your last workout'

function Again({ workouts, filling, onRepeat }: Pick<Earlier, 'workouts'> & Pick<Props, 'filling' | 'onRepeat'>) {
  const today = useToday()
  const [last, ...others] = workouts
  if (!last) return <Soft text="Workouts that you log with their sets show here, ready to do again in one tap." />
  const { exercises, local_date } = last
  const about = `${within(titleOf(last))}, ${exercises} ${exercises === 1 ? 'exercise' : 'exercises'}`
  return (
    <>
      <Soft text={`${about}, last done ${lastDone(local_date, today)}. The same sets fill in; change any as you go.`} />
      {/* While it loads, another one can still be chosen. */}
      <FormRoom>
        <PrintedButton
          icon="repeat"
          label={`Do ${titleOf(last)} again`}
          loading={filling === last.id}
          onPress={() => onRepeat(last.id)}
        />
      </FormRoom>
      {others.length > 0 && (
        <ChipRow>
          {others.map((workout) => (
            <Chip
              key={workout.id}
              icon="repeat"
              label={titleOf(workout)}
              selected={filling === workout.id}
              onPress={() => onRepeat(workout.id)}
            />
          ))}
        </ChipRow>
      )}
    </>
  )
}

function Programs({ labels, onProgram }: Pick<Earlier, 'labels'> & Pick<Props, 'onProgram'>) {
  const [open, setOpen] = useState<Program | null>(null)
  return (
    <Card>
      <CardHead title="Ready programs" />
      {PROGRAMS.map((program, at) => (
        <View key={program.id}>
          {at > 0 && <Rule />}
          <ProgramRow program={program} next={nextDay(program, labels)} onOpen={() => setOpen(program)} />
        </View>
      ))}
      <ProgramSheet
        program={open}
        firstDay={open ? nextDayIndex(open, labels) : 0}
        onClose={() => setOpen(null)}
        onStart={(program, dayIndex) => {
          setOpen(null)
          onProgram(program, dayIndex)
        }}
      />
    </Card>
  )
}

type RowProps = { program: Program; next: string | null; onOpen: () => void }

function ProgramRow({ program: { title, line, picture }, next, onOpen }: RowProps) {
  const look = useNotebook()
  const library = useLibrary()
  return (
    <Pressable
      role="button"
      aria-label={`${title}. ${line}${next ? `. Next: ${next}` : ''}`}
      onPress={() => {
        tap()
        onOpen()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <ExercisePhoto id={dbFor(picture, library)?.id} size={54} moving={false} />
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>{title}</Text>
        <Soft size={13} text={next ? `Next: ${next}` : line} />
      </View>
      <Icon name="chevron-forward" size={16} color={look.inkFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1, gap: 1 },
  pressed: { opacity: 0.6 },
})
