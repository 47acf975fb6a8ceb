import type { Pose } from './drawing.ts'

/**
 * One emoji's movement: `poses` tells how it stands at `p`, from 0 (start) to 1 (end). Both ends are the emoji at rest.
 * `ms` is its length in the app; without it only the large file is made. `large` is that one's length.
 */
export type Scene = { icon: string; ms?: number; large?: number; without?: number[]; poses: (p: number) => Pose[] }

const clamp = (n: number) => Math.max(0, Math.min(1, n))
/** From 0 to 1 between two moments, soft at both ends. */
const ramp = (p: number, from: number, to: number) => {
  const u = clamp((p - from) / (to - from))
  return u * u * (3 - 2 * u)
}
/** Up to 1 and back to 0 between two moments. */
const pulse = (p: number, from: number, to: number) => Math.sin(Math.PI * clamp((p - from) / (to - from))) ** 2
/** Up, stay, and back. */
const hold = (p: number, up: number, there: number, back: number, down: number) =>
  ramp(p, up, there) - ramp(p, back, down)
/** A swing of `times` waves that grows out of rest and dies away into it. */
const swing = (p: number, times: number) => Math.sin(2 * Math.PI * times * p) * ramp(p, 0, 0.15) * (1 - ramp(p, 0.7, 1))
/** From 0 to 1 with a little too much on the way: something that springs into place. */
const spring = (p: number, from: number, to: number) => {
  const u = clamp((p - from) / (to - from))
  return u >= 1 ? 1 : 1 - Math.cos(u * Math.PI * 2.5) * (1 - u) ** 4
}
/** 1 with the eyes open, near 0 in the middle of a blink. */
const blink = (p: number, from: number, to: number) => 1 - 0.84 * pulse(p, from, to)

const ALL_BUT = (count: number, ...out: number[]) =>
  Array.from({ length: count }, (_, i) => i).filter((i) => !out.includes(i))

