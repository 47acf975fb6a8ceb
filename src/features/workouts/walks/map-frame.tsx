import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { MapView } from './map'
import { MapTiles, useTiles } from './map-tiles'

type Props = {
  width: number
  height: number
  view: MapView | null
  /** What the map shows, for a screen reader. */
  label: string
  /** Laid over the ground: lines and dots. */
  drawing: ReactNode
  /** Said in the middle while there is nothing to draw. */
  empty: string | null
  /** Said over the drawing when no ground can be had. */
  offline: string
  /** Stands at the lower left, where there is ground. */
  scale?: ReactNode
}

/** A map's ground with something drawn on it. The drawing needs no network. */
export function MapFrame({ width, height, view, label, drawing, empty, offline, scale }: Props) {
  const look = useNotebook()
  const ground = useTiles(view)
  const message = empty ?? (ground.offline ? offline : null)
  return (
    <View
      role="img"
      aria-label={label}
      style={[styles.box, { width, height, backgroundColor: look.raised, borderColor: look.line }]}
    >
      <MapTiles {...ground} />
      <Svg width={width} height={height} style={styles.over}>
        {drawing}
      </Svg>
      {!ground.offline && !empty && scale}
      {view && !ground.offline && <Text style={[face(look, 'medium', 10), styles.credit]}>© OpenStreetMap</Text>}
      {message && (
        <View style={[styles.middle, !empty && styles.below]}>
          <Text
            style={[face(look, 'medium', 13), styles.message, { color: look.inkSoft, backgroundColor: look.sheet }]}
          >
            {message}
          </Text>
        </View>
      )}
    </View>
  )
}

type LineProps = { d: string; color: string; width: number; opacity?: number }

export const Line = ({ d, color, width, opacity }: LineProps) => (
  <Path
    d={d}
    fill="none"
    stroke={color}
    strokeWidth={width}
    strokeOpacity={opacity}
    strokeLinecap="round"
    strokeLinejoin="round"
  />
)

const styles = StyleSheet.create({
  box: { borderRadius: 14, overflow: 'hidden' },
  over: { position: 'absolute', left: 0, top: 0 },
  credit: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    paddingHorizontal: 6,
    paddingVertical: 2,
    lineHeight: 13,
    color: '#1D2A23',
    backgroundColor: 'rgba(255,255,255,0.75)',
    borderTopLeftRadius: 8,
  },
  middle: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center', padding: 16 },
  // What is drawn stays in sight.
  below: { justifyContent: 'flex-end', padding: 10 },
  message: { textAlign: 'center', lineHeight: 18, paddingHorizontal: 12, paddingVertical: 6, borderRadius: 10 },
})
