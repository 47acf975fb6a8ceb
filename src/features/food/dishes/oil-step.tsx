import { StyleSheet, View } from 'react-native'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, SheetTitle } from '@/ui/screen-kit'
import type { OilAnswer } from './dish-rules'

const ANSWERS: { key: OilAnswer; label: string }[] = [
  { key: 'very_little', label: 'Very little' },
  { key: 'normal', label: 'A normal amount' },
  { key: 'a_lot', label: 'A lot' },
  { key: 'unknown', label: 'I do not know' },
]

type Props = { chosen: OilAnswer; onAnswer: (answer: OilAnswer) => void }

export const OilStep = ({ chosen, onAnswer }: Props) => (
  <View style={styles.step}>
    <SheetTitle text="How much oil or ghee was in this meal?" />
    <ChipRow>
      {ANSWERS.map(({ key, label }) => (
        <Chip key={key} label={label} selected={key === chosen} onPress={() => onAnswer(key)} />
      ))}
    </ChipRow>
  </View>
)

const styles = StyleSheet.create({ step: { gap: 16 } })
