/*
 * Offers the three theme modes as chips. The choice lives in useThemeMode and not here, so a press
 * calls setMode and the selected chip follows from the mode it gives back.
 */
import { StyleSheet } from 'react-native'
import { type ThemeMode, useThemeMode } from '@/core/look/theme'
import { Card, Chip } from '@/ui/notebook-kit'
import { ChipRow, SectionLabel } from '@/ui/screen-kit'

const LOOKS: { mode: ThemeMode; label: string }[] = [
  { mode: 'light', label: 'Light' },
  { mode: 'dark', label: 'Night' },
  { mode: 'system', label: "Phone's setting" },
]

export function LookCard() {
  // The chosen mode is compared, not the look that results: 'system' selects its own chip, whether
  // the phone is light or dark.
  const { mode: current, setMode } = useThemeMode()
  return (
    <>
      <SectionLabel text="Appearance" />
      <Card>
        <ChipRow>
          {LOOKS.map(({ mode, label }) => (
            <Chip
              key={mode}
              label={label}
              selected={mode === current}
              onPress={() => setMode(mode)}
              style={styles.look}
            />
          ))}
        </ChipRow>
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  look: { flexGrow: 1, minHeight: 40, justifyContent: 'center' },
})
