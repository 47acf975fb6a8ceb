import type { Muscle } from './words'

/** The drawing's own measures; x = 60 is the middle of the body. */
export const WIDE = 120
export const HIGH = 240

/** A muscle's place on the body. Most have a twin on the other side. */
export type Region = { muscle: Muscle; path: string; twin: boolean }

const oval = (x: number, y: number, rx: number, ry: number) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0Z`

const block = (x: number, y: number, w: number, h: number, r: number) =>
  `M${x + r} ${y}h${w - 2 * r}a${r} ${r} 0 0 1 ${r} ${r}v${h - 2 * r}a${r} ${r} 0 0 1 ${-r} ${r}` +
  `h${2 * r - w}a${r} ${r} 0 0 1 ${-r} ${-r}v${2 * r - h}a${r} ${r} 0 0 1 ${r} ${-r}Z`

const twins = (muscle: Muscle, path: string): Region => ({ muscle, path, twin: true })
const middle = (muscle: Muscle, path: string): Region => ({ muscle, path, twin: false })

export const HEAD = oval(60, 18, 13, 15)

export const BODY =
  'M38 38Q60 30 82 38L92 92 98 128 92 128 90 100 80 104 82 232 72 232 70 132 50 132 48 232 38 232 40 104 30 100 28 128 22 128 28 92Z'

const SHOULDERS = twins('shoulders', oval(36, 44, 7, 8))
const CALVES = twins('calves', oval(48, 196, 5, 14))

export const FRONT: Region[] = [
  twins('chest', 'M40 40Q50 36 58 40L58 58Q48 60 41 56Z'),
  SHOULDERS,
  twins('biceps', oval(31, 66, 5, 11)),
  twins('forearms', oval(27, 108, 4, 12)),
  middle('abdominals', block(50, 62, 20, 34, 6)),
  twins('quadriceps', 'M41 110L56 110 55 160 44 160Z'),
  CALVES,
]

export const BACK: Region[] = [
  middle('traps', 'M46 34L74 34 68 46 52 46Z'),
  SHOULDERS,
  twins('lats', 'M40 48L52 50 50 84 44 78Z'),
  middle('middle back', block(53, 50, 14, 32, 4)),
  twins('triceps', oval(31, 66, 5, 11)),
  middle('lower back', block(52, 86, 16, 16, 4)),
  twins('glutes', oval(50, 114, 9, 9)),
  twins('hamstrings', 'M42 126L56 126 55 162 45 162Z'),
  CALVES,
]
