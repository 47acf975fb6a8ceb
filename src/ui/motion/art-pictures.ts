/*
 * Holds line pictures as data: each is a list of strokes, written as SVG path strings with a tone,
 * and of dots given by centre and radius. Small helpers turn plain measures into path strings
 * while the module loads, so a drawing component gets finished strings and does no geometry of its
 * own. The order within a list matters, since `EmptyArt` derives each start time from it. A second
 * table leads from icon names to pictures and leaves out icons that have none.
 */
import type { IconName } from '@/ui/icon'

/** Ink, faint or amber. */
type Tone = 'i' | 'f' | 'a'
/**
 * The two shapes are told apart by their key, `d` or `dot`. A dot carries no tone because
 * `EmptyArt` paints each one amber.
 */
type Element = { tone: Tone; d: string } | { dot: readonly [x: number, y: number, radius: number] }

/**
 * In `EmptyArt` the three tones become `inkSoft`, `lineStrong` and `amber` of the current look, so
 * no colour is fixed here.
 */
const i = (d: string): Element => ({ tone: 'i', d })
const f = (d: string): Element => ({ tone: 'f', d })
const a = (d: string): Element => ({ tone: 'a', d })
const dot = (x: number, y: number, radius: number): Element => ({ dot: [x, y, radius] })

/**
 * Keeps path strings short: `toFixed` cuts the noise of sines and cosines, and `Number` drops the
 * zeros left at the end, so 100.00 is written as 100.
 */
const short = (n: number) => Number(n.toFixed(2))

/**
 * Draws the circle as eight quadratic curves, clockwise from its rightmost point. `circle(60, 45,
 * 40)` begins `M100 45 Q100 61.57 88.28 73.28`.
 */
function circle(x: number, y: number, radius: number): string {
  // A point at so many eighths of a turn and at distance `reach` from the centre; halves are
  // allowed, for the control points.
  const at = (eighths: number, reach: number) => {
    const angle = (eighths * Math.PI) / 4
    return `${short(x + reach * Math.cos(angle))} ${short(y + reach * Math.sin(angle))}`
  }
  // Control points lie outside the circle, where the tangents of two neighbouring ends meet; on
  // the circle itself they would flatten each curve. For a radius of 40 that is 43.3, and the
  // middle of a curve then strays from the true circle by about 0.13.
  const outer = radius / Math.cos(Math.PI / 8)
  const arcs = [0, 1, 2, 3, 4, 5, 6, 7].map((from) => `Q${at(from + 0.5, outer)} ${at(from + 1, radius)}`)
  return `M${at(0, radius)} ${arcs.join(' ')} Z`
}

/**
 * Runs clockwise from the end of the top left corner, with each corner of the box as the control
 * point of its curve. `box(26, 9, 46, 70, 5)` starts at 31 9, goes to x 67 and bends through 72 9
 * to 72 14. Keep `r` within half the shorter side, or the straight parts run backwards.
 */
function box(x: number, y: number, width: number, height: number, r: number): string {
  const [right, bottom] = [x + width, y + height]
  return [
    `M${x + r} ${y} H${right - r} Q${right} ${y} ${right} ${y + r}`,
    `V${bottom - r} Q${right} ${bottom} ${right - r} ${bottom}`,
    `H${x + r} Q${x} ${bottom} ${x} ${bottom - r} V${y + r} Q${x} ${y} ${x + r} ${y} Z`,
  ].join(' ')
}

/**
 * Sole and heel as two closed outlines around the origin, which is the point they turn about.
 * Write it in pairs of "x y" only: `footprint` rewrites pairs, so the single number of an `H` or
 * `V` would stay unturned.
 */
const SHOE =
  'M0 -10 Q5.6 -10 5 -3 Q4.4 2.5 0 2.5 Q-4.4 2.5 -5 -3 Q-5.6 -10 0 -10 Z M-3.6 5.5 L3.6 5.5 Q3.6 11 0 11 Q-3.6 11 -3.6 5.5 Z'

