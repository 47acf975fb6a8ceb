import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { appear, Gliding } from '@/ui/motion-kit'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { muscleLoad } from '../exercises/muscle-load'
import { MuscleMap } from '../exercises/muscle-map'
import { useLibrary } from '../exercises/use-library'
import type { WorkoutLog } from '../log/workout-log'
import type { Workout } from '../log/workout-state'

type Props = { log: WorkoutLog; workout: Workout; minutes: number; onFinish: () => void }

/** What the workout was, once there is no set left to do. */
export function AllDone({ log, workout: { entries, skipped, finishing }, minutes, onFinish }: Props) {
  const look = useNotebook()
  const library = useLibrary()
  const done = entries.flatMap(({ sets }) => sets.filter((set) => set.done)).length
  const worked = entries.map(({ name, sets }) => ({
    name,
    sets: sets.filter((set) => set.done && !set.isWarmup).length,
  }))
  return (
    <Gliding entering={appear()}>
      <View style={styles.words}>
        <Icon name="checkmark-circle" size={72} color={look.green} />
        <Text
          role="heading"
          aria-level={2}
          style={face(look, 'bold', 24, { ...styles.center, lineHeight: 30, letterSpacing: -0.5 })}
        >
          That is the workout
        </Text>
        <Soft
          text={`${done} ${done === 1 ? 'set' : 'sets'} done, ${minutes} min. Finish keeps it on today's page.`}
          style={styles.center}
        />
        <PrintedButton label="Finish" icon="checkmark" loading={finishing} onPress={onFinish} style={styles.button} />
        {skipped.length > 0 && <QuietButton label="Go back to what I skipped" onPress={log.unskipAll} />}
      </View>
      <Card style={styles.card}>
        <CardHead title="Muscles this workout" />
        <MuscleMap load={muscleLoad(worked, library)} />
      </Card>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  words: { alignItems: 'center', gap: 10, paddingVertical: 18 },
  center: { textAlign: 'center' },
  button: { alignSelf: 'center', marginTop: 8 },
  card: { gap: 12 },
})
