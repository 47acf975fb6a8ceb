/*
 * Shows an exercise as a photo in a bordered box, or as an icon when there is no id or its first
 * picture failed to load. The start of the movement lies underneath, and the end fades in and out
 * above it for as long as the box is mounted. That second layer is left out when `moving` is off
 * or the device asks for reduced motion.
 */
import { Image } from 'expo-image'
import { useEffect, useState } from 'react'
import { type DimensionValue, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { PICTURE_FADE_MS } from '@/platform/picture-fade'
import { Icon } from '@/ui/icon'
import { photoUrls } from './library'

const REST = 1100
const CHANGE = { duration: 350, easing: Easing.inOut(Easing.ease) }

type Props = {
  /** The library's id of the exercise; without one an icon stands here. */
  id?: string | null
  size?: number
  width?: DimensionValue
  height?: number
  radius?: number
  /** Whether it goes to and fro between the start and the end of the movement. */
  moving?: boolean
  /** Which icon stands in. */
  bodyweight?: boolean
  /**
   * Without one the box is hidden from screen readers, which suits places where a button around it
   * already speaks.
   */
  label?: string
  style?: StyleProp<ViewStyle>
}

/** The picture of an exercise. */
export function ExercisePhoto({ id, size, width = size, height = size, radius = 12, moving = true, ...rest }: Props) {
  const { bodyweight = false, label, style } = rest
  const look = useNotebook()
  const still = useReducedMotion()
  // Keeps the id that failed instead of a flag: when a recycled row gets another exercise, its
  // picture is tried without any reset.
  const [failed, setFailed] = useState<string | null>(null)
  const shown = id && id !== failed ? id : null
  const colours = { borderColor: look.line, backgroundColor: look.raised }

  return (
    <View
      accessible={label !== undefined}
      role={label === undefined ? undefined : 'img'}
      aria-label={label}
      aria-hidden={label === undefined}
      style={[styles.box, colours, { width, height, borderRadius: radius }, style]}
    >
      {shown ? (
        <>
          <Photo url={photoUrls(shown)[0]} onError={() => setFailed(shown)} />
          {moving && !still && <EndPhoto key={shown} url={photoUrls(shown)[1]} />}
        </>
      ) : (
        <Icon
          name={bodyweight ? 'body-outline' : 'barbell-outline'}
          size={Math.min(40, Math.max(16, Math.round(0.4 * (height ?? 54))))}
          color={look.inkFaint}
        />
      )}
    </View>
  )
}

/**
 * `onError` also decides the fade. The end photo passes none: its opacity is animated already, and
 * if it fails to load the start simply stays visible. `recyclingKey` keeps a reused view from
 * showing the former exercise until the new picture arrives.
 */
const Photo = ({ url, onError }: { url: string; onError?: () => void }) => (
  <Image
    source={{ uri: url }}
    recyclingKey={url}
    cachePolicy="disk"
    contentFit="cover"
    transition={onError ? PICTURE_FADE_MS : 0}
    accessible={false}
    onError={onError}
    style={StyleSheet.absoluteFill}
  />
)

/** Comes and goes over the start of the movement. */
function EndPhoto({ url }: { url: string }) {
  const opacity = useSharedValue(0)
  useEffect(() => {
    // One round takes 2900 ms: 1100 at rest, 350 fading in, 1100 at rest, 350 fading out. It ends
    // at 0, where it began, so the endless repeat has no jump.
    const cycle = withSequence(withDelay(REST, withTiming(1, CHANGE)), withDelay(REST, withTiming(0, CHANGE)))
    opacity.set(withRepeat(cycle, -1))
  }, [opacity])
  const shown = useAnimatedStyle(() => ({ opacity: opacity.get() }))
  return (
    <Animated.View style={[StyleSheet.absoluteFill, styles.over, shown]}>
      <Photo url={url} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden', borderWidth: 1 },
  over: { pointerEvents: 'none' },
})
