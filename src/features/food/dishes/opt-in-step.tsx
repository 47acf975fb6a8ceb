import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { hasFigure, PK_DISHES } from './dish-table'

const LINES = [
  'We send this one photo to our AI helper. It names the dishes and guesses how much is on the plate.',
  `You check every guess.${PK_DISHES.some(hasFigure) ? ' The calories come from our own food table, not from the AI.' : ''}`,
  'The photo is sent without where it was taken; only your time zone goes with it, for the daily limit. Our AI provider may keep the photo for up to 30 days to check for misuse and does not train on it.',
  'Please keep faces and other people out of the frame.',
]

/** Says what happens to the photo, before one is ever sent. */
export const OptInStep = () => (
  <View style={styles.lines}>
    <SheetTitle text="Name the dishes from this photo?" />
    {LINES.map((line) => (
      <Soft key={line} text={line} />
    ))}
  </View>
)

export function AdultBox({ on, onToggle }: { on: boolean; onToggle: () => void }) {
  const look = useNotebook()
  return (
    <Pressable
      role="checkbox"
      aria-checked={on}
      onPress={() => {
        select()
        onToggle()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View
        style={[
          styles.box,
          on ? { backgroundColor: look.ink, borderColor: look.ink } : { borderColor: look.lineStrong },
        ]}
      >
        {on && <Icon name="checkmark" size={16} color={look.page} />}
      </View>
      <Text style={face(look, 'medium', 15, styles.label)}>I am 18 or older</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  lines: { gap: 12 },
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 8 },
  pressed: { opacity: 0.7 },
  box: { width: 24, height: 24, borderWidth: 1.5, borderRadius: 7, alignItems: 'center', justifyContent: 'center' },
  label: { flex: 1, lineHeight: 21 },
})
