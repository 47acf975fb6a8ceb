import { useEffect, useRef } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated, {
  useAnimatedProps,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Path } from 'react-native-svg'
import { useNotebook } from '@/core/look/notebook'
import { t } from '@/core/look/texts'
import { Icon } from '@/ui/icon'
import { appear, DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

const AnimatedPath = Animated.createAnimatedComponent(Path)
const CHECK_LEN = 19

export type TickState = 'done' | 'skipped' | 'todo'

type Props = {
  state: TickState
  onPress: () => void
  onLongPress?: () => void
  /** What is ticked: the title of the habit, step or task. */
  label: string
  /** The press is being written. The box keeps its state until then, and takes no further press. */
  waiting?: boolean
}

const saying = (state: TickState) =>
  t(state === 'done' ? 'tick.done' : state === 'skipped' ? 'tick.skipped' : 'tick.notDone')

/** The check box. What a press means, and its haptic, is the caller's. */
export function TickBox({ state, onPress, onLongPress, label, waiting = false }: Props) {
  const look = useNotebook()
  const done = state === 'done'
  const { press, filled, drawn } = useTick(done)
  return (
    <Pressable
      role="checkbox"
      aria-label={label}
      aria-checked={done}
      aria-valuetext={saying(state)}
      aria-busy={waiting}
      disabled={waiting}
      hitSlop={8}
      onPress={onPress}
      onLongPress={onLongPress}
      onPressIn={press.hold}
      onPressOut={press.free}
      style={styles.round}
    >
      <Animated.View style={[styles.box, press.style]}>
        <View style={[styles.layer, styles.outline, { borderColor: look.lineStrong }]} />
        <Animated.View style={[styles.layer, { backgroundColor: look.ink }, filled]} />
        <Svg width={30} height={30} viewBox="0 0 30 30" style={[StyleSheet.absoluteFill, waiting && styles.hidden]}>
          <AnimatedPath
            d="M9 15.5 L13.5 20 L21.5 10.5"
            stroke={look.page}
            strokeWidth={2.6}
            strokeLinecap="round"
            strokeLinejoin="round"
            strokeDasharray={[CHECK_LEN, CHECK_LEN]}
            fill="none"
            animatedProps={drawn}
          />
        </Svg>
        {waiting && (
          <Animated.View entering={appear()} style={[styles.layer, styles.dash]}>
            <ActivityIndicator size={16} color={done ? look.page : look.inkSoft} />
          </Animated.View>
        )}
        {state === 'skipped' && !waiting && (
          <Animated.View entering={appear()} style={[styles.layer, styles.dash]}>
            <Icon name="remove" size={16} color={look.inkFaint} />
          </Animated.View>
        )}
      </Animated.View>
    </Pressable>
  )
}

/** Only a change of `done` moves: a box first drawn as done stands there ticked. */
function useTick(done: boolean) {
  const scale = useSharedValue(1)
  const fill = useSharedValue(done ? 1 : 0)
  const check = useSharedValue(done ? 1 : 0)
  const seen = useRef(done)

  useEffect(() => {
    if (seen.current === done) return
    seen.current = done
    if (done) {
      fill.set(withTiming(1, timing(DUR.quick + 40, EASE.out)))
      check.set(withDelay(110, withTiming(1, timing(260, EASE.out))))
    } else {
      fill.set(withTiming(0, timing(DUR.quick - 20, EASE.in)))
      check.set(withTiming(0, timing(90, EASE.in)))
    }
  }, [done, fill, check])

  return {
    press: {
      style: useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] })),
      hold: () => scale.set(withTiming(0.9, timing(DUR.press, EASE.in))),
      free: () => scale.set(withTiming(1, timing(DUR.quick, EASE.out))),
    },
    filled: useAnimatedStyle(() => ({ opacity: fill.get(), transform: [{ scale: 0.6 + 0.4 * fill.get() }] })),
    drawn: useAnimatedProps(() => ({ strokeDashoffset: CHECK_LEN * (1 - check.get()) })),
  }
}

const styles = StyleSheet.create({
  round: { borderRadius: 9 },
  box: { width: 30, height: 30 },
  layer: { position: 'absolute', left: 0, top: 0, width: 30, height: 30, borderRadius: 9 },
  outline: { borderWidth: 1.5 },
  hidden: { opacity: 0 },
  dash: { alignItems: 'center', justifyContent: 'center' },
})
