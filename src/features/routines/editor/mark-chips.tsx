import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { EmojiPicker } from '@/ui/emoji-kit'
import { select } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { Chip, ChipRow, SheetTitle } from '@/ui/screen-kit'
import { RoutineMark } from '../marks'

const MARKS = ['☀️', '🌅', '🌙', '✨', '🧴', '🧘', '📖', '🏃', '☕', '💧', '🛁', '🌿']

type Props = { chosen: string | null; onChoose: (emoji: string | null) => void }

/** A routine's sign: one of a few, or any emoji. */
export function MarkChips({ chosen, onChoose }: Props) {
  const [open, setOpen] = useState(false)
  const marks = chosen && !MARKS.includes(chosen) ? [chosen, ...MARKS] : MARKS
  return (
    <>
      <ChipRow style={styles.marks}>
        {marks.map((emoji) => (
          <MarkChip
            key={emoji}
            emoji={emoji}
            selected={emoji === chosen}
            onPress={() => onChoose(emoji === chosen ? null : emoji)}
          />
        ))}
        <Chip label="More" onPress={() => setOpen(true)} />
      </ChipRow>
      <Sheet visible={open} onClose={() => setOpen(false)} style={styles.sheet}>
        <SheetTitle text="Pick an emoji" />
        <EmojiPicker
          initialCategory="nature"
          onPick={(emoji) => {
            setOpen(false)
            onChoose(emoji)
          }}
        />
      </Sheet>
    </>
  )
}

function MarkChip({ emoji, selected, onPress }: { emoji: string; selected: boolean; onPress: () => void }) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={emoji}
      aria-selected={selected}
      hitSlop={4}
      onPress={() => {
        select()
        onPress()
      }}
      style={({ pressed }) => [
        styles.mark,
        selected
          ? { backgroundColor: look.ink, borderColor: look.ink }
          : { backgroundColor: look.sheet, borderColor: look.lineStrong },
        pressed && styles.pressed,
      ]}
    >
      <RoutineMark emoji={emoji} size={17} color={selected ? look.page : look.ink} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  marks: { gap: 7 },
  mark: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 18 },
  pressed: { opacity: 0.7 },
  sheet: { gap: 14 },
})
