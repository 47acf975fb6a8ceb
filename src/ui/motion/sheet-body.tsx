import { type ComponentRef, type ReactNode, useRef } from 'react'
import { type ScrollViewProps, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTheme } from '@/core/look/theme'
import { FormFields, FormRoom } from '@/ui/fields-shut'
import { Foot, type FootProps } from '@/ui/foot'
import { ITS_OWN_PLACES } from './glides'
import { DUR, EASE, timing } from './tokens'

export type SheetBodyProps = FootProps & {
  children: ReactNode
  /** Laid over the content's own paddings. */
  style?: StyleProp<ViewStyle>
  /** What is being added at the content's end stays in view while it grows. */
  adding?: boolean
}

/** What scrolls in a sheet, and the foot below it. */
export function SheetBody({
  children,
  foot,
  error,
  style,
  adding = false,
  maxHeight,
  onScroll,
}: SheetBodyProps & { maxHeight?: number; onScroll?: ScrollViewProps['onScroll'] }) {
  const palette = useTheme()
  const { bottom } = useSafeAreaInsets()
  const { growing, measure } = useGrowing()
  const scroll = useRef<ComponentRef<typeof Animated.ScrollView>>(null)
  return (
    <FormRoom>
      <Animated.ScrollView
        ref={scroll}
        {...ITS_OWN_PLACES}
        onContentSizeChange={(_, height) => {
          measure(height)
          if (adding) scroll.current?.scrollToEnd({ animated: true })
        }}
        onScroll={onScroll}
        scrollEventThrottle={16}
        keyboardShouldPersistTaps="handled"
        style={[styles.body, { maxHeight }, growing]}
        contentContainerStyle={[styles.content, { paddingBottom: foot || error ? 16 : bottom + 20 }, style]}
      >
        <FormFields>{children}</FormFields>
      </Animated.ScrollView>
      <Foot
        foot={foot}
        error={error}
        style={[styles.foot, { borderTopColor: palette.border, paddingBottom: bottom + 14 }]}
      />
    </FormRoom>
  )
}

/** A sheet stands on the screen's bottom edge: it grows and shrinks with what it holds, little by little. */
function useGrowing() {
  const height = useSharedValue(0)
  const wanted = useRef(0)
  const growing = useAnimatedStyle(() => ({ height: height.get() || 'auto' }))
  const measure = (next: number) => {
    if (next === wanted.current || next === 0) return
    height.set(wanted.current === 0 ? next : withTiming(next, timing(DUR.base, EASE.move)))
    wanted.current = next
  }
  return { growing, measure }
}

const styles = StyleSheet.create({
  body: { flexGrow: 0, flexShrink: 1 },
  content: { paddingHorizontal: 20 },
  foot: { borderTopWidth: 1, paddingHorizontal: 20, paddingTop: 12 },
})
