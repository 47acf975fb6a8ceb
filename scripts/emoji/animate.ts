/**
 * Makes the animated emoji that travel with the app: `node scripts/emoji/animate.ts [key …]` draws every scene of
 * scenes.ts frame by frame and writes assets/emoji/<key>.webp, which plays once.
 */
import { createRequire } from 'node:module'
import { join } from 'node:path'
import sharp from 'sharp'
import { draw, takeApart } from './drawing.ts'
import { SCENES } from './scenes.ts'

const SIZE = 256
const FRAME_MS = 40

const set = createRequire(import.meta.url)('@iconify-json/noto/icons.json') as {
  icons: Record<string, { body: string }>
}
const folder = process.env.OUT ?? join(import.meta.dirname, '../../assets/emoji')
const wanted = process.argv.slice(2)
let total = 0

for (const [key, scene] of Object.entries(SCENES)) {
  if (wanted.length > 0 && !wanted.includes(key)) continue
  const drawing = takeApart(set.icons[scene.icon]?.body ?? '', scene.without)
  const count = scene.ms / FRAME_MS
  // The last frame is the emoji at rest, where the picture stops.
  const frames = Array.from({ length: count }, (_, i) => draw(drawing, scene.poses(i / (count - 1)), SIZE))
  const { size } = await sharp(frames, { join: { animated: true } })
    .webp({ quality: 55, alphaQuality: 80, effort: 6, minSize: true, loop: 1, delay: frames.map(() => FRAME_MS) })
    .toFile(join(folder, `${key}.webp`))
  total += size
  console.log(`${key} ${scene.icon}: ${count} frames, ${Math.round(size / 1024)} kB`)
}
console.log(`${Math.round(total / 1024)} kB in all`)
