import type { ReactNode } from 'react'
import { ScrollView, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTheme } from '@/core/look/theme'
import { Foot, type FootProps } from '@/ui/foot'

export type SheetBodyProps = FootProps & {
  children: ReactNode
  /** Laid over the content's own paddings. */
  style?: StyleProp<ViewStyle>
}

/** What scrolls in a sheet, and the foot below it. */
export function SheetBody({ children, foot, error, style, maxHeight }: SheetBodyProps & { maxHeight?: number }) {
  const palette = useTheme()
  const { bottom } = useSafeAreaInsets()
  return (
    <>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={[styles.body, { maxHeight }]}
        contentContainerStyle={[styles.content, { paddingBottom: foot || error ? 16 : bottom + 20 }, style]}
      >
        {children}
      </ScrollView>
      <Foot
        foot={foot}
        error={error}
        style={[styles.foot, { borderTopColor: palette.border, paddingBottom: bottom + 14 }]}
      />
    </>
  )
}

const styles = StyleSheet.create({
  body: { flexGrow: 0, flexShrink: 1 },
  content: { paddingHorizontal: 20 },
  foot: { borderTopWidth: 1, paddingHorizontal: 20, paddingTop: 12 },
})
