import { settings } from '@/core/settings'
import type { RoutePoint } from './geometry'
import { boundsOf, type PixelPoint, type RouteBounds } from './route'

// Maps are laid from square pictures in Web Mercator: at zoom z the world is 2^z of them wide and high.

export const TILE_SIZE = 256
/** The projection ends here, short of the poles. */
const MAX_LAT = 85.05112878
const EQUATOR_M = 40_075_016.686

/** A picture of the map, and where its corner lies in the view. */
export type MapTile = { x: number; y: number; z: number; left: number; top: number }
export type MapView = { z: number; tiles: MapTile[]; project: (point: RoutePoint) => PixelPoint }

const worldSize = (z: number) => TILE_SIZE * 2 ** z

export const lonToWorldX = (lon: number, z: number): number => ((lon + 180) / 360) * worldSize(z)

export function latToWorldY(lat: number, z: number): number {
  const phi = (Math.max(-MAX_LAT, Math.min(MAX_LAT, lat)) * Math.PI) / 180
  return ((1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2) * worldSize(z)
}

/** The closest look at which all of it is in view. */
export function chooseZoom(
  { minLat, maxLat, minLon, maxLon }: RouteBounds,
  width: number,
  height: number,
  { minZoom = 2, maxZoom = 17, pad = 24 } = {},
): number {
  const [wide, high] = [Math.max(32, width - 2 * pad), Math.max(32, height - 2 * pad)]
  for (let z = maxZoom; z >= minZoom; z -= 1) {
    const fits =
      Math.abs(lonToWorldX(maxLon, z) - lonToWorldX(minLon, z)) <= wide &&
      Math.abs(latToWorldY(minLat, z) - latToWorldY(maxLat, z)) <= high
    if (fits) return z
  }
  return minZoom
}

const range = (from: number, to: number) => Array.from({ length: Math.max(0, to - from + 1) }, (_, at) => from + at)

export function buildMapView(points: RoutePoint[], width: number, height: number): MapView | null {
  const bounds = boundsOf(points)
  if (!bounds || width <= 0 || height <= 0) return null
  const z = chooseZoom(bounds, width, height)
  const count = 2 ** z
  const originX = (lonToWorldX(bounds.minLon, z) + lonToWorldX(bounds.maxLon, z)) / 2 - width / 2
  const originY = (latToWorldY(bounds.maxLat, z) + latToWorldY(bounds.minLat, z)) / 2 - height / 2
  const columns = range(Math.floor(originX / TILE_SIZE), Math.floor((originX + width) / TILE_SIZE))
  const rows = range(Math.floor(originY / TILE_SIZE), Math.floor((originY + height) / TILE_SIZE))
  const tiles = rows
    .filter((row) => row >= 0 && row < count)
    .flatMap((row) =>
      columns.map((column) => ({
        // Past its edge the world begins anew on the other side.
        x: ((column % count) + count) % count,
        y: row,
        z,
        left: column * TILE_SIZE - originX,
        top: row * TILE_SIZE - originY,
      })),
    )
  const project = ({ lat, lon }: RoutePoint) => ({
    x: lonToWorldX(lon, z) - originX,
    y: latToWorldY(lat, z) - originY,
  })
  return { z, tiles, project }
}

export const tileUrl = ({ x, y, z }: Pick<MapTile, 'x' | 'y' | 'z'>): string =>
  `${settings.tilesUrl}/${z}/${x}/${y}.png`

export const metresPerPixel = (lat: number, z: number): number =>
  (EQUATOR_M * Math.cos((lat * Math.PI) / 180)) / worldSize(z)

const BARS = [5, 10, 25, 50, 100, 200, 500, 1000, 2000, 5000]

/** The longest round distance that is no longer than `most` pixels. */
export function scaleBar(lat: number, z: number, most = 90): { metres: number; px: number } {
  const perPixel = metresPerPixel(lat, z)
  const metres = BARS.findLast((step) => step / perPixel <= most) ?? 5
  return { metres, px: metres / perPixel }
}
