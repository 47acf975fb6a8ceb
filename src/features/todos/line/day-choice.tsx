import { StyleSheet, View } from 'react-native'
import { shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Chip, ChipRow, LinkText } from '@/ui/screen-kit'
import { dayLong, dueWords } from '../todo-rules'
import { COPY } from '../todo-texts'

type Props = { value: string | null; today: string; onChange: (day: string | null) => void }

/** Today, tomorrow, any later day, or none. */
export function DayChoice({ value, today, onChange }: Props) {
  const look = useNotebook()
  const tomorrow = shiftDay(today, 1)
  const isPast = value !== null && value < today
  const link = (label: string, day: string) => <LinkText label={label} onPress={() => onChange(day)} />
  return (
    <View style={styles.column}>
      <ChipRow>
        <Chip label={COPY.noDay} selected={value === null} onPress={() => onChange(null)} />
        <Chip label={COPY.today} selected={value === today} onPress={() => onChange(today)} />
        <Chip label={COPY.tomorrow} selected={value === tomorrow} onPress={() => onChange(tomorrow)} />
      </ChipRow>
      {value !== null && (
        <>
          <Text aria-live="polite" style={face(look, 'semibold', 15, { lineHeight: 21 })}>
            {isPast ? dueWords({ dueOn: value, dueTime: null }, today) : dayLong(value, today)}
          </Text>
          <View style={styles.links}>
            {value > today && link(COPY.dayEarlier, shiftDay(value, -1))}
            {link(COPY.dayLater, isPast ? today : shiftDay(value, 1))}
            {link(COPY.weekLater, shiftDay(isPast ? today : value, 7))}
          </View>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 22, rowGap: 16 },
})
