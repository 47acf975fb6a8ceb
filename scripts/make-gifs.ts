// Draws the moving pictures that the local backend's picture search offers: node scripts/make-gifs.ts
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const SIDE = 120
const FRAMES = 12
const COLOURS = 32

type Colour = [number, number, number]
/** How far a point lies outside a shape, in picture widths; negative inside. */
type Shape = (x: number, y: number) => number
type Layer = [Shape, Colour]

const hex = (text: string) => [0, 2, 4].map((at) => Number.parseInt(text.slice(at, at + 2), 16)) as Colour
const INK = hex('3a332b')
const WHITE = hex('ffffff')
const CREAM = hex('f7efe0')
const SUN = hex('f2b544')
const ROSE = hex('d9534f')
const SEA = hex('3d7ea6')
const LEAF = hex('4f8a68')
const NIGHT = hex('26314f')

const all: Shape = () => -1
const circle =
  (cx: number, cy: number, r: number): Shape =>
  (x, y) =>
    Math.hypot(x - cx, y - cy) - r
const below =
  (line: (x: number) => number): Shape =>
  (x, y) =>
    line(x) - y
const stroke =
  (x1: number, y1: number, x2: number, y2: number, r: number): Shape =>
  (x, y) => {
    const [dx, dy] = [x2 - x1, y2 - y1]
    const along = Math.min(1, Math.max(0, ((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy || 1)))
    return Math.hypot(x - x1 - along * dx, y - y1 - along * dy) - r
  }
const any =
  (...shapes: Shape[]): Shape =>
  (x, y) =>
    Math.min(...shapes.map((shape) => shape(x, y)))
const without =
  (a: Shape, b: Shape): Shape =>
  (x, y) =>
    Math.max(a(x, y), -b(x, y))
const grown =
  (shape: Shape, by: number): Shape =>
  (x, y) =>
    shape(x, y) - by
/** A square on its corner with a half circle on both upper sides. */
const heart =
  (cx: number, cy: number, r: number): Shape =>
  (x, y) => {
    const [u, v] = [(x - cx + y - cy) / Math.SQRT2, (y - cy - x + cx) / Math.SQRT2]
    const h = r * 0.62
    return Math.min(Math.max(Math.abs(u), Math.abs(v)) - h, Math.hypot(u + h, v) - h, Math.hypot(u, v + h) - h)
  }
const star =
  (cx: number, cy: number, r: number, turn: number): Shape =>
  (x, y) => {
    const angle = Math.atan2(y - cy, x - cx) + turn
    const fifth = (Math.PI * 2) / 5
    const off = Math.abs((((angle % fifth) + fifth) % fifth) - fifth / 2) / (fifth / 2)
    return (Math.hypot(x - cx, y - cy) - r * (0.48 + 0.52 * off ** 1.6)) * 0.7
  }

const wave = (t: number, turns = 1) => Math.sin(t * turns * Math.PI * 2)
const loop = (value: number) => value - Math.floor(value)

const GIFS: Record<string, (t: number) => Layer[]> = {
  'good-morning': (t) => [
    [all, hex('f9d9b0')],
    [circle(0.5, 0.62 - 0.14 * wave(t / 2), 0.2), SUN],
    [below((x) => 0.7 + 0.05 * Math.sin(x * 5)), LEAF],
    [below((x) => 0.82 + 0.05 * Math.cos(x * 6)), hex('35654b')],
  ],
  'with-love': (t) => [
    [all, hex('f6dcd6')],
    [heart(0.5, 0.54, 0.29 + 0.04 * Math.max(0, wave(t, 2))), ROSE],
  ],
  'calm-sea': (t) => [
    [all, hex('cfe4ea')],
    [circle(0.72, 0.26, 0.1), CREAM],
    ...[0.5, 0.64, 0.78].map(
      (y, i): Layer => [
        below((x) => y + 0.03 * Math.sin(x * 12 + (i % 2 ? -1 : 1) * t * Math.PI * 2)),
        [hex('7fb2c8'), SEA, hex('2b5f80')][i] ?? SEA,
      ],
    ),
  ],
  'good-night': (t) => [
    [all, NIGHT],
    [without(circle(0.56, 0.46, 0.24), circle(0.68, 0.38, 0.21)), CREAM],
    ...[
      [0.2, 0.2],
      [0.82, 0.24],
      [0.24, 0.72],
      [0.84, 0.74],
    ].map(([x = 0, y = 0], i): Layer => [star(x, y, 0.045 + 0.02 * wave(t + i / 4), 0.3), SUN]),
  ],
  'rainy-day': (t) => [
    [all, hex('dfe5ea')],
    ...[0.3, 0.44, 0.58, 0.72].map((x, i): Layer => {
      const y = 0.5 + 0.42 * loop(t + i * 0.37)
      return [stroke(x, y, x - 0.02, y + 0.07, 0.013), SEA]
    }),
    [
      any(
        circle(0.36, 0.42, 0.13),
        circle(0.52, 0.34, 0.17),
        circle(0.67, 0.43, 0.12),
        stroke(0.36, 0.47, 0.67, 0.47, 0.08),
      ),
      hex('8696a5'),
    ],
  ],
  'a-light': (t) => [
    [all, hex('33291f')],
    [circle(0.5, 0.38, 0.25 + 0.015 * wave(t, 3)), hex('5a4327')],
    [stroke(0.5, 0.62, 0.5, 0.86, 0.09), CREAM],
    [any(circle(0.5, 0.43, 0.075), stroke(0.5, 0.42, 0.5 + 0.025 * wave(t), 0.27 + 0.02 * wave(t, 2), 0.03)), SUN],
    [circle(0.5, 0.45, 0.035), WHITE],
  ],
  'well-done': (t) => [
    [all, CREAM],
    ...Array.from({ length: 16 }, (_, i): Layer => {
      const [x, y] = [loop(i * 0.618), loop(i * 0.29 + t) * 1.2 - 0.1]
      const lean = 0.03 * wave(t + i / 5)
      return [stroke(x - lean, y, x + lean, y + 0.04, 0.014), [ROSE, SUN, SEA, LEAF][i % 4] ?? SUN]
    }),
    [star(0.5, 0.5, 0.24, 0.3 + 0.1 * wave(t)), SUN],
  ],
  'tea-time': (t) => [
    [all, hex('e3ead9')],
    ...[0.4, 0.5, 0.6].map((x, i): Layer => {
      const sway = 0.03 * wave(t + i / 3)
      return [any(stroke(x, 0.42, x + sway, 0.33, 0.014), stroke(x + sway, 0.33, x - sway, 0.22, 0.014)), WHITE]
    }),
    [without(circle(0.72, 0.62, 0.1), circle(0.72, 0.62, 0.055)), ROSE],
    [without(any(circle(0.5, 0.62, 0.21), stroke(0.36, 0.56, 0.64, 0.56, 0.07)), (_x, y) => y - 0.5), ROSE],
  ],
}

const STICKERS: Record<string, (t: number) => Layer[]> = {
  'gold-star': (t) => [[star(0.5, 0.5, 0.36, 0.3 + 0.25 * wave(t)), SUN]],
  'big-hug': (t) => [[heart(0.5, 0.55, 0.36 + 0.04 * wave(t)), ROSE]],
  smile: (t) => {
    const open = t > 0.8 ? 0.004 : 0.04
    return [
      [circle(0.5, 0.5, 0.36), SUN],
      [
        any(stroke(0.38, 0.42 - open, 0.38, 0.42 + open, 0.03), stroke(0.62, 0.42 - open, 0.62, 0.42 + open, 0.03)),
        INK,
      ],
      [without(without(circle(0.5, 0.52, 0.2), circle(0.5, 0.52, 0.155)), (_x, y) => y - 0.57), INK],
    ]
  },
  'all-done': (t) => {
    const [first, second] = [Math.min(1, t * 4), Math.min(1, Math.max(0.01, t * 4 - 1))]
    const down = stroke(0.34, 0.52, 0.34 + 0.11 * first, 0.52 + 0.12 * first, 0.035)
    const up = stroke(0.45, 0.64, 0.45 + 0.22 * second, 0.64 - 0.26 * second, 0.035)
    return [
      [circle(0.5, 0.5, 0.36), LEAF],
      [t < 0.25 ? down : any(down, up), WHITE],
    ]
  },
}

/** One frame: a colour for each point, null where a sticker is clear. */
function paint(layers: Layer[], isSticker: boolean): (Colour | null)[] {
  const first = layers[0]
  const drawn: Layer[] = isSticker && first ? [[grown(first[0], 0.035), WHITE], ...layers] : layers
  return Array.from({ length: SIDE * SIDE }, (_, at) => {
    const [x, y] = [((at % SIDE) + 0.5) / SIDE, (Math.floor(at / SIDE) + 0.5) / SIDE]
    let colour: Colour | null = null
    for (const [shape, paintWith] of drawn) {
      const cover = Math.min(1, Math.max(0, 0.5 - shape(x, y) * SIDE))
      const under = colour
      if (under) colour = under.map((value, i) => value + ((paintWith[i] ?? 0) - value) * cover) as Colour
      else if (cover >= 0.5) colour = paintWith
    }
    return colour
  })
}

/** The commonest colours of all frames. Index 0 is the clear one. */
function paletteOf(frames: (Colour | null)[][]): Colour[] {
  const counts = new Map<string, number>()
  for (const colour of frames.flat()) {
    if (!colour) continue
    const key = colour.map((value) => Math.min(255, Math.round(value / 12) * 12)).join()
    counts.set(key, (counts.get(key) ?? 0) + 1)
  }
  const common = [...counts].sort((a, b) => b[1] - a[1]).slice(0, COLOURS - 1)
  return [[0, 0, 0], ...common.map(([key]) => key.split(',').map(Number) as Colour)]
}

function nearest(palette: Colour[], colour: Colour | null) {
  if (!colour) return 0
  const far = (other: Colour) => other.reduce((sum, value, i) => sum + (value - (colour[i] ?? 0)) ** 2, 0)
  return palette.reduce(
    (best, other, i) => (i > 0 && (best === 0 || far(other) < far(palette[best] ?? other)) ? i : best),
    0,
  )
}

/** The format's own compression (LZW), in blocks of up to 255 bytes. */
function compress(points: number[], depth: number): Buffer {
  const clear = 1 << depth
  const bytes: number[] = []
  let [bits, held, size, next] = [0, 0, depth + 1, clear + 2]
  let table = new Map<string, number>()
  const write = (code: number) => {
    bits |= code << held
    held += size
    for (; held >= 8; held -= 8, bits >>>= 8) bytes.push(bits & 255)
  }
  write(clear)
  let run = ''
  let code = 0
  for (const point of points) {
    const longer = `${run},${point}`
    const known = run === '' ? point : table.get(longer)
    if (known !== undefined) {
      ;[run, code] = [longer, known]
      continue
    }
    write(code)
    if (next === 4096) {
      write(clear)
      ;[table, size, next] = [new Map(), depth + 1, clear + 2]
    } else {
      if (next === 1 << size) size++
      table.set(longer, next++)
    }
    ;[run, code] = [`,${point}`, point]
  }
  write(code)
  write(clear + 1)
  if (held > 0) bytes.push(bits & 255)
  const blocks = Array.from({ length: Math.ceil(bytes.length / 255) }, (_, i) => bytes.slice(i * 255, i * 255 + 255))
  return Buffer.from([depth, ...blocks.flatMap((block) => [block.length, ...block]), 0])
}

const word = (value: number) => [value & 255, value >> 8]

function encode(frames: (Colour | null)[][]): Buffer {
  const palette = paletteOf(frames)
  const depth = Math.log2(COLOURS)
  const colours = Array.from({ length: COLOURS }, (_, i) => palette[i] ?? [0, 0, 0]).flat()
  const parts: Buffer[] = [
    Buffer.from('GIF89a'),
    Buffer.from([...word(SIDE), ...word(SIDE), 0xf0 | (depth - 1), 0, 0, ...colours]),
    Buffer.from([0x21, 0xff, 11, ...Buffer.from('NETSCAPE2.0'), 3, 1, 0, 0, 0]),
  ]
  for (const frame of frames) {
    // Each frame clears the one before it and stands for a twelfth of a second.
    parts.push(
      Buffer.from([0x21, 0xf9, 4, 0b1001, ...word(8), 0, 0, 0x2c, 0, 0, 0, 0, ...word(SIDE), ...word(SIDE), 0]),
    )
    parts.push(
      compress(
        frame.map((colour) => nearest(palette, colour)),
        depth,
      ),
    )
  }
  return Buffer.concat([...parts, Buffer.from([0x3b])])
}

const folder = join(import.meta.dirname, '../backend/functions/gifs')
mkdirSync(folder, { recursive: true })
for (const [pictures, isSticker] of [
  [GIFS, false],
  [STICKERS, true],
] as const) {
  for (const [name, draw] of Object.entries(pictures)) {
    const frames = Array.from({ length: FRAMES }, (_, i) => paint(draw(i / FRAMES), isSticker))
    writeFileSync(join(folder, `${name}.gif`), encode(frames))
  }
}