/** A shoe's print that points up, turned clockwise. */
function footprint(x: number, y: number, degrees: number): string {
  // With y growing downwards, this rotation turns clockwise for positive degrees.
  const [sin, cos] = [Math.sin((degrees * Math.PI) / 180), Math.cos((degrees * Math.PI) / 180)]
  // Each pair is turned first and then moved to its place. In `footprint(78, 62, 60)` the toe at 0
  // -10 lands on 86.66 57.
  return SHOE.replace(/(-?[\d.]+) (-?[\d.]+)/g, (_, across, down) => {
    const [dx, dy] = [Number(across), Number(down)]
    return `${short(x + dx * cos - dy * sin)} ${short(y + dx * sin + dy * cos)}`
  })
}

/** Each picture's strokes and dots in the order in which they are drawn, in a box of 120 by 90. */
export const PICTURES = {
  journal: [
    f('M50 31 L42 44 M70 31 L78 44'),
    i('M60 4 V13'),
    i('M51.5 25.5 L55.5 13 H64.5 L68.5 25.5 Z'),
    i('M60 56 Q44 48 20 52 V79 Q44 75 60 83 V56'),
    i('M60 56 Q76 48 100 52 V79 Q76 75 60 83'),
    f('M69 60.5 Q79 57.5 91 58.5 M69 67 Q79 64 91 65 M69 73.5 Q75 71.6 82 71.2'),
    f('M29 58.5 Q41 57.5 51 60.5 M29 65 Q41 64 51 67'),
    dot(60, 29.5, 3),
  ],
  page: [
    i(box(26, 9, 46, 70, 5)),
    f('M35 24 H63 M35 35 H63 M35 46 H63 M35 57 H50'),
    i('M80 76 L82.7 66.5 L105.1 39.6 Q109.6 40.2 111.2 44.8 L88.8 71.6 Z'),
    a('M100 45.8 L106.1 50.9'),
  ],
  chats: [
    i('M30 34 H70 Q78 34 78 42 V57 Q78 65 70 65 H46 L35 75 V65 H30 Q22 65 22 57 V42 Q22 34 30 34 Z'),
    f('M46 27 V22 Q46 14 54 14 H90 Q98 14 98 22 V38 Q98 46 90 46 H85'),
    dot(39, 49.5, 2.5),
    dot(50, 49.5, 2.5),
    dot(61, 49.5, 2.5),
  ],
  circles: [i(circle(48, 45, 20)), i(circle(72, 45, 20)), f(circle(60, 45, 40)), dot(60, 45, 3)],
  letters: [
    i(box(22, 20, 76, 52, 6)),
    i('M25 23 L53.5 44.5 M95 23 L66.5 44.5'),
    f('M26 68 L48 52 M94 68 L72 52'),
    a(circle(60, 49, 7.5)),
  ],
  library: [
    i(box(31, 29, 13, 43, 2)),
    i(box(46, 18, 15, 54, 2)),
    a('M46 30 H61'),
    i('M74 72 L62.6 29.5 L75.2 26.1 L86.6 68.6 Z'),
    f('M18 76 H102'),
  ],
  habits: [
    i(box(11, 27, 20, 20, 5)),
    i('M16 37.5 L19.6 41.2 L26 33.4'),
    i(box(37, 27, 20, 20, 5)),
    i('M42 37.5 L45.6 41.2 L52 33.4'),
    i(box(63, 27, 20, 20, 5)),
    i('M68 37.5 L71.6 41.2 L78 33.4'),
    a(box(89, 27, 20, 20, 5)),
    f('M11 60 H109'),
  ],
  plans: [
    f('M16 80 H33 M47 80 H76 Q87 80 87 70.5 Q87 61 76 61 H65 M51 61 H42 Q31 61 31 52 Q31 43 42 43 H66'),
    i('M72 47 V10'),
    a('M72 11 Q80 7 87 11 Q94 15 102 11 V27 Q94 31 87 27 Q80 23 72 27'),
    i(circle(40, 80, 4)),
    i(circle(58, 61, 4)),
  ],
  search: [i(circle(54, 40, 25)), i('M72.5 58.5 L90 76'), f('M42 35 H66 M42 45 H58'), dot(94, 16, 3)],
  bell: [
    f('M60 7 V15'),
    i('M36 65 Q44 58 44 46 V38 Q44 15 60 15 Q76 15 76 38 V46 Q76 58 84 65 Z'),
    a('M52 72 Q60 81 68 72'),
  ],
  feed: [
    i(box(26, 9, 68, 32, 7)),
    f('M37 20.5 H72 M37 29.5 H60'),
    i(box(26, 49, 68, 32, 7)),
    f('M37 60.5 H78 M37 69.5 H66'),
    dot(83, 20.5, 2.8),
  ],
  offline: [
    f('M60 4 V14'),
    i('M48 30 L53 14 H67 L72 30 Z'),
    i('M54.5 33 Q55 40 60 40 Q65 40 65.5 33'),
    f(
      'M44 75 Q32 75 32 66 Q32 57.5 41 57 Q42 47.5 53 47.5 Q62 47.5 65 54 Q70 51.5 75 54 Q80 56.5 80 61 Q89 61.5 89 68 Q89 75 80 75 Z',
    ),
    a('M53 83 H67'),
  ],
  food: [
    i('M27 47 Q29 76 53 76 H67 Q91 76 93 47'),
    f('M20 47 H100'),
    a('M46 37 Q42 32 46 27 Q50 22 46 17 M60 37 Q56 31 60 25 Q64 19 60 13 M74 37 Q70 32 74 27 Q78 22 74 17'),
  ],
  walk: [
    f('M14 80 Q46 82 54 62 Q62 42 84 42 Q104 41 106 22'),
    i(footprint(34, 58, 42)),
    i(footprint(78, 62, 60)),
    dot(92, 14, 3),
  ],
  caught: [i(circle(60, 45, 37)), f(circle(60, 45, 28.5)), a('M47.5 46 L56.5 55 L73 36.5')],
  lock: [i('M45 40 V29 Q45 12 60 12 Q75 12 75 29 V40'), i(box(35, 40, 50, 39, 8)), f('M60 62 V68'), dot(60, 56.5, 3.4)],
  timeline: [
    f('M24.2 57.4 L37.8 48.6 M50.9 46.3 L63.1 51.7 M75.3 49.8 L95 32.4'),
    i(circle(18, 61, 4.6)),
    i(circle(44, 44, 4.6)),
    i(circle(70, 54, 4.6)),
    dot(100, 28, 5),
  ],
} satisfies Record<string, Element[]>

