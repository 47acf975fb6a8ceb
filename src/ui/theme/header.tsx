import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { capitals } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { goBack } from '@/ui/screen/navigation'

type HeaderProps = {
  /** A small line above the title. */
  kicker?: string
  title: string
  subtitle?: string
  right?: ReactNode
  /** Without it the router goes back. */
  onBack?: () => void
}

export function ScreenHeader({ kicker, title, subtitle, right, onBack = () => goBack('/') }: HeaderProps) {
  const palette = useTheme()
  const { top } = useSafeAreaInsets()
  return (
    <View style={[styles.row, { paddingTop: top + 12 }]}>
      <Pressable
        role="button"
        aria-label="Back"
        hitSlop={12}
        onPress={() => {
          tap()
          onBack()
        }}
        style={[styles.back, { backgroundColor: palette.card, borderColor: palette.borderStrong }]}
      >
        <Icon name="chevron-back" size={20} color={palette.ink} />
      </Pressable>
      <View style={styles.words}>
        {!!kicker && <Text style={[styles.kicker, { color: palette.inkFaint }]}>{kicker}</Text>}
        <Text role="heading" aria-level={1} numberOfLines={2} style={[styles.title, { color: palette.ink }]}>
          {title}
        </Text>
        {!!subtitle && (
          <Text numberOfLines={2} style={[styles.subtitle, { color: palette.inkMid }]}>
            {subtitle}
          </Text>
        )}
      </View>
      {right}
    </View>
  )
}

type IconButtonProps = { icon: IconName; onPress: () => void; label: string }

export function IconButton({ icon, onPress, label }: IconButtonProps) {
  const palette = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={8}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.round, { backgroundColor: palette.card, borderColor: palette.borderStrong }]}
    >
      <Icon name={icon} size={19} color={palette.ink} />
    </Pressable>
  )
}

/** A section's label. */
export function Kicker({ children, style }: { children?: ReactNode; style?: StyleProp<ViewStyle> }) {
  const palette = useTheme()
  return (
    <View style={[styles.section, style]}>
      <Text role="heading" aria-level={2} style={[styles.kicker, { color: palette.inkFaint }]}>
        {children}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16, paddingBottom: 14 },
  back: {
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 12,
  },
  round: {
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 19,
  },
  words: { flex: 1 },
  kicker: { fontSize: 11, lineHeight: 15, fontWeight: '600', letterSpacing: 1.2, textTransform: capitals },
  title: { fontSize: 24, lineHeight: 29, fontWeight: '700', letterSpacing: -0.5 },
  subtitle: { fontSize: 13, lineHeight: 18, marginTop: 1 },
  section: { marginBottom: 8, marginLeft: 2 },
})
