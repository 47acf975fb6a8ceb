import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { COPY } from '../todo-texts'

type Props = { label: string; icon: IconName; guess: boolean; onPress: () => void; onTakeOff: () => void }

/** What was read from typed words: a press changes it, its × leaves the words unread. */
export function WordChip({ label, icon, guess, onPress, onTakeOff }: Props) {
  const look = useNotebook()
  const felt = (act: () => void) => () => {
    select()
    act()
  }
  return (
    <View style={styles.row}>
      <View style={[styles.pill, { backgroundColor: look.ink }]}>
        <Pressable
          role="button"
          aria-label={label}
          accessibilityHint={COPY.change}
          hitSlop={{ top: 6, bottom: 6, left: 6 }}
          onPress={felt(onPress)}
          style={({ pressed }) => [styles.words, pressed && styles.pressed]}
        >
          <Icon name={icon} size={13} color={look.page} />
          <Text style={face(look, 'bold', 13, { flexShrink: 1, lineHeight: 17, color: look.page })}>{label}</Text>
        </Pressable>
        <Pressable
          role="button"
          aria-label={`${COPY.takeOff} ${label}`}
          hitSlop={{ top: 6, bottom: 6, right: 6 }}
          onPress={felt(onTakeOff)}
          style={({ pressed }) => [styles.off, pressed && styles.pressed]}
        >
          <Icon name="close" size={15} color={look.page} />
        </Pressable>
      </View>
      {guess && (
        <Text style={face(look, 'medium', 13, { color: look.amberText, flexShrink: 0, lineHeight: 18 })}>
          {COPY.notSure}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 8 },
  pill: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', borderRadius: 999 },
  words: {
    flexShrink: 1,
    minHeight: 34,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingLeft: 13,
    paddingRight: 4,
  },
  off: { minWidth: 38, minHeight: 34, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
