import type { Ref } from 'react'
import { Pressable as PlatformPressable, type PressableInstance, type PressableProps } from 'react-native'

export type Reach = number | { x: number; y: number }

export type Props = Omit<PressableProps, 'hitSlop' | 'ref'> & {
  /** How far the touch area reaches beyond the edge. */
  reach?: Reach
  ref?: Ref<PressableInstance>
}

/** What every control stands on: it can be touched a little beyond its edge, and reached and pressed by keyboard. */
export function Pressable({ reach = 0, ...rest }: Props) {
  const { x, y } = typeof reach === 'number' ? { x: reach, y: reach } : reach
  return <PlatformPressable {...rest} hitSlop={{ left: x, right: x, top: y, bottom: y }} />
}
