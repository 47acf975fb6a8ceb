import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { shiftDay, shiftDayByMonths } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, StepButton } from '@/ui/screen-kit'
import { PaperLabel } from '../composer/look-choice'
import { usePart } from '../composer/use-letter'
import {
  clampFutureDay,
  earliestFutureDay,
  FUTURE_PRESETS,
  futureDayLabel,
  latestFutureDay,
  presetDay,
  presetOf,
} from './future-days'
import type { FutureLetterDraft } from './future-draft'

const STEPS = [
  { unit: 'day', label: 'Day', move: shiftDay },
  { unit: 'month', label: 'Month', move: shiftDayByMonths },
  { unit: 'year', label: 'Year', move: (day: string, years: number) => shiftDayByMonths(day, 12 * years) },
]

type Props = { letter: FutureLetterDraft; today: string; ink: string; onChange: () => void }

/** On which day the letter opens. */
export function FutureDayChoice({ letter, today, ink, onChange }: Props) {
  const look = useNotebook()
  const day = usePart(letter, 'deliverOn')
  const [chosen, setChosen] = useState(() => presetOf(day, today))
  const choose = (key: string, next = day) => {
    setChosen(key)
    letter.change({ deliverOn: next })
    onChange()
  }
  const words = { color: ink, lineHeight: 20 }
  return (
    <View style={styles.column}>
      <PaperLabel text="Opens" ink={ink} />
      <ChipRow>
        {FUTURE_PRESETS.map(({ key, label }) => (
          <Chip key={key} label={label} selected={chosen === key} onPress={() => choose(key, presetDay(key, today))} />
        ))}
        <Chip label="Another day" selected={chosen === 'custom'} onPress={() => choose('custom')} />
      </ChipRow>
      {chosen === 'custom' && (
        <View style={styles.steps}>
          {STEPS.map(({ unit, label, move }) => (
            <View key={unit} style={styles.step}>
              <Text style={face(look, 'semibold', 13.5, { color: ink, lineHeight: 18 })}>{label}</Text>
              <View style={styles.ways}>
                <StepButton
                  icon="chevron-back"
                  label={`Earlier by a ${unit}`}
                  onPress={() => choose('custom', clampFutureDay(move(day, -1), today))}
                  disabled={day <= earliestFutureDay(today)}
                />
                <StepButton
                  icon="chevron-forward"
                  label={`Later by a ${unit}`}
                  onPress={() => choose('custom', clampFutureDay(move(day, 1), today))}
                  disabled={day >= latestFutureDay(today)}
                />
              </View>
            </View>
          ))}
        </View>
      )}
      <Text aria-live="polite" style={face(look, 'semibold', 15, words)}>
        Opens on {futureDayLabel(day)}, with the morning post
      </Text>
      <Text style={face(look, 'regular', 13.5, words)}>
        Sealed until then, even from you. You can cancel it, but you cannot read it early.
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 8, marginBottom: 10 },
  steps: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 18, rowGap: 8, marginVertical: 4 },
  step: { alignItems: 'center', gap: 5 },
  ways: { flexDirection: 'row', gap: 4 },
})
