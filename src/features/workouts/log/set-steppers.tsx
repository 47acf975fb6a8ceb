import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { LinkText, Stepper } from '@/ui/screen-kit'
import { canBeHeld, liftGear, stepSetCount, stepSetWeight, weightStep } from '../lift-rules'
import { shownValues, type WorkoutSet } from '../set-rules'

type Props = {
  name: string
  place: number
  set: WorkoutSet
  ghost?: WorkoutSet
  onChange: (part: Partial<WorkoutSet>) => void
  onPlates: (kg: number) => void
  /** Seconds in place of reps, or back. */
  onCountIn: (timed: boolean) => void
}

/** The set that is next: its weight and count in steps, without a keyboard. */
export function SetSteppers({ name, place, set, ghost, onChange, onPlates, onCountIn }: Props) {
  const look = useNotebook()
  const { timed, count, weightKg } = shownValues(set, ghost)
  const of = `on set ${place + 1}`
  const kg = `${weightStep(name)} kg`
  return (
    <View style={[styles.box, { borderColor: look.line }]}>
      <View style={styles.head}>
        <Text style={face(look, 'semibold', 13.5, { color: look.inkSoft, lineHeight: 18 })}>{`Set ${place + 1}`}</Text>
        {!set.done && canBeHeld(name) && (
          <LinkText tone="quiet" label={timed ? 'Count reps' : 'Count seconds'} onPress={() => onCountIn(!timed)} />
        )}
        {liftGear(name) === 'barbell' && weightKg !== null && weightKg > 0 && (
          <LinkText label="Plates" spoken={`Plates for ${weightKg} kg`} onPress={() => onPlates(weightKg)} />
        )}
      </View>
      <View style={styles.steppers}>
        <Stepper
          text={timed ? (count === null ? 'sec' : `${count} s`) : String(count ?? 'reps')}
          less={timed ? `5 seconds less ${of}` : `One rep less ${of}`}
          onLess={() => onChange(stepSetCount(set, ghost, -1))}
          more={timed ? `5 seconds more ${of}` : `One rep more ${of}`}
          onMore={() => onChange(stepSetCount(set, ghost, 1))}
        />
        <Stepper
          text={weightKg === null ? 'kg' : `${weightKg} kg`}
          less={`${kg} less ${of}`}
          onLess={() => onChange(stepSetWeight(name, set, ghost, -1))}
          more={`${kg} more ${of}`}
          onMore={() => onChange(stepSetWeight(name, set, ghost, 1))}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { borderTopWidth: 1, marginTop: 12, paddingTop: 12, gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  steppers: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: 8 },
})
