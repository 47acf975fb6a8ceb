import { useContext } from 'react'
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Once } from '@/ui/double-taps'
import { useShutsForm } from '@/ui/fields-shut'
import { AtPageEnd } from '@/ui/foot'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Gliding } from '@/ui/motion/gliding'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

const SHADOW = 2
const REGULAR = { radius: 12, across: 18, down: 11, label: 15, line: 20, glyph: 16, reach: 0 }
const SMALL = { radius: 10, across: 12, down: 7, label: 13, line: 17, glyph: 14, reach: 5 }

type Props = Once & {
  label: string
  /** For a screen reader, where the words alone don't say enough. */
  spoken?: string
  onPress: () => void
  icon?: IconName
  loading?: boolean
  disabled?: boolean
  /** Looks as if it were, and says what is missing when it is pressed. */
  dimmed?: boolean
  small?: boolean
  /** Ends a form within a page: it is as wide as the fields above it. */
  wide?: boolean
  /** For the outer wrapper: margins, or a place in its row. */
  style?: StyleProp<ViewStyle>
}

/** The one primary action of a card or screen: an amber button that sinks into its printed shadow. */
export function PrintedButton({
  label,
  spoken = label,
  onPress,
  icon,
  loading = false,
  disabled = false,
  dimmed = false,
  small,
  wide = false,
  style,
  once,
}: Props) {
  const look = useNotebook()
  const size = small ? SMALL : REGULAR
  const off = (disabled || dimmed) && !loading
  useShutsForm(loading)
  const atEnd = useContext(AtPageEnd)
  const isWhole = wide || (atEnd && !small)
  const ink = off ? look.inkFaint : look.amberInk

  const sink = useSharedValue(0)
  const sunk = useAnimatedStyle(() => ({
    transform: [{ translateX: SHADOW * sink.get() }, { translateY: SHADOW * sink.get() }],
  }))

  return (
    <Gliding style={[styles.wrapper, isWhole && styles.whole, style]}>
      <Pressable
        role="button"
        aria-label={spoken}
        aria-busy={loading}
        aria-disabled={loading || disabled}
        disabled={loading || disabled}
        hitSlop={{ top: size.reach, bottom: size.reach }}
        once={once}
        onPressIn={() => sink.set(withTiming(1, timing(DUR.press, EASE.in)))}
        onPressOut={() => sink.set(withTiming(0, timing(DUR.quick, EASE.out)))}
        onPress={() => {
          tap()
          onPress()
        }}
        style={[styles.room, { borderRadius: size.radius }, off && isWhole && styles.flat]}
      >
        {!off && <View style={[styles.shadow, { backgroundColor: look.press, borderRadius: size.radius }]} />}
        <Animated.View
          style={[
            styles.face,
            {
              backgroundColor: off ? look.raised : look.amber,
              borderColor: off ? look.lineStrong : look.press,
              borderRadius: size.radius,
              paddingHorizontal: size.across,
              paddingVertical: size.down,
            },
            sunk,
          ]}
        >
          {/* While busy the words keep their room, so that nothing around the button jumps. */}
          <View style={[styles.content, icon === 'arrow-forward' && styles.onwards, loading && styles.hidden]}>
            {icon && <Icon name={icon} size={size.glyph} color={ink} />}
            <Text
              style={face(look, 'semibold', size.label, {
                ...styles.label,
                color: ink,
                lineHeight: size.line,
                textAlign: icon ? 'left' : 'center',
              })}
            >
              {label}
            </Text>
          </View>
          {loading && <ActivityIndicator size="small" color={look.amberInk} style={StyleSheet.absoluteFill} />}
        </Animated.View>
      </Pressable>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  wrapper: { alignSelf: 'flex-start', maxWidth: '100%' },
  whole: { alignSelf: 'stretch', justifyContent: 'center' },
  room: { paddingRight: SHADOW, paddingBottom: SHADOW },
  // Without its shadow it still ends where the fields do.
  flat: { paddingRight: 0 },
  shadow: { position: 'absolute', left: SHADOW, top: SHADOW, right: 0, bottom: 0 },
  face: { borderWidth: 1.5, justifyContent: 'center' },
  content: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 7 },
  // An arrow stands on the side to which it points.
  onwards: { flexDirection: 'row-reverse' },
  hidden: { opacity: 0 },
  label: { flexShrink: 1 },
})
