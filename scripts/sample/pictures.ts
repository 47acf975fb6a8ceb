import sharp from 'sharp'
import { chance, pick } from './writing.ts'

const SKIES = [
  ['#F7C58B', '#F0A07A', '#7D6A8C'],
  ['#BFE0EE', '#E9F1EA', '#F6E7C8'],
  ['#2B3357', '#5A4E7C', '#C97F7A'],
  ['#9EC3C9', '#CFE0D6', '#F3EBD9'],
] as const
const LANDS = [
  ['#5F7F6B', '#3E5B4C', '#24382F'],
  ['#8A8F5C', '#62703F', '#3C4A2B'],
  ['#6B7FA0', '#44597A', '#263750'],
] as const

/** A ridge from the left to the right edge, as a path that is filled down to the ground. */
function ridge(seed: string, width: number, height: number, top: number, rough: number): string {
  const steps = 7
  const at = (n: number) => Math.round(top + (chance(seed, n) - 0.5) * rough)
  const curves = Array.from({ length: steps }, (_, n) => {
    const [x, next] = [(n * width) / steps, ((n + 1) * width) / steps]
    const middle = (x + next) / 2
    return `C${middle} ${at(n)} ${middle} ${at(n + 1)} ${next} ${at(n + 1)}`
  })
  return `M0 ${at(0)} ${curves.join(' ')} V${height} H0 Z`
}

/** A small landscape as a photo file, always the same for the same seed. No two seeds look alike. */
export async function makePicture(seed: string): Promise<Buffer> {
  const [width, height] = chance(seed, 'upright') < 0.3 ? [480, 640] : [640, 480]
  const sky = pick(SKIES, seed, 'sky')
  const land = pick(LANDS, seed, 'land')
  const [sunX, sunY] = [width * (0.2 + chance(seed, 'x') * 0.6), height * (0.2 + chance(seed, 'y') * 0.25)]
  const stops = sky.map((color, n) => `<stop offset="${n / 2}" stop-color="${color}"/>`).join('')
  const hills = land.map((color, n) => {
    const path = ridge(`${seed} ${n}`, width, height, height * (0.55 + n * 0.15), height * 0.16)
    return `<path d="${path}" fill="${color}"/>`
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <linearGradient id="sky" x2="0" y2="1">${stops}</linearGradient>
    <rect width="100%" height="100%" fill="url(#sky)"/>
    <circle cx="${sunX}" cy="${sunY}" r="${height * 0.07}" fill="#FFF6DE" opacity="0.9"/>${hills.join('')}</svg>`
  return sharp(Buffer.from(svg)).jpeg({ quality: 72 }).toBuffer()
}

/** A meal on its plate, seen from above. */
export async function makeMeal(): Promise<Buffer> {
  const leaves = Array.from({ length: 9 }, (_, n) => {
    const [x, y] = [250 + chance('leaf', n) * 130, 170 + chance('leaf', n, 'y') * 130]
    return `<ellipse cx="${x}" cy="${y}" rx="24" ry="9" fill="#6F9A4E" transform="rotate(${n * 40} ${x} ${y})"/>`
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="480">
    <rect width="100%" height="100%" fill="#B98A5E"/><path d="M0 150H640M0 330H640" stroke="#A87A50" stroke-width="5"/>
    <circle cx="320" cy="244" r="196" fill="#8C6440" opacity="0.5"/><circle cx="320" cy="236" r="192" fill="#FBF7EE"/>
    <circle cx="320" cy="236" r="142" fill="#EFE8DA"/><circle cx="320" cy="236" r="128" fill="#DFA044"/>
    <path d="M240 200q60 -70 150 -20t-20 110q-80 50 -130 -10z" fill="#F3E7C4"/>${leaves.join('')}</svg>`
  return sharp(Buffer.from(svg)).jpeg({ quality: 78 }).toBuffer()
}
