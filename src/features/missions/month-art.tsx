import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { useNotebook } from '@/core/look/notebook'

/** A stroke in a square of 64: an outline, [x, y, width, height, radius] or [x, y, radius]. */
type Stroke = string | [number, number, number, number, number] | [number, number, number]
type Art = { ink: Stroke[]; accent: Stroke[] }

const ARTS: Record<string, Art> = {
  calendar: {
    ink: [[12, 14, 40, 38, 4], 'M12 24H52M22 10V18M42 10V18'],
    accent: ['M32 30L34 35.2L39.6 35.5L35.2 39.1L36.7 44.5L32 41.4L27.3 44.5L28.8 39.1L24.4 35.5L30 35.2Z'],
  },
  notebook: { ink: [[14, 10, 34, 44, 4], 'M37 10V23L40.5 20L44 23V10'], accent: ['M21 31H41M21 38H41M21 45H33'] },
  lantern: {
    ink: ['M32 6V10M26 10H38', 'M26 14H38L44 21V41L38 48H26L20 41V21Z', 'M20 21H44M20 41H44M27 54H37'],
    accent: ['M32 25C36 29 37 31 37 33A5 5 0 0 1 27 33C27 31 28 29 32 25Z'],
  },
  sprout: {
    ink: ['M17 40H47L42 56H22Z', 'M32 40V22'],
    accent: ['M32 30C24 30 20 26 19 19C27 19 32 22 32 30Z', 'M32 24C32 16 37 12 45 12C45 20 40 24 32 24Z'],
  },
  books: { ink: [[12, 40, 40, 9, 2], [16, 30, 34, 10, 2], 'M19 40V49'], accent: [[14, 20, 32, 10, 2]] },
  glass: {
    ink: ['M18 12H46L42 54H22Z'],
    accent: ['M19.8 28H44.2', 'M32 34C35 38 36 40 36 42A4 4 0 0 1 28 42C28 40 29 38 32 34Z'],
  },
  sun: {
    ink: [
      'M32 17V12M32 43V48M45 30H50M19 30H14',
      'M41.2 20.8L44.7 17.3M22.8 20.8L19.3 17.3M41.2 39.2L44.7 42.7M22.8 39.2L19.3 42.7',
      'M10 55H54',
    ],
    accent: [[32, 30, 9]],
  },
  path: {
    ink: ['M12 55C30 54 46 49 41 39C37 31 21 33 24 23C26 15 37 15 44 8'],
    accent: ['M20 47V42M49 37V32M16 28V23M38 24V19'],
  },
  lamps: {
    ink: [
      'M20 6V16M44 6V16',
      'M12 28C12 20 15 16 20 16C25 16 28 20 28 28Z',
      'M36 28C36 20 39 16 44 16C49 16 52 20 52 28Z',
      'M8 46C14 54 26 54 32 47C38 54 50 54 56 46',
    ],
    accent: [
      [20, 33, 3.5],
      [44, 33, 3.5],
    ],
  },
  clock: {
    ink: [[32, 34, 16], 'M15 21C13 14 20 9 25 14M49 21C51 14 44 9 39 14', 'M22 47L18 53M42 47L46 53'],
    accent: ['M32 23V34L40 38.5'],
  },
  leaf: {
    ink: ['M18 46C12 26 28 12 50 12C52 34 38 52 18 46Z', 'M18 46C15 48 12 51 10 55'],
    accent: ['M18 46C28 38 36 29 42 20M27 39H38M34 31V22'],
  },
  note: { ink: [[12, 16, 40, 32, 3], 'M13 18L32 33L51 18'], accent: ['M24 41H40'] },
}

/** Themes whose drawing is that of another name. */
const ALIASES: Record<string, string> = {
  'looking-back': 'calendar',
  'fresh-start': 'notebook',
  'gentle-month': 'lantern',
  'spring-reset': 'sprout',
  'study-and-focus': 'books',
  steady: 'glass',
  'summer-start': 'sun',
  'out-and-about': 'path',
  'our-month': 'lamps',
  'back-to-routine': 'clock',
  'slow-down': 'leaf',
  'inward-then-out': 'note',
}

const artOf = (key: string): Art | undefined => {
  const name = Object.hasOwn(ALIASES, key) ? (ALIASES[key] ?? key) : key
  return Object.hasOwn(ARTS, name) ? ARTS[name] : undefined
}

type Props = { artKey: string; accent: string; size?: number }

/** The small line drawing of a month. */
export function MonthArt({ artKey, accent, size = 56 }: Props) {
  const look = useNotebook()
  const art = artOf(artKey)
  if (!art) return null
  return (
    <Svg width={size} height={size} viewBox="0 0 64 64" aria-hidden>
      {art.ink.map((stroke) => (
        <Line key={String(stroke)} stroke={stroke} color={look.ink} />
      ))}
      {art.accent.map((stroke) => (
        <Line key={String(stroke)} stroke={stroke} color={accent} />
      ))}
    </Svg>
  )
}

function Line({ stroke, color }: { stroke: Stroke; color: string }) {
  const pen = { stroke: color, strokeWidth: 2, fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const
  if (typeof stroke === 'string') return <Path d={stroke} {...pen} />
  if (stroke.length === 3) return <Circle cx={stroke[0]} cy={stroke[1]} r={stroke[2]} {...pen} />
  const [x, y, width, height, rx] = stroke
  return <Rect x={x} y={y} width={width} height={height} rx={rx} {...pen} />
}
