import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { CountUp } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { isWorkSet, volumeKg } from '../set-rules'
import type { WorkoutEntry } from './workout-draft'

type Props = { entries: WorkoutEntry[]; finishing: boolean; onFinish: () => void }

/** What the workout comes to so far, and its end. */
export function TotalBar({ entries, finishing, onFinish }: Props) {
  const look = useNotebook()
  const total = Math.round(entries.reduce((sum, { sets }) => sum + volumeKg(sets), 0))
  const begun = entries.some(({ sets }) => sets.some(isWorkSet))
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text style={kicker(look)}>Total lifted</Text>
        {total > 0 ? (
          <>
            <CountUp
              value={total}
              format={(kg) => `${grouped(kg)} kg`}
              style={face(look, 'bold', 19, { lineHeight: 24 })}
            />
            <Soft size={13} text="kg × reps, warm ups left out" />
          </>
        ) : (
          <Soft text={begun ? 'bodyweight' : 'nothing yet'} />
        )}
      </View>
      {begun ? (
        <PrintedButton label="Finish" loading={finishing} onPress={onFinish} />
      ) : (
        <QuietButton label="Finish" loading={finishing} onPress={onFinish} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
})
