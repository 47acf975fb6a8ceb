import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { useReducedMotion } from 'react-native-reanimated'
import { Text } from '@/core/look/text'
import { DUR } from './tokens'

type Props = Omit<ComponentProps<typeof Text>, 'children'> & {
  value: number
  /** The number shown at first: `value` itself for one that shouldn't count. */
  from?: number
  duration?: number
  /** How a number is written: an amount, grouped digits, a percentage. */
  format?: (value: number) => string
}

/** No eye follows digits any faster, and a screen that still loads has use for the frames between. */
const STEP_MS = 50

/** The number a count has reached after a part of its time. */
export function countAt(start: number, value: number, part: number): number {
  if (part >= 1) return value
  return Math.round(start + (value - start) * (1 - (1 - part) ** 3))
}

/** A number that counts from the last one shown to the new one. A screen reader hears the new one at once. */
export function CountUp({ value, from = 0, duration = DUR.count, format = String, style, ...rest }: Props) {
  const still = useReducedMotion()
  const [drawn, setDrawn] = useState(still ? value : from)
  const last = useRef(drawn)

  useEffect(() => {
    const start = last.current
    if (Object.is(value, start)) return
    const counts = !still && duration > 0 && Number.isFinite(value) && Number.isFinite(start)
    const began = performance.now()
    let steps = 0
    let frame = 0
    const draw = () => {
      const past = performance.now() - began
      const part = counts ? past / duration : 1
      const next = countAt(start, value, part)
      if (next !== last.current && (part >= 1 || past > steps * STEP_MS)) {
        steps = Math.ceil(past / STEP_MS)
        last.current = next
        setDrawn(next)
      }
      if (part < 1) frame = requestAnimationFrame(draw)
    }
    frame = requestAnimationFrame(draw)
    return () => cancelAnimationFrame(frame)
  }, [value, still, duration])

  return (
    <Text aria-label={format(value)} {...rest} style={[{ fontVariant: ['tabular-nums'] }, style]}>
      {format(still ? value : drawn)}
    </Text>
  )
}
