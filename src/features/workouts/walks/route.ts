import type { RoutePoint } from './geometry'

/** A route as it is stored: pairs of latitude and longitude in the order of the walk. */
export type PackedRoute = [lat: number, lon: number][]
export type RouteBounds = { minLat: number; maxLat: number; minLon: number; maxLon: number }
/** A point of a drawing, to the right and downwards. */
export type PixelPoint = { x: number; y: number }

const MOST_POINTS = 500

const millionths = (degrees: number) => Math.round(degrees * 1_000_000) / 1_000_000
const packed = ({ lat, lon }: RoutePoint): PackedRoute[number] => [millionths(lat), millionths(lon)]

/** At most `cap` points, evenly taken from the whole walk. Its ends are always among them. */
export function packRoute(points: RoutePoint[], cap = MOST_POINTS): PackedRoute {
  if (points.length <= cap) return points.map(packed)
  const step = (points.length - 1) / (cap - 1)
  return Array.from({ length: cap }, (_, at) => points[Math.round(at * step)] as RoutePoint).map(packed)
}

const isWithin = (degrees: number, limit: number) => Number.isFinite(degrees) && Math.abs(degrees) <= limit

/** What can be read of a stored route. */
export function unpackRoute(stored: unknown): RoutePoint[] {
  if (!Array.isArray(stored)) return []
  return stored.flatMap((pair) => {
    if (!Array.isArray(pair) || pair.length < 2) return []
    const [lat, lon] = [Number(pair[0]), Number(pair[1])]
    return isWithin(lat, 90) && isWithin(lon, 180) ? { lat, lon } : []
  })
}

export function boundsOf(points: RoutePoint[]): RouteBounds | null {
  let bounds: RouteBounds | null = null
  for (const { lat, lon } of points) {
    if (!Number.isFinite(lat) || !Number.isFinite(lon)) continue
    bounds ??= { minLat: lat, maxLat: lat, minLon: lon, maxLon: lon }
    bounds.minLat = Math.min(bounds.minLat, lat)
    bounds.maxLat = Math.max(bounds.maxLat, lat)
    bounds.minLon = Math.min(bounds.minLon, lon)
    bounds.maxLon = Math.max(bounds.maxLon, lon)
  }
  return bounds
}

const NO_SPAN = 1e-9

/** Fits a route into a box, north up and in its middle. */
export function projectToBox(points: RoutePoint[], width: number, height: number, inset = 8): PixelPoint[] {
  const bounds = boundsOf(points)
  if (!bounds || width <= 0 || height <= 0) return []
  const { minLat, maxLat, minLon, maxLon } = bounds
  // A degree of longitude is shorter the farther one is from the equator.
  const shrink = Math.max(0.01, Math.cos((((minLat + maxLat) / 2) * Math.PI) / 180))
  const [wide, high] = [(maxLon - minLon) * shrink, maxLat - minLat]
  const across = wide > NO_SPAN ? Math.max(1, width - 2 * inset) / wide : Number.POSITIVE_INFINITY
  const down = high > NO_SPAN ? Math.max(1, height - 2 * inset) / high : Number.POSITIVE_INFINITY
  const scale = Math.min(across, down)
  const place = (span: number, at: number, room: number) =>
    span > NO_SPAN ? at * scale + (room - span * scale) / 2 : room / 2
  return points.map(({ lat, lon }) => ({
    x: place(wide, (lon - minLon) * shrink, width),
    y: place(high, maxLat - lat, height),
  }))
}

/** How far a point is from the nearest point of the line between two others. */
function distanceTo(p: PixelPoint, a: PixelPoint, b: PixelPoint): number {
  const [dx, dy] = [b.x - a.x, b.y - a.y]
  const length = dx * dx + dy * dy
  const along = length === 0 ? 0 : Math.min(1, Math.max(0, ((p.x - a.x) * dx + (p.y - a.y) * dy) / length))
  return Math.hypot(p.x - a.x - along * dx, p.y - a.y - along * dy)
}

/** Leaves out what moves the drawn line by no more than `tolerance` pixels (Douglas and Peucker). */
export function simplify(points: PixelPoint[], tolerance = 1.2): PixelPoint[] {
  if (points.length <= 2 || tolerance <= 0) return [...points]
  const end = points.length - 1
  const stays = new Set([0, end])
  const open: [number, number][] = [[0, end]]
  for (let pair = open.pop(); pair; pair = open.pop()) {
    const [from, to] = pair
    let [farthest, most] = [0, tolerance]
    for (let at = from + 1; at < to; at += 1) {
      const distance = distanceTo(points[at] as PixelPoint, points[from] as PixelPoint, points[to] as PixelPoint)
      if (distance > most) [farthest, most] = [at, distance]
    }
    if (farthest === 0) continue
    stays.add(farthest)
    open.push([from, farthest], [farthest, to])
  }
  return points.filter((_, at) => stays.has(at))
}

const cents = (n: number) => Math.round(n * 100) / 100

/** The line as an SVG path: "M 0 0 L 10.5 2". */
export const pathD = (points: PixelPoint[]): string =>
  points.map(({ x, y }, at) => `${at === 0 ? 'M' : 'L'} ${cents(x)} ${cents(y)}`).join(' ')
