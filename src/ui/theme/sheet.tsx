import type { ReactNode } from 'react'
import { ActivityIndicator, type StyleProp, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { OnGround } from '@/ui/ground'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Sheet as SlidingSheet } from '@/ui/motion/bottom-sheet'
import { SheetBody } from '@/ui/motion/sheet-body'
import { Pressable } from '@/ui/pressable'

/** A plain card. */
export function Sheet({ children, style }: { children?: ReactNode; style?: StyleProp<ViewStyle> }) {
  const palette = useTheme()
  return (
    <View style={[styles.card, palette.shadow, { backgroundColor: palette.card, borderColor: palette.border }, style]}>
      <OnGround.Provider value="card">{children}</OnGround.Provider>
    </View>
  )
}

type BottomSheetProps = { visible: boolean; onClose: () => void; children?: ReactNode }

/** A bottom sheet that leaves more of the screen in view: its content scrolls sooner. */
export function BottomSheet({ visible, onClose, children }: BottomSheetProps) {
  const { height } = useWindowDimensions()
  return (
    <SlidingSheet bare visible={visible} onClose={onClose}>
      <SheetBody maxHeight={height * 0.78}>{children}</SheetBody>
    </SlidingSheet>
  )
}

type RowProps = {
  icon: IconName
  label: string
  hint?: string
  /** Without it the row only tells something. */
  onPress?: () => void
  danger?: boolean
  /** What it does is being written. */
  busy?: boolean
}

/** One choice of a menu. */
export function MenuRow({ icon, label, hint, onPress, danger = false, busy = false }: RowProps) {
  const palette = useTheme()
  const ink = danger ? palette.danger : palette.ink
  return (
    <Pressable
      role={onPress && 'button'}
      aria-busy={busy}
      disabled={!onPress || busy}
      onPress={() => {
        tap()
        onPress?.()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {busy ? <ActivityIndicator size={21} color={ink} /> : <Icon name={icon} size={21} color={ink} />}
      <View style={styles.words}>
        <Text style={[styles.label, { color: ink }]}>{label}</Text>
        {!!hint && <Text style={[styles.hint, { color: palette.inkMid }]}>{hint}</Text>}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 18, padding: 16, marginBottom: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, paddingVertical: 13 },
  pressed: { opacity: 0.6 },
  words: { flex: 1 },
  label: { fontSize: 15.5, lineHeight: 21 },
  hint: { fontSize: 12, lineHeight: 17 },
})
