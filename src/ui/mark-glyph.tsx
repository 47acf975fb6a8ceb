import Svg, { Circle, Path } from 'react-native-svg'
import { useNotebook } from '@/core/look/notebook'
import type { AvatarMark } from './avatar-mark'
import { LampMark } from './motion/lamp'

const WAVE = 'M3 11 Q6 7 9 11 Q12 15 15 11 Q18 7 21 11'
const WAVE_BELOW = 'M3 16 Q6 12 9 16 Q12 20 15 16 Q18 12 21 16'

type Drawing = { line: string; accent?: string; dot?: { x: number; y: number; r: number } }

const DRAWINGS: Record<Exclude<AvatarMark, 'lamp'>, Drawing> = {
  leaf: { line: 'M5 19 C5 11 10 5 19 5 C19 14 13 19 5 19 Z', accent: 'M5 19 L13 11' },
  moon: { line: 'M16 4 A8 8 0 1 0 20 16 A7 7 0 0 1 16 4 Z', dot: { x: 18.5, y: 5.5, r: 1.3 } },
  wave: { line: WAVE, accent: WAVE_BELOW },
  hill: { line: 'M2 19 L9 10 L13 15 L16 12 L22 19 Z', dot: { x: 17, y: 6, r: 2 } },
}

/** One of the drawn marks, in a square of `size`. */
export function MarkGlyph({ mark, size }: { mark: AvatarMark; size: number }) {
  const look = useNotebook()
  if (mark === 'lamp') return <LampMark size={size} />
  const { line, accent, dot } = DRAWINGS[mark] ?? DRAWINGS.hill
  const pen = { strokeWidth: 1.6, strokeLinecap: 'round', strokeLinejoin: 'round', fill: 'none' } as const
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <Path d={line} stroke={look.inkSoft} {...pen} />
      {accent && <Path d={accent} stroke={look.amber} {...pen} />}
      {dot && <Circle cx={dot.x} cy={dot.y} r={dot.r} fill={look.amber} />}
    </Svg>
  )
}
