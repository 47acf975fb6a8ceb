import { StyleSheet, View } from 'react-native'
import { onlyDigits } from '@/core/numbers'
import { Chip, ChipRow, DayChips, Field, LinkText, Soft } from '@/ui/screen-kit'
import type { HabitChoice } from '../routines-store'
import type { StepDraft } from '../save-routine'
import { habitName } from './draft-rules'
import { Part } from './part'
import { ProductChips } from './product-chips'
import type { Shelf } from './use-shelf'

type Props = {
  step: StepDraft
  habits: HabitChoice[] | null
  /** For a skincare routine. */
  shelf: Shelf | null
  onChange: (part: Partial<StepDraft>) => void
}

/** What a step may say besides its name. */
export function StepDetails({ step, habits, shelf, onChange }: Props) {
  return (
    <View style={styles.details}>
      <Field
        label="Minutes, optional"
        value={step.minutes === null ? '' : String(step.minutes)}
        onChangeText={(text) => {
          const digits = onlyDigits(text)
          onChange({ minutes: digits ? Number(digits) : null })
        }}
        keyboardType="number-pad"
        maxLength={3}
        style={styles.field}
      />
      <Part label="Days for this step">
        <DayChips value={step.days} onChange={(days) => onChange({ days })} everyLabel="Whenever the routine runs" />
      </Part>
      <View style={styles.lines}>
        <ChipRow>
          <Chip
            label="Keep on hard days"
            selected={step.essential}
            onPress={() => onChange({ essential: !step.essential })}
          />
        </ChipRow>
        <Soft text="On a heavy day you can choose to do only these." />
      </View>
      <Field
        label="Note"
        value={step.note ?? ''}
        onChangeText={(note) => onChange({ note: note || null })}
        multiline
        maxLength={280}
        style={styles.field}
      />
      {shelf && <ProductChips step={step} shelf={shelf} onChange={onChange} />}
      {habits && (
        <Part label="Also keep a habit">
          <Soft text="When you tick this step, Wendlow also ticks this habit for the day. You can remove this at any time." />
          {step.habitId ? (
            <View style={styles.linked}>
              <Soft text={`Ticks ${habitName(step.habitId, habits)} when done`} style={styles.shrinks} />
              <LinkText label="Remove" onPress={() => onChange({ habitId: null })} />
            </View>
          ) : habits.length === 0 ? (
            <Soft text="You have no habits yet." />
          ) : (
            <ChipRow>
              {habits.map(({ id, name }) => (
                <Chip small key={id} label={name} onPress={() => onChange({ habitId: id })} />
              ))}
            </ChipRow>
          )}
        </Part>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  details: { gap: 16, paddingTop: 8, paddingBottom: 6 },
  field: { marginBottom: 0 },
  lines: { gap: 6 },
  linked: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  shrinks: { flexShrink: 1 },
})
