import { useNotebook } from '@/core/look/notebook'
import type { RoutePoint } from './geometry'
import { buildMapView } from './map'
import { Line, MapFrame } from './map-frame'
import { pathD, simplify } from './route'

type Props = { routes: RoutePoint[][]; width: number; height: number }

/** Many walks on one map. */
export function RoutesMap({ routes, width, height }: Props) {
  const { amber } = useNotebook()
  const walked = routes.filter((route) => route.length > 1)
  const view = buildMapView(walked.flat(), width, height)
  const paths = view ? walked.map((route) => pathD(simplify(route.map(view.project)))) : []
  const lines = (color: string, wide: number) =>
    // Two walks along the same way look the same, and nothing else tells them apart here.
    [...new Set(paths)].map((d) => <Line key={`${color} ${d}`} d={d} color={color} width={wide} opacity={0.85} />)
  return (
    <MapFrame
      width={width}
      height={height}
      view={view}
      label={`The routes of ${walked.length} ${walked.length === 1 ? 'walk' : 'walks'} on a map`}
      empty={paths.length > 0 ? null : 'No routes recorded yet'}
      offline="Map tiles are offline, your routes are still saved"
      drawing={
        <>
          {lines('#FFFFFF', 5)}
          {lines(amber, 2.5)}
        </>
      }
    />
  )
}
