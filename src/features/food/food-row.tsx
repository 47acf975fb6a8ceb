import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select, tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'

type RowProps = {
  start: ReactNode
  name: string
  line: string
  /** Picks the food; without it the row only tells. */
  onPress?: () => void
  end?: ReactNode
}

/** A food in a list, or the one that was picked. */
export function FoodRow({ start, name, line, onPress, end }: RowProps) {
  const look = useNotebook()
  return (
    <View style={styles.row}>
      <Pressable
        role={onPress && 'button'}
        disabled={!onPress}
        onPress={() => {
          tap()
          onPress?.()
        }}
        style={({ pressed }) => [styles.food, pressed && styles.pressed]}
      >
        {start}
        <View style={styles.words}>
          <Text numberOfLines={2} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
            {name}
          </Text>
          {/* A figure and its unit stay on one line. */}
          {!!line && <Soft size={13} text={line.replace(/(\d) (?=\S)/g, '$1\u00a0')} />}
        </View>
      </Pressable>
      {end}
    </View>
  )
}

type ButtonProps = { icon: IconName; color?: string; label: string; busy?: boolean; onPress: () => void }

/** What else can be done with the food of a row, at its end. */
export function RowButton({ icon, color, label, busy = false, onPress }: ButtonProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={busy}
      onPress={() => {
        select()
        onPress()
      }}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={look.inkSoft} />
      ) : (
        <Icon name={icon} size={20} color={color ?? look.inkFaint} />
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  food: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
  // Its glyph ends where the card's texts do.
  button: {
    width: 44,
    height: 44,
    marginVertical: -4,
    marginRight: -12,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
