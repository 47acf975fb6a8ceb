import { Children, type ComponentRef, type ReactNode, useRef } from 'react'
import { type LayoutChangeEvent, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { hasMouse } from '@/platform/pointer'
import { Gliding } from '@/ui/motion/gliding'

/** So much of what comes before the chosen one is in view, to show that there is more. */
const BEFORE = 90

type Props = {
  children: ReactNode
  /** The room between the row and the edge of what it stands on: 16 in a card, 18 on a page, 20 in a sheet. */
  edge?: number
  gap?: number
  /** The place of the chosen one: the row opens there. */
  chosen?: number
  label?: string
  /** For pictures with words below them: their tops stand on one line, however many words each has. */
  atTop?: boolean
}

/** A row that scrolls sideways, from one edge of its card to the other. */
export function ScrollRow({ children, edge = 16, gap = 8, chosen = -1, label, atTop = false }: Props) {
  const row = useRef<ComponentRef<typeof ScrollView>>(null)
  const placed = useRef(false)
  const show = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!placed.current) row.current?.scrollTo({ x: Math.max(0, nativeEvent.layout.x - BEFORE), animated: false })
    placed.current = true
  }
  return (
    <ScrollView
      ref={row}
      horizontal
      role={label ? 'group' : undefined}
      aria-label={label}
      showsHorizontalScrollIndicator={hasMouse}
      keyboardShouldPersistTaps="handled"
      style={[styles.strip, { marginHorizontal: -edge }]}
      contentContainerStyle={[styles.row, atTop && styles.atTop, { gap, paddingHorizontal: edge }]}
    >
      {Children.map(children, (child, place) => (
        <View onLayout={place === chosen ? show : undefined}>{child}</View>
      ))}
    </ScrollView>
  )
}

/** Chips beside each other, on as many lines as they need. */
export const ChipRow = ({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) => (
  <Gliding style={[styles.chips, style]}>{children}</Gliding>
)

const styles = StyleSheet.create({
  strip: { flexGrow: 0 },
  row: { paddingVertical: 4, alignItems: 'center' },
  atTop: { alignItems: 'flex-start' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
})
