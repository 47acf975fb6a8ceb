import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PageBody } from '@/ui/page'
import { ErrorLine, LinkText } from '@/ui/screen-kit'
import { endOf } from '../log/workout-draft'
import type { WorkoutLog } from '../log/workout-log'
import type { Workout } from '../log/workout-state'
import { AllDone } from './all-done'
import { guidedCursor } from './guided-rules'
import { RestView } from './rest-view'
import { SetView } from './set-view'
import { useResting } from './use-resting'

/** More often nobody looks at the minutes. */
const MINUTES_EVERY = 15_000

type Props = {
  log: WorkoutLog
  workout: Workout
  /** Shows which plates make a weight. */
  onPlates: (kg: number) => void
  /** Shows how an exercise is done. */
  onHowTo: (name: string) => void
  onFinish: () => void
}

/** The workout one set at a time, with its rests. It fills a bare page. */
export function GuidedWorkout({ log, workout, onPlates, onHowTo, onFinish }: Props) {
  const { entries, startedAt, restStartedAt, restTarget, notice, skipped, finished } = workout
  const look = useNotebook()
  // What was left lying there has ended with its last set, as it is then saved.
  const end = endOf(workout, useNow(MINUTES_EVERY))
  const minutes = Math.max(0, Math.floor((end - startedAt) / 60_000))
  const resting = useResting(restStartedAt, restTarget)
  const cursor = finished ? null : guidedCursor(entries, skipped)
  const entry = cursor && entries[cursor.e]
  const small = face(look, 'medium', 13.5, { color: look.inkSoft, lineHeight: 18 })
  const rests = resting && restStartedAt !== null
  return (
    // Whatever comes next is read from its top.
    <PageBody key={!entry ? 'done' : rests ? 'rest' : entry.key} style={styles.column}>
      <View style={styles.head}>
        <Text style={[small, styles.place]}>
          {cursor ? `Exercise ${cursor.e + 1} of ${entries.length}` : 'All done'}
        </Text>
        <Text style={small}>{minutes} min</Text>
        <LinkText label="See the list" spoken="See the whole workout as a list" onPress={log.seeList} />
      </View>
      <ErrorLine text={notice} />
      {!cursor || !entry ? (
        <AllDone log={log} workout={workout} minutes={minutes} onFinish={onFinish} />
      ) : rests ? (
        <RestView log={log} startedAt={restStartedAt} target={restTarget} entry={entry} place={cursor.s} />
      ) : (
        <SetView key={entry.key} log={log} entry={entry} place={cursor.s} onPlates={onPlates} onHowTo={onHowTo} />
      )}
    </PageBody>
  )
}

const styles = StyleSheet.create({
  column: { gap: 14 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 14, rowGap: 4 },
  place: { flexGrow: 1 },
})
