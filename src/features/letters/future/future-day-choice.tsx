import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { shiftDay, shiftDayByMonths } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, Mover } from '@/ui/screen-kit'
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
            <Mover
              key={unit}
              text={label}
              back={`Earlier by a ${unit}`}
              onBack={() => choose('custom', clampFutureDay(move(day, -1), today))}
              canBack={day > earliestFutureDay(today)}
              forward={`Later by a ${unit}`}
              onForward={() => choose('custom', clampFutureDay(move(day, 1), today))}
              canForward={day < latestFutureDay(today)}
            />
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
  steps: { gap: 8, maxWidth: 260 },
})
