import { useContext } from 'react'
import { View } from 'react-native'
import Animated from 'react-native-reanimated'
import { RecycledRow } from '@/ui/recycled-row'
import { glides } from './glides'
import type { GlidingProps } from './gliding'

/** As on the phone. The browser's own layout transitions squeeze what they move, and miss most changes. */
export function Gliding(props: GlidingProps) {
  const ref = useContext(RecycledRow) ? undefined : glides
  if (props.entering || props.exiting) return <Animated.View ref={ref} {...props} />
  return <View ref={ref} {...props} />
}
