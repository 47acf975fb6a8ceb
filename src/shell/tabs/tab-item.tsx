import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { Icon, type IconName } from '@/ui/icon'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

type Props = {
  title: string
  icon: IconName
  outline: IconName
  focused: boolean
  label: string
  hint?: string
  onPress: () => void
  onLongPress: () => void
}

/** One tab: a focused one shows its filled glyph, a little larger and higher. */
export function TabItem({ title, icon, outline, focused, label, hint, onPress, onLongPress }: Props) {
  const palette = useTheme()
  const lift = useSharedValue(focused ? 1 : 0)

  useEffect(() => {
    lift.set(withTiming(focused ? 1 : 0, timing(DUR.base, EASE.move)))
  }, [focused, lift])

  const raised = useAnimatedStyle(() => ({
    transform: [{ translateY: -1.5 * lift.get() }, { scale: 1 + 0.06 * lift.get() }],
  }))
  const fadingOut = useAnimatedStyle(() => ({ opacity: 1 - lift.get() }))
  const fadingIn = useAnimatedStyle(() => ({ opacity: lift.get() }))

  return (
    <Pressable
      role="tab"
      aria-selected={focused}
      aria-label={label}
      accessibilityHint={hint}
      onPress={onPress}
      onLongPress={onLongPress}
      android_ripple={{ color: palette.border, borderless: true, radius: 30 }}
      style={styles.tab}
    >
      <Animated.View style={raised}>
        <Animated.View style={fadingOut}>
          <Icon name={outline} size={25} color={palette.inkFaint} />
        </Animated.View>
        <Animated.View style={[styles.over, fadingIn]}>
          <Icon name={icon} size={25} color={palette.ink} />
        </Animated.View>
      </Animated.View>
      <View style={styles.title}>
        <Text
          numberOfLines={1}
          maxFontSizeMultiplier={1.3}
          style={[styles.text, focused ? [styles.focused, { color: palette.ink }] : { color: palette.inkFaint }]}
        >
          {title}
        </Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  tab: { flex: 1, alignItems: 'center', paddingTop: 5 },
  over: { position: 'absolute', top: 0, left: 0 },
  title: { alignSelf: 'stretch', marginTop: 2 },
  text: { fontSize: 11, lineHeight: 14, fontWeight: '500', textAlign: 'center' },
  focused: { fontWeight: '700' },
})
