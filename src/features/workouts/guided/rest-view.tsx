import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { appear, CountdownRing, Gliding } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { isBodyweight } from '../exercise-names'
import { ExercisePhoto } from '../exercises/exercise-photo'
import { dbFor } from '../exercises/library'
import { useLibrary } from '../exercises/use-library'
import { formatRest, restLeft } from '../log/rest-rules'
import type { WorkoutEntry } from '../log/workout-draft'
import type { WorkoutLog } from '../log/workout-log'
import { plannedText } from './guided-rules'

type Props = {
  log: WorkoutLog
  startedAt: number
  /** How long it is to be, in seconds. */
  target: number
  /** What comes after the rest. */
  entry: WorkoutEntry
  place: number
}

export function RestView({ log, startedAt, target, entry, place }: Props) {
  const look = useNotebook()
  const { name, sets, ghost } = entry
  const set = sets[place]
  const planned = set && plannedText(set, ghost?.[place])
  const x = dbFor(name, useLibrary())
  return (
    <Gliding entering={appear()} style={styles.column}>
      <Text
        role="heading"
        aria-level={2}
        style={face(look, 'bold', 24, { lineHeight: 30, letterSpacing: -0.5, textAlign: 'center' })}
      >
        Rest
      </Text>
      <RestRing startedAt={startedAt} target={target} />
      <View style={styles.buttons}>
        <QuietButton label="+30 s" onPress={() => log.addRest(30)} />
        <QuietButton label="Skip rest" onPress={log.endRest} />
      </View>
      <Card style={styles.next}>
        <CardHead title="Up next" />
        <View style={styles.row}>
          <ExercisePhoto id={x?.id} size={54} bodyweight={isBodyweight(name)} />
          <View style={styles.words}>
            <Text style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>{`${within(name)}, set ${place + 1}`}</Text>
            {!!planned && <Soft text={planned} />}
          </View>
        </View>
      </Card>
      <Soft size={13} text="The phone gives one firm buzz when the rest is over." style={styles.note} />
    </Gliding>
  )
}

/** Only this much is drawn anew with the seconds. */
function RestRing({ startedAt, target }: { startedAt: number; target: number }) {
  const look = useNotebook()
  const left = Math.max(0, restLeft(startedAt, target, useNow(250)))
  const words = formatRest(left)
  return (
    <View style={styles.ring}>
      <CountdownRing
        size={150}
        total={target}
        left={left}
        endsAt={startedAt + target * 1000}
        label={`Rest, ${words} left`}
      >
        <Text style={face(look, 'heavy', 34, { lineHeight: 42, letterSpacing: -1, fontVariant: ['tabular-nums'] })}>
          {words}
        </Text>
      </CountdownRing>
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 14, paddingTop: 10 },
  ring: { alignItems: 'center' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 10 },
  next: { gap: 12, marginTop: 8, marginBottom: 0 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  note: { textAlign: 'center' },
})
