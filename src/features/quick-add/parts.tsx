import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Chip } from '@/ui/notebook/chip'
import { ChipRow } from '@/ui/screen-kit'

/** One kind of thing to add. */
export function Section({ title, children }: { title: string; children: ReactNode }) {
  const look = useNotebook()
  return (
    <View style={styles.section}>
      <Text role="heading" aria-level={3} style={kicker(look)}>
        {title}
      </Text>
      {children}
    </View>
  )
}

const MINUTES = [15, 30, 45, 60, 90]

type MinutesProps = {
  /** What a tap on so many minutes is saved as. */
  keyOf: (minutes: number) => string
  busy: readonly string[]
  onPick: (minutes: number) => void
  own?: number | null
  /** Another length would say something that isn't saved. */
  disabled?: boolean
}

/** How long it was: a tap saves. A length of its own stands first. */
export function MinuteChips({ keyOf, busy, onPick, own = null, disabled = false }: MinutesProps) {
  const choices = own === null ? MINUTES : [own, ...MINUTES.filter((minutes) => minutes !== own)]
  return (
    <ChipRow>
      {choices.map((minutes) => (
        <Chip
          key={minutes}
          once
          icon="time-outline"
          label={`${minutes} min`}
          saving={busy.includes(keyOf(minutes))}
          selected={minutes === own}
          disabled={disabled && !busy.includes(keyOf(minutes))}
          onPress={() => onPick(minutes)}
        />
      ))}
    </ChipRow>
  )
}

const styles = StyleSheet.create({
  section: { gap: 10 },
})
