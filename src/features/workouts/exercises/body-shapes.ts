import type { Muscle } from './words'

/** The drawing's own measures; x = 60 is the middle of the body. */
export const WIDE = 120
export const HIGH = 240

/** A muscle's place on the body. Of two that mirror each other, the path is the left one. */
export type Region = { muscle: Muscle; path: string; twin: boolean }

const twins = (muscle: Muscle, path: string): Region => ({ muscle, path, twin: true })
const middle = (muscle: Muscle, path: string): Region => ({ muscle, path, twin: false })

const ellipse = (x: number, y: number, rx: number, ry: number) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0Z`

function box(x: number, y: number, wide: number, high: number, round: number) {
  const corner = (toX: number, toY: number) => `a${round} ${round} 0 0 1 ${toX * round} ${toY * round}`
  const [across, down] = [wide - 2 * round, high - 2 * round]
  const top = `M${x + round} ${y}h${across}${corner(1, 1)}v${down}${corner(-1, 1)}`
  return `${top}h${-across}${corner(-1, -1)}v${-down}${corner(1, -1)}Z`
}

export const HEAD = ellipse(60, 18, 13, 15)

export const BODY = `M38 38Q60 30 82 38L92 92L98 128L92 128L90 100L80 104L82 232L72 232L70 132
  L50 132L48 232L38 232L40 104L30 100L28 128L22 128L28 92Z`

const SHOULDERS = twins('shoulders', ellipse(36, 44, 7, 8))
const UPPER_ARM = ellipse(31, 66, 5, 11)
const CALVES = twins('calves', ellipse(48, 196, 5, 14))

export const FRONT: Region[] = [
  twins('chest', 'M40 40Q50 36 58 40L58 58Q48 60 41 56Z'),
  SHOULDERS,
  twins('biceps', UPPER_ARM),
  twins('forearms', ellipse(27, 108, 4, 12)),
  middle('abdominals', box(50, 62, 20, 34, 6)),
  twins('quadriceps', 'M41 110L56 110L55 160L44 160Z'),
  CALVES,
]

export const BACK: Region[] = [
  middle('traps', 'M46 34L74 34L68 46L52 46Z'),
  SHOULDERS,
  twins('lats', 'M40 48L52 50L50 84L44 78Z'),
  middle('middle back', box(53, 50, 14, 32, 4)),
  twins('triceps', UPPER_ARM),
  middle('lower back', box(52, 86, 16, 16, 4)),
  twins('glutes', ellipse(50, 114, 9, 9)),
  twins('hamstrings', 'M42 126L56 126L55 162L45 162Z'),
  CALVES,
]
