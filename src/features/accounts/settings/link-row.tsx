/*
 * Draws one pressable row with a label and an icon at its end. The caller decides where it leads,
 * and the row adds the haptic tap and the dimming while pressed.
 */
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

/**
 * Without an icon the row shows a chevron. Rows that leave the app pass one of their own.
 */
type Props = { label: string; icon?: IconName; onPress: () => void }

/** Leads on from the settings: further into the app, or out of it. */
export function LinkRow({ label, icon = 'chevron-forward', onPress }: Props) {
  const look = useNotebook()
  return (
    <Pressable
      role="link"
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Text style={face(look, 'semibold', 15, { flex: 1, lineHeight: 21 })}>{label}</Text>
      <Icon name={icon} size={17} color={look.inkFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  pressed: { opacity: 0.6 },
})
