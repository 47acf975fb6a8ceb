import { type Answer, type Call, Refusal } from '../http.ts'

// A town that doesn't exist, drawn where the app would ask a public server for pictures of the map. Everything is placed
// by its own point of the world, so that neighbouring pictures fit together.

const SIDE = 256
const CLOSEST = 19
/** The zoom at which the town is measured out. */
const HOME = 16
const BLOCK = 96

const INK = {
  land: '#f2efe6',
  park: '#cfe3bd',
  water: '#a9cfdf',
  edge: '#d9d1c1',
  street: '#ffffff',
  avenue: '#fbe2ab',
}

/** Always the same number from 0 to 1 for the same place. */
function chance(a: number, b: number): number {
  const mixed = Math.sin(a * 127.1 + b * 311.7) * 43758.5453
  return mixed - Math.floor(mixed)
}

/** Where the n-th street lies, so far along it. Those to the east and those to the south wind differently. */
const street = (n: number, along: number, way: number) =>
  n * BLOCK + (chance(n, way) - 0.5) * 44 + 16 * Math.sin(along / 640 + n * (1 + way))

const river = (n: number, along: number) => n * 5200 + 1900 + 700 * Math.sin(along / 2100 + n)

type Line = { points: [number, number][]; wide: number }

export async function mapTile(call: Call): Promise<Answer> {
  const [z, x, y] = (/^\/tiles\/(\d+)\/(\d+)\/(\d+)\.png$/.exec(call.path) ?? []).slice(1).map(Number)
  const count = 2 ** (z ?? 0)
  if (z === undefined || x === undefined || y === undefined || z > CLOSEST || x >= count || y >= count) {
    throw new Refusal(404, { message: 'No such tile' })
  }
  const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=604800' }
  return { status: 200, headers, body: drawn(z, x, y) }
}

function drawn(z: number, x: number, y: number): string {
  /** How much of the town a pixel shows. */
  const scale = 2 ** (HOME - z)
  const [left, top, reach] = [x * SIDE * scale, y * SIDE * scale, SIDE * scale]
  const at = (east: number, south: number): [number, number] => [(east - left) / scale, (south - top) / scale]
  const steps = Array.from({ length: 9 }, (_, step) => (step / 8) * reach)
  const among = (from: number, each: number, margin: number) => {
    const first = Math.floor((from - margin) / each)
    return Array.from({ length: Math.ceil((reach + 2 * margin) / each) + 1 }, (_, n) => first + n)
  }

  // From farther away only every second, fourth, eighth street is drawn.
  const every = 2 ** Math.max(0, Math.ceil(Math.log2((40 * scale) / BLOCK)))
  const lines = [0, 1].flatMap((way) =>
    among(way === 0 ? left : top, BLOCK * every, BLOCK).map((n): Line & { isAvenue: boolean } => {
      const place = n * every
      const points = steps.map((step) =>
        way === 0 ? at(street(place, top + step, way), top + step) : at(left + step, street(place, left + step, way)),
      )
      const isAvenue = place % (8 * every) === 0
      return { points, isAvenue, wide: Math.min(14, Math.max(2, (isAvenue ? 11 : 7) / Math.max(0.5, scale))) }
    }),
  )
  const parks = among(left, BLOCK * 4 * every, 0).flatMap((column) =>
    among(top, BLOCK * 4 * every, 0).flatMap((row) => {
      if (chance(column, row + 9) > 0.22) return []
      const [east, south] = at((column * 4 + 1) * BLOCK * every, (row * 4 + 1) * BLOCK * every)
      const side = (BLOCK * every * (chance(row, column) > 0.5 ? 3 : 2)) / scale
      return `<rect x="${east}" y="${south}" width="${side}" height="${side}" rx="${side / 9}" fill="${INK.park}"/>`
    }),
  )
  const rivers = among(left, 5200, 2700).map((n): Line => {
    return { points: steps.map((step) => at(river(n, top + step), top + step)), wide: Math.max(1.5, 90 / scale) }
  })

  const stroke = ({ points, wide }: Line, color: string, more = 0) =>
    `<polyline points="${points.map((point) => point.map((n) => n.toFixed(1)).join()).join(' ')}" fill="none" ` +
    `stroke="${color}" stroke-width="${(wide + more).toFixed(1)}"/>`
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}">`,
    `<rect width="${SIDE}" height="${SIDE}" fill="${INK.land}"/>`,
    ...parks,
    ...rivers.map((line) => stroke(line, INK.water)),
    ...lines.map((line) => stroke(line, INK.edge, 2)),
    ...lines.filter(({ isAvenue }) => !isAvenue).map((line) => stroke(line, INK.street)),
    ...lines.filter(({ isAvenue }) => isAvenue).map((line) => stroke(line, INK.avenue)),
    '</svg>',
  ].join('')
}
