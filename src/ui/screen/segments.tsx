import { useEffect, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

const INSET = 3

type Props<Key extends string> = {
  options: readonly { key: Key; label: string }[]
  chosen: Key
  onChoose: (key: Key) => void
  /** What is chosen here, for a screen reader. */
  label?: string
  /** Tabs change what stands below them; they are drawn quieter than an answer in a form. */
  tabs?: boolean
  disabled?: boolean
  style?: StyleProp<ViewStyle>
}

/** A few choices side by side, of which one always holds. */
export function Segments<Key extends string>({
  options,
  chosen,
  onChoose,
  label,
  tabs = false,
  disabled = false,
  style,
}: Props<Key>) {
  const look = useNotebook()
  const [width, setWidth] = useState(0)
  return (
    <View
      role={tabs ? 'tablist' : 'radiogroup'}
      aria-label={label}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[styles.track, { backgroundColor: look.raised }, disabled && styles.off, style]}
    >
      {width > 0 && (
        <Marker
          width={width}
          count={options.length}
          place={options.findIndex(({ key }) => key === chosen)}
          tabs={tabs}
        />
      )}
      {options.map((option) => {
        const on = option.key === chosen
        const ink = !on ? look.inkSoft : tabs ? look.ink : look.page
        return (
          <Pressable
            key={option.key}
            role={tabs ? 'tab' : 'radio'}
            {...(tabs ? { 'aria-selected': on } : { 'aria-checked': on })}
            aria-disabled={disabled}
            disabled={disabled}
            hitSlop={{ top: 6, bottom: 6 }}
            onPress={() => {
              if (on) return
              select()
              onChoose(option.key)
            }}
            style={styles.segment}
          >
            <Text style={face(look, on && !tabs ? 'bold' : 'semibold', 13, { ...styles.words, color: ink })}>
              {option.label}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

type MarkerProps = { width: number; count: number; place: number; tabs: boolean }

/** Slides under the chosen one. */
function Marker({ width, count, place, tabs }: MarkerProps) {
  const look = useNotebook()
  const segment = (width - INSET * (count + 1)) / count
  const target = INSET + place * (segment + INSET)
  const left = useSharedValue(target)
  const wide = useSharedValue(segment)

  useEffect(() => {
    // Words in the page's colour can't be read until the ink is under them.
    const moved = timing(tabs ? DUR.calm : DUR.quick, EASE.move)
    left.set(withTiming(target, moved))
    wide.set(withTiming(segment, moved))
  }, [target, segment, tabs, left, wide])

  const slide = useAnimatedStyle(() => ({ width: wide.get(), transform: [{ translateX: left.get() }] }))
  if (place < 0) return null
  // What is chosen lies nearer: it is lighter than its track, by night too.
  const paper = [look.shadow, { backgroundColor: look.isNight ? look.lineStrong : look.sheet }]
  return <Animated.View style={[styles.marker, tabs ? paper : { backgroundColor: look.ink }, slide]} />
}

const styles = StyleSheet.create({
  track: { flexDirection: 'row', gap: INSET, padding: INSET, borderRadius: 12 },
  off: { opacity: 0.5 },
  segment: {
    flex: 1,
    minHeight: 32,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    paddingVertical: 5,
    borderRadius: 9,
  },
  words: { lineHeight: 18, textAlign: 'center' },
  marker: { position: 'absolute', left: 0, top: INSET, bottom: INSET, borderRadius: 9 },
})