/**
 * Works because `PICTURES` is checked with `satisfies`, which keeps its literal keys; annotated as
 * a `Record<string, …>` it would make this plain `string`, and a misspelt picture would pass.
 */
export type ArtKind = keyof typeof PICTURES

/** The picture that stands for a screen's icon, where there is one. */
export const ART_FOR_ICON: Partial<Record<IconName, ArtKind>> = {
  'book-outline': 'journal',
  'create-outline': 'page',
  'document-text-outline': 'page',
  'reader-outline': 'page',
  'chatbubbles-outline': 'chats',
  'chatbubble-ellipses-outline': 'chats',
  'people-outline': 'circles',
  'person-outline': 'circles',
  'globe-outline': 'circles',
  'people-circle-outline': 'circles',
  'mail-outline': 'letters',
  'library-outline': 'library',
  'flame-outline': 'habits',
  'repeat-outline': 'habits',
  'flag-outline': 'plans',
  'search-outline': 'search',
  'notifications-outline': 'bell',
  'albums-outline': 'feed',
  'list-outline': 'feed',
  'cloud-offline-outline': 'offline',
  'nutrition-outline': 'food',
  'barbell-outline': 'walk',
  'walk-outline': 'walk',
  'pulse-outline': 'walk',
  'checkmark-done-outline': 'caught',
  'lock-closed-outline': 'lock',
  'stats-chart-outline': 'timeline',
}
