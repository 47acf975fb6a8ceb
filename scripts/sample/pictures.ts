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

/** A drawn face from the front or a side, with so many red spots, and its small copy for lists. */
export async function makeFace(
  side: 'front' | 'left' | 'right',
  spots: number,
): Promise<{ file: Buffer; copy: Buffer }> {
  const turn = { front: 0, left: -46, right: 46 }[side]
  const middle = 360 + turn
  const eyes = [middle - 74 + turn * 0.5, middle + 74 + turn * 0.5].map(
    (
      x,
    ) => `<ellipse cx="${x}" cy="440" rx="21" ry="11" fill="#FFF"/><circle cx="${x + turn * 0.1}" cy="440" r="10" fill="#3B2A22"/>
      <path d="M${x - 30} 408q30 -18 60 0" stroke="#3B2A22" stroke-width="8" fill="none" stroke-linecap="round"/>`,
  )
  const red = Array.from({ length: spots }, (_, n) => {
    const [x, y] = [middle - 120 + chance('spot', side, n) * 240, 480 + chance('spot', side, n, 'y') * 130]
    return `<circle cx="${x}" cy="${y}" r="${4 + chance(n, 'size') * 5}" fill="#C4574A" opacity="0.45"/>`
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="720" height="960">
    <rect width="100%" height="100%" fill="#DCE3DC"/><path d="M90 960q40 -200 270 -200t270 200z" fill="#6E8B86"/>
    <rect x="300" y="620" width="120" height="190" rx="50" fill="#B9805C"/>
    <path d="M150 470q-10 -300 210 -300t210 300q0 170 -60 260h-300q-60 -90 -60 -260z" fill="#2E211C"/>
    <ellipse cx="${360 + turn * 0.4}" cy="470" rx="170" ry="222" fill="#CF966F"/>${eyes.join('')}
    <path d="M${middle + turn * 0.6} 450q${turn >= 0 ? 20 : -20} 60 0 74" stroke="#A9704D" stroke-width="7" fill="none" stroke-linecap="round"/>
    <path d="M${middle - 46 + turn * 0.5} 584q46 32 92 0" stroke="#9C4B43" stroke-width="11" fill="none" stroke-linecap="round"/>
    ${red.join('')}</svg>`
  const drawn = sharp(Buffer.from(svg))
  const [file, copy] = await Promise.all([
    drawn.clone().jpeg({ quality: 78 }).toBuffer(),
    drawn.clone().resize(400).jpeg({ quality: 70 }).toBuffer(),
  ])
  return { file, copy }
}

/** The label on a jar of cream. */
export async function makeLabel(): Promise<Buffer> {
  const lines = Array.from(
    { length: 6 },
    (_, n) => `<rect x="215" y="${470 + n * 26}" width="${290 - n * 17}" height="9"/>`,
  )
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="720" height="960">
    <rect width="100%" height="100%" fill="#D9CDBB"/><rect x="150" y="190" width="420" height="120" rx="26" fill="#F4F1EA"/>
    <rect x="130" y="300" width="460" height="470" rx="54" fill="#8FA99A"/>
    <rect x="180" y="370" width="360" height="300" rx="14" fill="#FBF9F3"/>
    <rect x="215" y="408" width="210" height="30" fill="#33453C"/><g fill="#8B968F">${lines.join('')}</g></svg>`
  return sharp(Buffer.from(svg)).jpeg({ quality: 78 }).toBuffer()
}
