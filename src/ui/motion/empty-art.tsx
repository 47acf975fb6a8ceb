/*
 * Draws one of the pictures in `PICTURES` as if by hand. A single clock runs evenly through the
 * milliseconds of the whole drawing, and each stroke or dot works out its own progress from that
 * clock and its start time. This way the parts stay in step without a timer for each.
 */
import { useEffect } from 'react'
import Animated, {
  Easing,
  type SharedValue,
  useAnimatedProps,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Circle } from 'react-native-svg'
import { useNotebook } from '@/core/look/notebook'
import { type ArtKind, PICTURES } from './art-pictures'
import { AnimatedPath } from './ink'
import { pathLength } from './stroke-length'
import { timing } from './tokens'

export { ART_FOR_ICON, type ArtKind } from './art-pictures'

const AnimatedCircle = Animated.createAnimatedComponent(Circle)

/** When the place-th stroke and a dot at a place start, and how long they take, in milliseconds. */
const STROKE = { each: 70, takes: 620 }
/**
 * Dots count their place among all elements: the one at place 7 starts at 520 + 40 × 7 = 800.
 */
const DOT = { from: 520, each: 40, takes: 260 }

/** A small picture that draws itself stroke by stroke. */
export function EmptyArt({ kind, width = 150 }: { kind: ArtKind; width?: number }) {
  const look = useNotebook()
  const inks = { i: look.inkSoft, f: look.lineStrong, a: look.amber }
  const clock = useSharedValue(0)
  const elements = PICTURES[kind]
  const strokes = elements.filter((element) => 'd' in element).length
  // Long enough for the last stroke and the last dot to finish. For `journal`, with seven strokes
  // among eight elements: the larger of 840 and 1040, plus 260, makes 1300.
  const total = Math.max(DOT.from + DOT.each * elements.length, STROKE.each * (strokes - 1) + STROKE.takes) + DOT.takes

  useEffect(() => {
    // Linear, because `eased` bends the time for each part; a curve here would bend it twice.
    clock.set(withTiming(total, { ...timing(total), easing: Easing.linear }))
  }, [clock, total])

  return (
    <Svg width={width} height={(width * 90) / 120} viewBox="0 0 120 90" aria-hidden>
      {elements.map((element, place) => {
        // With the kind in the key, another picture mounts new parts instead of reshaping the old
        // ones.
        const key = `${kind}${place}`
        if ('dot' in element) {
          return (
            <Dot key={key} at={element.dot} color={look.amber} starts={DOT.from + DOT.each * place} clock={clock} />
          )
        }
        const strokesBefore = elements.slice(0, place).filter((before) => 'd' in before).length
        const starts = STROKE.each * strokesBefore
        return <Stroke key={key} d={element.d} color={inks[element.tone]} starts={starts} clock={clock} />
      })}
    </Svg>
  )
}

/** How far something is that started at a time of the clock; quick at first, slow at its end. */
function eased(clock: number, starts: number, takes: number): number {
  'worklet'
  // Held between 0 and 1, so a part waits unseen before its start and stays whole after its end.
  const part = Math.min(1, Math.max(0, (clock - starts) / takes))
  // Half of the time gives 0.875 of the way.
  return 1 - (1 - part) ** 3
}

type Timed = { color: string; starts: number; clock: SharedValue<number> }

function Stroke({ d, color, starts, clock }: Timed & { d: string }) {
  // One dash as long as the path, shifted by its whole length, hides the stroke; as the shift
  // shrinks to 0, the line appears from its beginning.
  const length = pathLength(d)
  const takes = STROKE.takes
  const ink = useAnimatedProps(() => ({ strokeDashoffset: length * (1 - eased(clock.get(), starts, takes)) }))
  return (
    <AnimatedPath
      d={d}
      fill="none"
      stroke={color}
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      strokeDasharray={[length, length]}
      animatedProps={ink}
    />
  )
}

/**
 * A dot has no line to draw, so it fades in where it stands.
 */
function Dot({ at: [cx, cy, r], color, starts, clock }: Timed & { at: readonly [number, number, number] }) {
  const takes = DOT.takes
  const glow = useAnimatedProps(() => ({ fillOpacity: eased(clock.get(), starts, takes) }))
  return <AnimatedCircle cx={cx} cy={cy} r={r} fill={color} animatedProps={glow} />
}
