import { StyleSheet, View } from 'react-native'
import Svg from 'react-native-svg'
import { Icon } from '@/ui/icon'
import type { RoutePoint } from './geometry'
import { Line } from './map-frame'
import { pathD, projectToBox, simplify } from './route'

type Props = {
  /** Null while it isn't known yet. */
  fixes: RoutePoint[] | null
  size: number
  color: string
  faint: string
}

/** A walk's outline without a map, small enough for a row. */
export function RouteShape({ fixes, size, color, faint }: Props) {
  const d = fixes && fixes.length > 1 ? pathD(simplify(projectToBox(fixes, size, size, 5), 0.8)) : ''
  return (
    <View aria-hidden style={[styles.frame, { width: size, height: size, borderColor: faint }]}>
      {d ? (
        <Svg width={size} height={size} style={styles.lines}>
          <Line d={d} color={color} width={2} />
        </Svg>
      ) : (
        fixes && <Icon name="walk-outline" size={size * 0.42} color={color} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { borderWidth: 1, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  // Over the frame, whose line takes a pixel of the room inside.
  lines: { position: 'absolute', left: -1, top: -1 },
})
