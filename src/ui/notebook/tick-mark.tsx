import { type ReactNode, useEffect, useRef } from 'react'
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

const AnimatedPath = Animated.createAnimatedComponent(Path)
const CHECK_LEN = 19
const BOX = 30

export type TickState = 'done' | 'skipped' | 'todo'

/** How a screen reader says a state. */
export const sayTick = (state: TickState) =>
  t(state === 'done' ? 'tick.done' : state === 'skipped' ? 'tick.skipped' : 'tick.notDone')

type Props = {
  state: TickState
  /** Being written: it keeps its state until then. */
  waiting?: boolean
  size?: number
  /** A ring in place of a box. */
  round?: boolean
  /** Of what is done, and of a skipped ring; ink unless said. */
  color?: string
  edge?: string
  /** What stands in it while it is open. */
  children?: ReactNode
}

/** The mark of what is done: filled, in both looks, with a tick in the colour of the page. */
export function TickMark({ state, waiting = false, size = BOX, round = false, color, edge, children }: Props) {
  const look = useNotebook()
  const done = state === 'done'
  const { filled, drawn } = useTick(done)
  const layer = { ...styles.layer, borderRadius: round ? size / 2 : size * 0.3 }
  const outline = {
    borderWidth: round ? 2.5 : 1.5,
    borderColor: (state === 'skipped' && color ? `${color}99` : edge) ?? look.lineStrong,
  }
  return (
    <View style={{ width: size, height: size }}>
      <View style={[layer, outline, styles.middle]}>{state === 'todo' && !waiting && children}</View>
      <Animated.View style={[layer, { backgroundColor: color ?? look.ink }, filled]} />
      <Svg width={size} height={size} viewBox="0 0 30 30" style={[StyleSheet.absoluteFill, waiting && styles.hidden]}>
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
        <Animated.View entering={appear()} style={[layer, styles.middle]}>
          <ActivityIndicator size={size * 0.53} color={done ? look.page : look.inkSoft} />
        </Animated.View>
      )}
      {state === 'skipped' && !waiting && (
        <Animated.View entering={appear()} style={[layer, styles.middle]}>
          <Icon name="remove" size={size * 0.53} color={color ?? look.inkFaint} />
        </Animated.View>
      )}
    </View>
  )
}

/** Only a change of `done` moves: a mark first drawn as done stands there ticked. */
function useTick(done: boolean) {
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
    filled: useAnimatedStyle(() => ({ opacity: fill.get(), transform: [{ scale: 0.6 + 0.4 * fill.get() }] })),
    drawn: useAnimatedProps(() => ({ strokeDashoffset: CHECK_LEN * (1 - check.get()) })),
  }
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', left: 0, top: 0, right: 0, bottom: 0 },
  hidden: { opacity: 0 },
  middle: { alignItems: 'center', justifyContent: 'center' },
})
