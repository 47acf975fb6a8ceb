import { type ComponentRef, useRef } from 'react'
import { type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { formatHour } from '@/features/notifications/writing-rules'
import { Chip } from '@/ui/notebook-kit'

export const ALL_HOURS = Array.from({ length: 24 }, (_, hour) => hour)

/** So much of the hours before the chosen one is in view, to show that there are more. */
const BEFORE = 90
/** The card's padding: the chips run out under its edges. */
const EDGE = 16

type Props = {
  label: string
  hour: number
  hours?: number[]
  /** What the choice leads to, where that isn't plain. */
  note?: string | null
  onPick: (hour: number) => void
}

export function HourPicker({ label, hour, hours = ALL_HOURS, note, onPick }: Props) {
  const look = useNotebook()
  const row = useRef<ComponentRef<typeof ScrollView>>(null)
  const placed = useRef(false)
  const showChosen = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!placed.current) row.current?.scrollTo({ x: Math.max(0, nativeEvent.layout.x - BEFORE), animated: false })
    placed.current = true
  }
  return (
    <View style={styles.picker}>
      <Text style={face(look, 'medium', 13.5, { ...styles.label, color: look.inkSoft })}>{label}</Text>
      <ScrollView
        ref={row}
        horizontal
        role="group"
        aria-label={label}
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.hours}
      >
        {hours.map((choice) => (
          <View key={choice} onLayout={choice === hour ? showChosen : undefined}>
            <Chip label={formatHour(choice)} selected={choice === hour} onPress={() => onPick(choice)} />
          </View>
        ))}
      </ScrollView>
      {!!note && (
        <Text aria-live="polite" style={face(look, 'regular', 13, { ...styles.note, color: look.inkSoft })}>
          {note}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { marginTop: 10 },
  label: { lineHeight: 18, marginBottom: 8 },
  strip: { marginHorizontal: -EDGE, flexGrow: 0 },
  hours: { gap: 8, paddingHorizontal: EDGE, paddingVertical: 2 },
  note: { lineHeight: 18, marginTop: 8 },
})
