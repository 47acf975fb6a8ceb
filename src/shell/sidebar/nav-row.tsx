import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

type Props = {
  label: string
  sub: string
  icon: IconName
  onPress: () => void
  pinned?: boolean
  onHold?: () => void
  holdLabel?: string
}

/** A link of the sidebar: what it is called, and what is there. */
export function NavRow({ label, sub, icon, onPress, pinned, onHold, holdLabel }: Props) {
  const palette = useTheme()
  const { raised } = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={`${label}, ${sub}`}
      accessibilityActions={onHold && holdLabel ? [{ name: 'longpress', label: holdLabel }] : undefined}
      onAccessibilityAction={onHold}
      onPress={onPress}
      onLongPress={onHold}
      delayLongPress={380}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: raised }]}
    >
      <View style={[styles.tile, { backgroundColor: palette.bg, borderColor: palette.border }]}>
        <Icon name={icon} size={18} color={palette.inkMid} />
      </View>
      <View style={styles.words}>
        <View style={styles.first}>
          <Text numberOfLines={1} style={[styles.label, { color: palette.ink }]}>
            {label}
          </Text>
          <Icon name={pinned ? 'pin' : 'chevron-forward'} size={15} color={palette.inkFaint} />
        </View>
        <Text numberOfLines={2} style={[styles.sub, { color: palette.inkMid }]}>
          {sub}
        </Text>
      </View>
    </Pressable>
  )
}

export function RowLine() {
  const { border } = useTheme()
  return <View style={[styles.line, { backgroundColor: border }]} />
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 13,
    minHeight: 56,
    paddingHorizontal: 18,
    paddingVertical: 9,
  },
  tile: { width: 36, height: 36, borderWidth: 1, borderRadius: 11, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, gap: 1 },
  // The sign stands beside the label alone: the line below needs the whole width.
  first: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  label: { flex: 1, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  sub: { fontSize: 12, lineHeight: 16 },
  line: { height: 1, marginLeft: 67, marginRight: 18 },
})
