import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { type Pin, pinLine } from './pins'

type Props = {
  /** Of the channel that is open, the latest first. */
  pins: readonly Pin[]
  nameOf: (userId: string | null) => string
  onJump: (id: string) => void
  onOpenList: () => void
}

/** Above a channel: what is pinned in it. Each press leads to one and goes on to the next. */
export function PinnedBar({ pins, nameOf, onJump, onOpenList }: Props) {
  const look = useNotebook()
  const [at, setAt] = useState(0)
  if (at > 0 && at >= pins.length) setAt(0)
  const pin = pins[at]
  if (!pin) return null
  return (
    <View style={[styles.bar, { backgroundColor: look.sheet, borderColor: look.line }]}>
      <Pressable
        role="button"
        aria-label={`Pinned: ${pinLine(pin)}, ${nameOf(pin.userId)}`}
        onPress={() => {
          tap()
          onJump(pin.id)
          setAt((at + 1) % pins.length)
        }}
        style={({ pressed }) => [styles.pin, pressed && styles.pressed]}
      >
        <Icon name="pin" size={16} color={look.amberText} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={face(look, 'semibold', 12, { color: look.amberText, lineHeight: 16 })}>
            {`${pins.length > 1 ? `Pinned ${at + 1} of ${pins.length}` : 'Pinned'}\u00A0 ${nameOf(pin.userId)}`}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 13.5, { lineHeight: 18 })}>
            {pinLine(pin)}
          </Text>
        </View>
      </Pressable>
      <Pressable
        role="button"
        aria-label="All pinned messages"
        onPress={() => {
          tap()
          onOpenList()
        }}
        style={({ pressed }) => [styles.list, pressed && styles.pressed]}
      >
        <Icon name="list" size={20} color={look.inkSoft} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', borderBottomWidth: 1 },
  pin: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 48, paddingLeft: 18 },
  words: { flex: 1 },
  list: { width: 52, height: 48, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
