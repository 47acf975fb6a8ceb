import { StyleSheet, View } from 'react-native'
import type { IconName } from '@/core/icon-name'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'

export type TrayItem = {
  key: string
  label: string
  icon?: IconName
  /** Stands where there is no icon. */
  word?: string
  onPress: () => void
}

/** The tray has left by then: two windows over each other would fight for the screen. */
const AFTER_MS = 300

type Props = { visible: boolean; onClose: () => void; items: readonly TrayItem[] }

/** What else can go into a chat. */
export function ChatTray({ visible, onClose, items }: Props) {
  const look = useNotebook()
  return (
    <Sheet visible={visible} onClose={onClose} label="Photo, file, poll and more">
      <View style={styles.grid}>
        {items.map(({ key, label, icon, word, onPress }) => (
          <Pressable
            key={key}
            role="button"
            aria-label={label}
            onPress={() => {
              tap()
              onClose()
              setTimeout(onPress, AFTER_MS)
            }}
            style={({ pressed }) => [styles.cell, pressed && styles.pressed]}
          >
            <View style={[styles.square, { backgroundColor: look.raised, borderColor: look.line }]}>
              {icon ? (
                <Icon name={icon} size={22} color={look.ink} />
              ) : (
                <Text maxFontSizeMultiplier={1.3} style={face(look, 'bold', 13)}>
                  {word}
                </Text>
              )}
            </View>
            <Text numberOfLines={2} style={face(look, 'regular', 12, styles.label)}>
              {label}
            </Text>
          </Pressable>
        ))}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 16 },
  cell: { width: '25%', alignItems: 'center', gap: 6, borderRadius: 12 },
  pressed: { opacity: 0.6 },
  square: { width: 50, height: 50, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 16 },
  label: { alignSelf: 'stretch', textAlign: 'center' },
})
