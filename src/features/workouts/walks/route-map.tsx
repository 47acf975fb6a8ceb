import { StyleSheet, View } from 'react-native'
import { Circle } from 'react-native-svg'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { RoutePoint } from './geometry'
import { buildMapView, scaleBar } from './map'
import { Line, MapFrame } from './map-frame'
import { pathD, simplify } from './route'

type Props = {
  /** In the order of the walk. */
  fixes: RoutePoint[]
  width: number
  height: number
  /** It is being walked. */
  live?: boolean
}

/** One walk's route on the map. */
export function RouteMap({ fixes, width, height, live = false }: Props) {
  const { amber } = useNotebook()
  const view = buildMapView(fixes, width, height)
  const points = view ? simplify(fixes.map(view.project)) : []
  const [first, last] = [points[0], points.at(-1)]
  const hasLine = points.length > 1
  const d = hasLine ? pathD(points) : ''
  return (
    <MapFrame
      width={width}
      height={height}
      view={view}
      label={hasLine ? 'The route on a map' : 'A map without a route'}
      empty={hasLine ? null : live ? 'Waiting for a clear signal' : 'No route recorded'}
      offline="Map tiles are offline, your route is still here"
      drawing={
        <>
          {hasLine && <Line d={d} color="#FFFFFF" width={7} opacity={0.9} />}
          {hasLine && <Line d={d} color={amber} width={4} />}
          {first && <Circle cx={first.x} cy={first.y} r={5.5} fill="#FFFFFF" stroke={amber} strokeWidth={2.5} />}
          {last && (
            <Circle cx={last.x} cy={last.y} r={live ? 7 : 5.5} fill={amber} stroke="#FFFFFF" strokeWidth={2.5} />
          )}
        </>
      }
      scale={view && <Scale lat={fixes[Math.floor(fixes.length / 2)]?.lat ?? 0} z={view.z} />}
    />
  )
}

function Scale({ lat, z }: { lat: number; z: number }) {
  const look = useNotebook()
  const { metres, px } = scaleBar(lat, z)
  const words = (
    <Text style={[face(look, 'bold', 11), styles.metres]}>
      {metres >= 1000 ? `${metres / 1000} km` : `${metres} m`}
    </Text>
  )
  return (
    <View style={styles.scale}>
      {/* One shadow alone is too faint for an outline on light ground. */}
      <View style={styles.under}>{words}</View>
      <View style={styles.under}>{words}</View>
      {words}
      <View style={[styles.bar, { width: px }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  scale: { position: 'absolute', left: 10, bottom: 10, gap: 3 },
  metres: {
    color: '#FFFFFF',
    lineHeight: 14,
    textShadowColor: '#000000',
    textShadowRadius: 2,
    textShadowOffset: { width: 0, height: 0 },
  },
  under: { position: 'absolute', left: 0, top: 0 },
  bar: { height: 3, borderRadius: 2, backgroundColor: '#FFFFFF', boxShadow: '0 0 0 1px rgba(0,0,0,0.8)' },
})
