import {
  estimateKcal,
  formatDuration,
  formatKm,
  formatPace,
  haversine,
  isUsable,
  paceMinPerKm,
  segmentMetres,
  type WalkFix,
} from './geometry'
import { buildMapView, chooseZoom, scaleBar } from './map'
import { boundsOf, packRoute, pathD, projectToBox, simplify, unpackRoute } from './route'
import { follow, NO_TRACK } from './track'

const METRE = 360 / (12_742_017.6 * Math.PI)
/** A fix so many metres north of a place. */
const north = (metres: number, accuracy: number | null = 8): WalkFix => ({
  lat: 51.5 + metres * METRE,
  lon: -0.12,
  accuracy,
  t: 0,
})
const walked = (...fixes: WalkFix[]) => fixes.reduce((track, fix) => follow(track, fix), NO_TRACK)

test('only good fixes count, and only moves that somebody on foot can make', () => {
  expect([null, 30, 30.1].map((accuracy) => isUsable(north(0, accuracy)))).toEqual([true, true, false])
  expect(isUsable({ lat: Number.NaN, lon: 0 })).toBe(false)
  const steps = [3.9, 4.01, 199.9, 200.5].map((metres) => Math.round(segmentMetres(north(0), north(metres))))
  expect(steps).toEqual([0, 4, 200, 0])
  expect(segmentMetres(north(0, 45), north(50))).toBe(0)
})

test('a walk begins at its first good fix, adds up small steps and passes over a stray one', () => {
  const metres = (...fixes: WalkFix[]) => Math.round(walked(...fixes).metres)
  expect(metres(north(0, 45), north(100), north(110))).toBe(10)
  expect(metres(north(0), north(3), north(6))).toBe(6)
  const stray = walked(north(0), north(250), north(20))
  expect([Math.round(stray.metres), stray.points.length]).toEqual([20, 2])
})

test('past a tunnel the walk goes on from the other side, and the gap adds nothing', () => {
  const through = walked(north(0), north(50), north(900), north(910), north(920), north(930), north(950))
  expect(Math.round(through.metres)).toBe(50 + 50)
  expect(through.points).toHaveLength(7)
  // Fixes that don't agree are no place.
  expect(Math.round(walked(north(0), north(900), north(1900), north(2900), north(3900)).metres)).toBe(0)
})

test('distances, times and paces as they are written', () => {
  expect([0, 3420, 9999, 10_000, 42_195].map(formatKm)).toEqual(['0.00', '3.42', '10.00', '10.0', '42.2'])
  const times = [-5000, 59_999, 423_000, 3_600_000, 3_909_000].map(formatDuration)
  expect(times).toEqual(['0:00', '0:59', '7:03', '1:00:00', '1:05:09'])
  expect([paceMinPerKm(199, 600_000), paceMinPerKm(250, 900_000), paceMinPerKm(1000, 330_000)]).toEqual([
    null,
    null,
    5.5,
  ])
  expect([null, 5.5, 5.9917, 10].map(formatPace)).toEqual(['—', '5:30 /km', '6:00 /km', '10:00 /km'])
  expect([estimateKcal(5000, 70), estimateKcal(5000, null), estimateKcal(0, 70)]).toEqual([175, null, null])
})

test('a route keeps its ends and at most 500 points, and is read back whatever was stored', () => {
  const points = Array.from({ length: 1000 }, (_, at) => ({ lat: at / 100, lon: 0 }))
  const packed = packRoute(points)
  expect([packed.length, packed[0], packed[1], packed.at(-1)]).toEqual([500, [0, 0], [0.02, 0], [9.99, 0]])
  expect(packRoute([{ lat: 51.50000049, lon: -0.1234565 }])).toEqual([[51.5, -0.123456]])
  expect([null, 'route', {}].flatMap(unpackRoute)).toEqual([])
  expect(unpackRoute([[51.5, -0.12], [91, 0], ['51.6', '-0.1'], [3], ['x', 1]])).toEqual([
    { lat: 51.5, lon: -0.12 },
    { lat: 51.6, lon: -0.1 },
  ])
  expect(boundsOf([{ lat: Number.NaN, lon: 1 }])).toBeNull()
})

test('a route is drawn in the middle of its box, with only the points that shape it', () => {
  const spot = { lat: 51.5, lon: -0.12 }
  expect(projectToBox([spot, spot], 56, 40)).toEqual([
    { x: 28, y: 20 },
    { x: 28, y: 20 },
  ])
  const [low, high] = projectToBox([spot, { lat: 51.6, lon: -0.12 }], 56, 56, 5)
  expect([low, high].map((point) => [point?.x, Math.round(point?.y ?? 0)])).toEqual([
    [28, 51],
    [28, 5],
  ])
  const at = (x: number, y: number) => ({ x, y })
  expect(simplify([at(0, 0), at(5, 0.5), at(10, 0), at(10, 10)])).toEqual([at(0, 0), at(10, 0), at(10, 10)])
  expect(simplify([at(0, 0), at(9, 0), at(9, 9), at(0, 0)])).toHaveLength(4)
  expect([pathD([]), pathD([at(3, 4.567)]), pathD([at(0, 0), at(10.5, 2)])]).toEqual(['', 'M 3 4.57', 'M 0 0 L 10.5 2'])
})

test('a map shows the whole route as near as it fits, also over the edge of the world', () => {
  const spot = { minLat: 51.5, maxLat: 51.5, minLon: 0, maxLon: 0 }
  expect(chooseZoom(spot, 339, 240)).toBe(17)
  expect(chooseZoom({ ...spot, maxLat: 51.509, maxLon: 0.0288 }, 339, 240)).toBe(13)
  const view = buildMapView([{ lat: 0, lon: 179.9999 }], 300, 200)
  const [x, y] = [...new Set(view?.tiles.map((tile) => tile.x))]
  expect([x, y]).toEqual([2 ** 17 - 1, 0])
  expect(view?.project({ lat: 0, lon: 179.9999 })).toEqual({ x: 150, y: 100 })
  expect(buildMapView([], 300, 200)).toBeNull()
  const bars = [scaleBar(0, 17), scaleBar(51.5, 15)].map(({ metres, px }) => [metres, Math.round(px)])
  expect(bars).toEqual([
    [100, 84],
    [200, 67],
  ])
  expect(Math.round(haversine({ lat: 0, lon: 0 }, { lat: 0, lon: 1 }))).toBe(111_195)
})
