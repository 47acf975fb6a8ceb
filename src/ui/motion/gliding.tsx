import { type ComponentProps, useContext } from 'react'
import type { View } from 'react-native'
import Animated from 'react-native-reanimated'
import { RecycledRow } from '@/ui/recycled-row'
import { settle } from './tokens'

export type GlidingProps = ComponentProps<typeof View> &
  Pick<ComponentProps<typeof Animated.View>, 'entering' | 'exiting'>

/**
 * Glides to its new place when something above it appears, goes or changes height. Cards and section labels are such
 * views already; whatever else stands below a thing that changes is put into one.
 */
export function Gliding(props: GlidingProps) {
  return <Animated.View layout={useContext(RecycledRow) ? undefined : settle} {...props} />
}