export const SCENES: Record<string, Scene> = {
  // Tucks itself in and grows again, one leaf after the other, then stands in a light wind.
  '1f331': {
    icon: 'seedling',
    ms: 3280,
    large: 5200,
    poses: (p) => {
      const away = ramp(p, 0, 0.08)
      const stem = 1 - away * 0.8 + 0.8 * spring(p, 0.1, 0.42)
      const right = 1 - away + spring(p, 0.24, 0.6)
      const left = 1 - away + spring(p, 0.3, 0.68)
      const wind = Math.sin(2 * Math.PI * 2 * p) * ramp(p, 0.5, 0.7) * (1 - ramp(p, 0.85, 1))
      return [
        { about: [74, 124], grow: [0.6 + 0.4 * stem, stem], lean: wind * -4 },
        { parts: [1], about: [70, 64], grow: Math.max(0.01, right), turn: (1 - right) * 50 + wind * 5 },
        { parts: [2], about: [70, 68], grow: Math.max(0.01, left), turn: (1 - left) * -50 + wind * 4 },
        {
          parts: [3],
          within: '70,0 128,0 128,70 70,70',
          about: [70, 64],
          grow: Math.max(0.01, right),
          turn: (1 - right) * 50 + wind * 5,
        },
        {
          parts: [3],
          within: '0,0 70,0 70,75 0,75',
          about: [70, 68],
          grow: Math.max(0.01, left),
          turn: (1 - left) * -50 + wind * 4,
        },
      ]
    },
  },

  // The cone draws breath, kicks back, and everything flies out of it.
  '1f389': {
    icon: 'party-popper',
    ms: 840,
    poses: (p) => {
      const kick = pulse(p, 0.2, 0.5)
      const out = (late: number) => 1 - ramp(p, 0, 0.18) * 0.95 + 0.95 * spring(p, 0.22 + late, 0.85 + late)
      const paper = ALL_BUT(18, 0, 1, 2, 3, 4, 5, 6)
      return [
        {
          parts: [0, 1, 2, 3],
          about: [10, 122],
          grow: 1 + 0.07 * pulse(p, 0, 0.26) - 0.1 * kick,
          x: -3 * kick,
          y: 3 * kick,
        },
        { parts: [5], about: [55, 74], grow: out(0) },
        { parts: [6], about: [57, 72], grow: out(0.04) },
        { parts: [4], about: [56, 74], grow: out(0.08) },
        ...paper.map(
          (part, i): Pose => ({ parts: [part], about: [55, 72], grow: out((i % 4) * 0.03), turn: (1 - out(0)) * 40 }),
        ),
      ]
    },
  },

  // Waves from the wrist; the small lines come with the swing.
  '1f44b': {
    icon: 'waving-hand',
    ms: 920,
    poses: (p) => {
      const wave = swing(p, 2.5)
      return [
        { parts: [0, 1, 2, 3], about: [80, 112], turn: wave * 17 },
        { parts: [4], about: [64, 64], turn: wave * 8, shown: 1 - 0.7 * Math.abs(wave) },
      ]
    },
  },

  // Dips, then stands up a little taller than before.
  '1f44d': {
    icon: 'thumbs-up',
    ms: 480,
    poses: (p) => {
      const dip = pulse(p, 0, 0.5)
      const up = pulse(p, 0.35, 1)
      return [{ about: [30, 110], turn: dip * 10 - up * 9, grow: 1 - 0.07 * dip + 0.07 * up, y: -2 * up }]
    },
  },

  // Two claps, each with its own spark.
  '1f44f': {
    icon: 'clapping-hands',
    ms: 440,
    poses: (p) => {
      const clap = pulse(p, 0, 0.5) + pulse(p, 0.5, 1)
      return [
        { parts: [1, 2, 3], about: [78, 106], turn: -7 * clap, grow: [1 - 0.09 * clap, 1 + 0.03 * clap] },
        { parts: [0], about: [64, 64], grow: 1 - 0.22 * clap, shown: 1 - clap },
      ]
    },
  },

  // Draws back, flexes, and trembles with the effort.
  '1f4aa': {
    icon: 'flexed-biceps',
    ms: 960,
    poses: (p) => {
      const back = pulse(p, 0, 0.35)
      const flex = hold(p, 0.25, 0.42, 0.72, 0.95)
      const effort = Math.sin(p * 2 * Math.PI * 11) * flex
      return [
        {
          about: [60, 120],
          grow: [1 + 0.05 * flex - 0.04 * back, 1 - 0.07 * back + 0.04 * flex],
          turn: -5 * back + 3 * flex + effort * 0.8,
        },
        { within: '58,58 128,58 128,128 58,128', about: [84, 116], grow: [1, 1 + 0.07 * flex] },
      ]
    },
  },

  // The one hops, the noughts after it, and the two strokes under them are drawn again.
  '1f4af': {
    icon: 'hundred-points',
    ms: 920,
    poses: (p) => {
      const hop = (from: number): Pose => ({
        y: -9 * pulse(p, from, from + 0.34),
        grow: 1 + 0.06 * pulse(p, from, from + 0.34),
      })
      const stroke = (from: number) => Math.max(0.01, 1 - ramp(p, from - 0.16, from) + ramp(p, from, from + 0.3))
      return [
        { parts: [1], within: '0,0 46,0 33,60 26,90 0,90', about: [20, 50], ...hop(0) },
        { parts: [1], within: '46,0 128,0 128,79 28,79 33,60', about: [80, 44], ...hop(0.18) },
        { parts: [0], about: [26, 96], grow: [stroke(0.42), 0.5 + 0.5 * stroke(0.42)] },
        {
          parts: [1],
          within: '0,128 0,102 128,84 128,128',
          about: [6, 120],
          grow: [stroke(0.5), 0.5 + 0.5 * stroke(0.5)],
        },
      ]
    },
  },

  // Licks upwards, the inner flame against the outer one.
  '1f525': {
    icon: 'fire',
    ms: 680,
    poses: (p) => {
      const lick = Math.sin(2 * Math.PI * 2 * p) * Math.sin(Math.PI * p)
      const rise = pulse(p, 0, 0.5) * 0.7 + pulse(p, 0.5, 1)
      return [
        { parts: [0], about: [64, 124], lean: lick * 7, grow: [1 - 0.05 * rise, 1 + 0.03 * rise] },
        { parts: [1], about: [64, 124], lean: lick * -9, grow: [1 - 0.04 * rise, 1 + 0.16 * rise] },
      ]
    },
  },

  // Shakes with laughter; the tears swell with every shake.
  '1f602': {
    icon: 'face-with-tears-of-joy',
    ms: 1200,
    poses: (p) => {
      const loud = Math.sin(Math.PI * p) ** 0.5
      const laugh = Math.sin(2 * Math.PI * 4 * p) ** 2 * loud
      const tear = 1 + (0.2 * laugh - 0.08) * loud
      return [
        { about: [64, 112], turn: 7 * Math.sin(2 * Math.PI * p), y: -3 * laugh },
        { parts: [2], y: -3 * laugh },
        { parts: [7, 8, 9, 10], within: '0,64 128,64 128,128 0,128', about: [64, 72], grow: [1, 1 + 0.12 * laugh] },
        { parts: [3, 4], about: [103, 62], grow: tear, turn: -10 * laugh },
        { parts: [5, 6], about: [25, 62], grow: tear, turn: 10 * laugh },
      ]
    },
  },

  // Nods into a grin that shows all its teeth.
  '1f600': {
    icon: 'grinning-face',
    large: 2120,
    poses: (p) => {
      const grin = hold(p, 0.05, 0.25, 0.7, 0.95)
      const eye: Pose['grow'] = [1 + 0.07 * grin, (1 + 0.07 * grin) * blink(p, 0.4, 0.5)]
      return [
        { about: [64, 118], turn: 5 * swing(p, 2), y: -2 * grin },
        { parts: [2, 3], about: [45, 52], grow: eye, y: -2 * grin },
        { parts: [4, 5], about: [83, 52], grow: eye, y: -2 * grin },
        { parts: [6, 7, 8, 9], about: [64, 72], grow: [1 + 0.05 * grin, 1 + 0.14 * grin] },
      ]
    },
  },

  // The drop runs down the temple, and the next one is there already.
  '1f605': {
    icon: 'grinning-face-with-sweat',
    ms: 1200,
    poses: (p) => {
      const run = ramp(p, 0.12, 0.6)
      const next = p > 0.62
      const wince = hold(p, 0.05, 0.2, 0.6, 0.85)
      return [
        { about: [64, 112], turn: -4 * wince },
        { parts: [4], about: [64, 58], grow: [1, 1 - 0.25 * wince], y: 2 * wince },
        { parts: [5, 6, 7, 8], about: [64, 74], grow: [1 + 0.05 * wince, 1 - 0.1 * wince] },
        next
          ? { parts: [2, 3], about: [112, 16], grow: Math.max(0.01, spring(p, 0.64, 0.98)) }
          : { parts: [2, 3], about: [110, 36], y: 46 * run, x: -3 * run, shown: 1 - ramp(p, 0.42, 0.6) },
      ]
    },
  },

  // Warms up: the cheeks glow and the smile grows wider.
  '1f60a': {
    icon: 'smiling-face-with-smiling-eyes',
    ms: 1480,
    poses: (p) => {
      const warm = hold(p, 0.08, 0.35, 0.65, 0.95)
      const nod = swing(p, 1)
      return [
        { about: [64, 118], turn: 5 * nod },
        { parts: [2], about: [31, 72], grow: 1 + 0.22 * warm },
        { parts: [3], about: [97, 72], grow: 1 + 0.22 * warm },
        { parts: [4], y: -3 * warm },
        { parts: [4], within: '0,68 128,68 128,128 0,128', about: [64, 80], grow: [1 + 0.14 * warm, 1 + 0.12 * warm] },
      ]
    },
  },

  // One long breath: in, a moment, and out.
  '1f60c': {
    icon: 'relieved-face',
    ms: 1600,
    poses: (p) => {
      const breath = hold(p, 0, 0.36, 0.48, 1)
      const out = pulse(p, 0.5, 0.95)
      return [
        { about: [64, 120], grow: [1 + 0.015 * breath, 1 + 0.05 * breath] },
        { parts: [2], y: -5 * breath + 3 * out },
        { parts: [2], within: '0,24 128,24 128,46 84,46 64,40 44,46 0,46', y: -4 * breath },
        { parts: [2], within: '0,82 128,82 128,128 0,128', about: [64, 90], grow: 1 + 0.12 * out },
      ]
    },
  },

  // The eyes beat like the hearts they are.
  '1f60d': {
    icon: 'smiling-face-with-heart-eyes',
    ms: 1040,
    poses: (p) => {
      const beat = pulse(p, 0, 0.28) * 0.7 + pulse(p, 0.24, 0.56) + pulse(p, 0.62, 0.95) * 0.5
      return [
        { about: [64, 116], turn: 3 * swing(p, 1) },
        { parts: [3, 4, 5], about: [93, 54], grow: 1 + 0.2 * beat, turn: 4 * beat },
        { parts: [6, 7, 8], about: [36, 54], grow: 1 + 0.2 * beat, turn: -4 * beat },
        { parts: [2], about: [64, 84], grow: [1 + 0.06 * beat, 1 + 0.16 * beat] },
      ]
    },
  },

  // Blinks. That is all it does.
  '1f610': {
    icon: 'neutral-face',
    ms: 360,
    poses: (p) => [
      { parts: [2, 3], within: '0,30 64,30 64,70 0,70', about: [43, 54], grow: [1, blink(p, 0, 1)] },
      { parts: [4, 5], about: [83, 54], grow: [1, blink(p, 0, 1)] },
    ],
  },

  // Sinks, sighs, and comes up again.
  '1f614': {
    icon: 'pensive-face',
    ms: 1240,
    poses: (p) => {
      const sink = hold(p, 0.05, 0.4, 0.6, 0.98)
      return [
        { about: [64, 120], turn: -4 * sink, grow: [1 + 0.02 * sink, 1 - 0.04 * sink] },
        { parts: [2, 3], y: 7 * sink },
        { parts: [2], about: [64, 96], grow: [1 - 0.22 * pulse(p, 0.3, 0.8), 1] },
        { parts: [3], within: '0,30 128,30 128,56 84,56 64,50 44,56 0,56', y: -3 * sink },
      ]
    },
  },

  // The tear swells, falls, and another one gathers.
  '1f622': {
    icon: 'crying-face',
    ms: 1120,
    poses: (p) => {
      const fall = ramp(p, 0.22, 0.58)
      const sob = swing(p, 4)
      return [
        { y: 1.2 * sob },
        { parts: [2], within: '40,78 128,78 128,128 40,128', about: [78, 96], grow: [1 + 0.08 * sob, 1 - 0.1 * sob] },
        { parts: [2, 3], within: '35,47 53,47 53,69 35,69', about: [43, 58], grow: [1, blink(p, 0.58, 0.78)] },
        { parts: [4, 5], about: [83, 58], grow: [1, blink(p, 0.58, 0.78)] },
        p < 0.6
          ? {
              parts: [6, 7],
              about: [38, 68],
              grow: 1 + 0.08 * pulse(p, 0, 0.3),
              y: 26 * fall ** 2,
              shown: 1 - ramp(p, 0.4, 0.58),
            }
          : { parts: [6, 7], about: [40, 67], grow: Math.max(0.01, ramp(p, 0.62, 0.98)) },
      ]
    },
  },

  // Two snorts of steam.
  '1f624': {
    icon: 'face-with-steam-from-nose',
    ms: 800,
    poses: (p) => {
      const u = (p * 2) % 1
      const puff = p === 0 || p === 1 ? 1 : Math.max(0.05, 0.35 + 0.65 * ramp(u, 0, 0.4) + 0.14 * pulse(u, 0.3, 0.9))
      const shown = u > 0 && u < 0.18 ? 0.4 + u * 3.3 : 1
      const press = pulse(u, 0, 0.7)
      return [
        { about: [64, 118], grow: [1 + 0.02 * press, 1 - 0.025 * press] },
        { parts: [2, 3], y: 3 * press },
        { parts: [4], about: [64, 80], grow: [1 + 0.06 * press, 1] },
        { parts: [5, 6], about: [50, 72], grow: puff, shown },
        { parts: [7, 8], about: [78, 72], grow: puff, shown },
      ]
    },
  },

  // Teeth chatter while the eyes look for a way out.
  '1f62c': {
    icon: 'grimacing-face',
    ms: 720,
    poses: (p) => {
      const look = hold(p, 0.05, 0.2, 0.34, 0.48) - hold(p, 0.4, 0.55, 0.72, 0.92)
      const chatter = Math.sin(2 * Math.PI * 6 * p) * Math.sin(Math.PI * p)
      return [
        { parts: [2, 3, 4, 5], x: -6 * look },
        { parts: [6, 7, 8, 9, 10], about: [64, 84], x: 1.6 * chatter, grow: [1 + 0.04 * Math.abs(chatter), 1] },
      ]
    },
  },

  // Wails; the streams pour.
  '1f62d': {
    icon: 'loudly-crying-face',
    ms: 1200,
    poses: (p) => {
      const wail = pulse(p, 0, 0.5) + pulse(p, 0.5, 1)
      const pour = Math.sin(2 * Math.PI * 5 * p) * Math.sin(Math.PI * p)
      return [
        { about: [64, 120], turn: 3 * Math.sin(2 * Math.PI * p), y: -1.5 * wail },
        { parts: [2], y: -4 * wail },
        { parts: [8, 9, 10], about: [64, 74], grow: [1 + 0.05 * wail, 1 + 0.2 * wail] },
        { parts: [3], about: [88, 54], grow: [1 + 0.07 * pour, 1] },
        { parts: [5], about: [40, 54], grow: [1 - 0.07 * pour, 1] },
        { parts: [4], about: [88, 54], x: 2 * pour, grow: [1 + 0.3 * pour, 1] },
        { parts: [6], about: [38, 54], x: 2 * pour, grow: [1 - 0.3 * pour, 1] },
      ]
    },
  },

  // It dawns on it: small mouth, then a very large one.
  '1f62e': {
    icon: 'face-with-open-mouth',
    ms: 1360,
    poses: (p) => {
      const doubt = hold(p, 0, 0.14, 0.26, 0.42)
      const wow = hold(p, 0.28, 0.46, 0.7, 0.98)
      const eyes: Pose['grow'] = [1 + 0.22 * wow, (1 + 0.22 * wow) * blink(p, 0.05, 0.22)]
      return [
        { about: [64, 120], grow: [1 - 0.015 * wow, 1 + 0.035 * wow] },
        { parts: [2, 3, 4, 5], y: -4 * wow + 2 * doubt },
        {
          parts: [2],
          within: '0,68 128,68 128,128 0,128',
          about: [64, 84],
          grow: [1 - 0.45 * doubt + 0.08 * wow, 1 - 0.5 * doubt + 0.25 * wow],
        },
        { parts: [2, 3], within: '0,30 60,30 60,66 0,66', about: [45, 52], grow: eyes },
        { parts: [4, 5], about: [83, 52], grow: eyes },
      ]
    },
  },

  // Breathes; the z's drift off one by one.
  '1f634': {
    icon: 'sleeping-face',
    ms: 1200,
    poses: (p) => {
      const breath = pulse(p, 0, 1)
      const drift = (from: number): Pose => {
        const u = clamp((p - from) / 0.55)
        return u < 0.55
          ? { x: 5 * ramp(u, 0, 0.55), y: -9 * ramp(u, 0, 0.55), shown: 1 - ramp(u, 0.15, 0.55) }
          : { y: 5 - 5 * ramp(u, 0.55, 1), grow: 0.6 + 0.4 * ramp(u, 0.55, 1), shown: ramp(u, 0.55, 0.85) }
      }
      return [
        { parts: [0, 1, 2, 4], about: [64, 121], grow: [1 + 0.01 * breath, 1 - 0.035 * breath] },
        { parts: [4], about: [64, 92], grow: [1 - 0.1 * breath, 1 + 0.18 * breath] },
        { parts: [3], within: '56,18 74,18 74,44 56,44', about: [66, 31], ...drift(0.4) },
        { parts: [3], within: '74,10 93,10 93,36 74,36', about: [84, 22], ...drift(0.2) },
        { parts: [3], within: '93,0 128,0 128,36 93,36', about: [108, 18], ...drift(0) },
      ]
    },
  },

  // The hands part a little and come together; a small bow.
  '1f64f': {
    icon: 'folded-hands',
    ms: 520,
    poses: (p) => {
      const apart = pulse(p, 0, 0.55)
      const bow = pulse(p, 0.4, 1)
      return [
        { about: [64, 124], grow: [1 + 0.02 * bow, 1 - 0.06 * bow] },
        { within: '-20,-20 64,-20 64,148 -20,148', about: [44, 118], turn: -7 * apart, x: -2 * apart },
        { within: '64,-20 148,-20 148,148 64,148', about: [84, 118], turn: 7 * apart, x: 2 * apart },
      ]
    },
  },

  // Strokes its chin, looks up, lifts a brow.
  '1f914': {
    icon: 'thinking-face',
    ms: 1200,
    // The second disc's shading is lost in the set's own packing: it would cover the first in flat orange.
    without: [1],
    poses: (p) => {
      const think = hold(p, 0.05, 0.25, 0.75, 0.95)
      const stroke = swing(p, 2)
      return [
        { about: [64, 118], turn: 4 * think },
        { parts: [5, 6, 7], about: [44, 98], x: 3 * stroke, turn: -5 * stroke },
        { parts: [2, 3], within: '0,20 128,20 128,64 0,64', x: 2 * think, y: -4 * think },
        { parts: [4], within: '0,0 60,0 60,60 0,60', y: -2 * think },
        { parts: [4], within: '60,0 128,0 128,60 60,60', about: [80, 35], y: -6 * think, turn: 6 * think },
      ]
    },
  },

  // Rolls from side to side and flings its tears.
  '1f923': {
    icon: 'rolling-on-the-floor-laughing',
    ms: 600,
    poses: (p) => {
      const roll = Math.sin(2 * Math.PI * p)
      const laugh = Math.sin(2 * Math.PI * 2 * p) ** 2
      return [
        { about: [64, 64], turn: 17 * roll, x: 4 * roll },
        { parts: [1, 2, 3, 4], about: [64, 66], grow: 1 + 0.06 * laugh },
        { parts: [6, 7], about: [72, 40], grow: 1 + 0.16 * laugh, turn: -8 * roll },
        { parts: [8, 9], about: [50, 72], grow: 1 + 0.16 * laugh, turn: -8 * roll },
      ]
    },
  },

  // Holds it in, and then it is too much.
  '1f92f': {
    icon: 'exploding-head',
    ms: 1680,
    poses: (p) => {
      const held = ramp(p, 0, 0.14)
      const cloud = Math.max(0.01, 1 - held * 0.9 + 0.9 * spring(p, 0.3, 0.75))
      const bits = (late: number) => Math.max(0.01, 1 - held * 0.85 + 0.85 * spring(p, 0.3 + late, 0.85 + late))
      const strain = hold(p, 0.08, 0.2, 0.28, 0.36)
      const shock = hold(p, 0.3, 0.4, 0.7, 0.95)
      const shake = Math.sin(2 * Math.PI * 14 * p) * (strain + 0.3 * shock)
      const head = [12, 13, 14, 15, 22, 23, 24, 25, 26, 27, 28]
      return [
        { x: 1.3 * shake },
        {
          parts: [0, ...head],
          about: [64, 124],
          grow: [1 + 0.03 * strain, 1 - 0.05 * strain - 0.02 * pulse(p, 0.3, 0.45)],
        },
        { parts: [1, 2, 3, 4, 5, 6, 9], about: [64, 70], grow: [cloud, cloud] },
        { parts: [7, 8, 10, 11, 20, 21], about: [64, 66], grow: bits(0.06), shown: bits(0.06) },
        { parts: [16, 17], about: [50, 70], grow: bits(0), turn: (1 - bits(0)) * 90 },
        { parts: [18, 19], about: [78, 70], grow: bits(0.02), turn: (1 - bits(0.02)) * -90 },
        { parts: [29, 30, 31, 32], about: [60, 72], grow: bits(0.04) },
        { parts: [25], about: [42, 80], grow: 1 - 0.35 * shock },
        { parts: [28], about: [87, 80], grow: 1 - 0.35 * shock },
        { parts: [22], about: [64, 100], grow: [1 - 0.25 * strain + 0.06 * shock, 1 - 0.4 * strain + 0.2 * shock] },
      ]
    },
  },

  // A yawn that takes the whole face along; the hand pats it.
  '1f971': {
    icon: 'yawning-face',
    ms: 1440,
    poses: (p) => {
      const yawn = hold(p, 0.05, 0.4, 0.62, 0.95)
      const pat = Math.sin(2 * Math.PI * 4 * p) * hold(p, 0.25, 0.4, 0.62, 0.8)
      return [
        { about: [64, 121], turn: -5 * yawn, grow: [1 - 0.015 * yawn, 1 + 0.035 * yawn] },
        { parts: [3], y: -6 * yawn },
        { parts: [2], about: [64, 92], grow: [1 + 0.06 * yawn, 1 + 0.2 * yawn] },
        { parts: [4, 5], about: [50, 118], turn: 4 * pat, x: 1.5 * pat },
      ]
    },
  },

  // The eyes grow, and shine, and ask.
  '1f97a': {
    icon: 'pleading-face',
    ms: 2080,
    poses: (p) => {
      const ask = hold(p, 0.06, 0.3, 0.74, 0.97)
      const shine = Math.sin(2 * Math.PI * 5 * p) * ask
      const eye = 1 + 0.13 * ask
      return [
        { about: [64, 120], turn: 4 * ask },
        { parts: [11], y: -5 * ask },
        { parts: [3, 4, 5, 6], about: [43, 66], grow: eye },
        { parts: [7, 8, 9, 10], about: [85, 66], grow: eye },
        { parts: [6], about: [39, 59], x: 1.2 * shine, grow: 1 + 0.1 * ask + 0.06 * shine },
        { parts: [10], about: [82, 59], x: 1.2 * shine, grow: 1 + 0.1 * ask + 0.06 * shine },
        { parts: [5], about: [47, 70], x: -1.5 * shine, grow: 1 + 0.5 * ask },
        { parts: [9], about: [90, 70], x: -1.5 * shine, grow: 1 + 0.5 * ask },
        { parts: [2], about: [64, 98], grow: [1 - 0.12 * ask + 0.06 * shine, 1], y: 1 * shine },
      ]
    },
  },

  // The two hands press the heart they make: once lightly, once for good.
  '1faf6': {
    icon: 'heart-hands',
    ms: 640,
    large: 1320,
    poses: (p) => {
      const press = pulse(p, 0, 0.45) * 0.6 + pulse(p, 0.4, 1)
      return [{ about: [64, 92], grow: [1 - 0.09 * press, 1 + 0.06 * press], y: -4 * press }]
    },
  },

  // Each star goes out and lights up again in its turn.
  '2728': {
    icon: 'sparkles',
    ms: 1240,
    poses: (p) => {
      const twinkle = (from: number, length: number): Pose => {
        const out = pulse(p, from, from + length)
        return { grow: Math.max(0.02, 1 - 0.85 * out), turn: 40 * out, shown: 1 - 0.5 * out }
      }
      return [
        { parts: [0, 1, 2], about: [83, 63], ...twinkle(0.28, 0.6) },
        { parts: [3, 4, 5], about: [27, 90], ...twinkle(0, 0.45) },
        { parts: [6], about: [46, 28], ...twinkle(0.5, 0.45) },
      ]
    },
  },

  // Two beats and a rest.
  '2764_fe0f': {
    icon: 'red-heart',
    ms: 1120,
    large: 1800,
    poses: (p) => {
      const beat = pulse(p, 0, 0.24) * 0.75 + pulse(p, 0.2, 0.52)
      const rest = pulse(p, 0.5, 0.8)
      return [{ about: [64, 74], grow: [1 - 0.12 * beat + 0.03 * rest, 1 - 0.1 * beat + 0.03 * rest] }]
    },
  },
}
