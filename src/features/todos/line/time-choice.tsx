import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Chip, ChipRow, LinkText } from '@/ui/screen-kit'
import { shiftTime, TIME_PRESETS, timeWords } from '../todo-rules'
import { COPY } from '../todo-texts'

const NOON = '12:00'
const STEPS = [
  [COPY.hourEarlier, -60],
  [COPY.minEarlier, -15],
  [COPY.minLater, 15],
  [COPY.hourLater, 60],
] as const

type Props = { value: string | null; onChange: (time: string | null) => void }

/** One of three times of the day, or another, moved by hours and quarters. */
export function TimeChoice({ value, onChange }: Props) {
  const look = useNotebook()
  const isOther = value !== null && TIME_PRESETS.every((preset) => preset.value !== value)
  const [opened, setOpened] = useState(isOther)
  const moves = value !== null && (opened || isOther)
  const choose = (time: string | null) => {
    setOpened(false)
    onChange(time)
  }
  return (
    <View style={styles.column}>
      <ChipRow>
        {TIME_PRESETS.map(({ label, value: time }) => (
          <Chip
            key={time}
            small
            label={label}
            selected={value === time}
            onPress={() => choose(value === time ? null : time)}
          />
        ))}
        <Chip
          small
          icon="time-outline"
          label={(isOther && timeWords(value)) || COPY.otherTime}
          selected={isOther}
          onPress={() => {
            setOpened(true)
            if (value === null) onChange(NOON)
          }}
        />
      </ChipRow>
      {moves && (
        <ChipRow>
          {STEPS.map(([label, minutes]) => (
            <Chip key={label} small label={label} onPress={() => onChange(shiftTime(value, minutes))} />
          ))}
        </ChipRow>
      )}
      {value !== null && (
        <View style={styles.end}>
          {moves && (
            <Text aria-live="polite" style={face(look, 'semibold', 15, { lineHeight: 21 })}>
              {timeWords(value)}
            </Text>
          )}
          <LinkText label={COPY.noTime} tone="quiet" onPress={() => choose(null)} style={styles.link} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 10 },
  end: { flexDirection: 'row', alignItems: 'center', gap: 18 },
  link: { alignSelf: 'center' },
})
