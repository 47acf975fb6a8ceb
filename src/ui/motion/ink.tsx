import { useEffect } from 'react'
import Animated, { useAnimatedProps, useSharedValue, withDelay, withTiming } from 'react-native-reanimated'
import { Path } from 'react-native-svg'
import { timing } from './tokens'

export const AnimatedPath = Animated.createAnimatedComponent(Path)

/** Small drawn marks in a box of 24 by 24, with the length of their line. */
export const MARKS = {
  tick: { d: 'M5 12.5 L9.5 17 L19 7.5', length: 21 },
  leaf: { d: 'M5.5 18.5 C5.5 10.5 10.5 5.5 18.5 5.5 C18.5 13.5 13.5 18.5 5.5 18.5 Z M5.5 18.5 L12.5 11.5', length: 56 },
}

type Props = {
  mark: keyof typeof MARKS
  color: string
  width: number
  delay: number
  duration: number
  /** Drawn already, without the motion. */
  still?: boolean
}

/** A mark that is inked from its start to its end. */
export function InkedMark({ mark, color, width, delay, duration, still = false }: Props) {
  const { d, length } = MARKS[mark]
  const hidden = useSharedValue(still ? 0 : length)

  useEffect(() => {
    hidden.set(withDelay(delay, withTiming(0, timing(duration))))
  }, [hidden, delay, duration])

  const ink = useAnimatedProps(() => ({ strokeDashoffset: hidden.get() }))
  return (
    <AnimatedPath
      d={d}
      fill="none"
      stroke={color}
      strokeWidth={width}
      strokeLinecap="round"
      strokeLinejoin="round"
      strokeDasharray={[length, length]}
      animatedProps={ink}
    />
  )
}
