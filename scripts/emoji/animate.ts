/**
 * Makes the animated emoji: `node scripts/emoji/animate.ts [key …]` draws every scene of scenes.ts frame by frame. The
 * small ones travel with the app (assets/emoji). The large ones, which are also slower, lie in the backend's bucket
 * "emoji"; this machine's backend has them from the start (backend/files). Each plays once.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import sharp from 'sharp'
import { ROOT } from '../tools/folders.ts'
import { type Drawing, draw, takeApart } from './drawing.ts'
import { SCENES, type Scene } from './scenes.ts'

const FRAME_MS = 40

const SMALL = { folder: join(ROOT, 'assets/emoji'), pixels: 256, quality: 55 }
const LARGE = { folder: join(ROOT, 'backend/files/emoji/v1'), pixels: 420, quality: 40 }
const LENGTHS = join(ROOT, 'src/ui/emoji/remote-lengths.ts')

const set = createRequire(import.meta.url)('@iconify-json/noto/icons.json') as {
  icons: Record<string, { body: string }>
}
const wanted = process.argv.slice(2)
const largeMs = ({ ms = 0, large = Math.round((ms * 1.5) / FRAME_MS) * FRAME_MS }: Scene) => large

mkdirSync(LARGE.folder, { recursive: true })
for (const [key, scene] of Object.entries(SCENES)) {
  if (wanted.length > 0 && !wanted.includes(key)) continue
  const drawing = takeApart(set.icons[scene.icon]?.body ?? '', scene.without)
  const sizes = [
    scene.ms ? await write(key, scene, drawing, scene.ms, SMALL) : 0,
    await write(key, scene, drawing, largeMs(scene), LARGE),
  ]
  console.log(`${key} ${scene.icon}: ${sizes.map((size) => `${Math.round(size / 1024)} kB`).join(', ')}`)
}

// The table is written between its braces.
const lengths = Object.entries(SCENES)
  .map(([key, scene]) => `  '${key}': ${largeMs(scene)},\n`)
  .sort()
writeFileSync(LENGTHS, readFileSync(LENGTHS, 'utf8').replace(/= \{[^}]*\}/, `= {\n${lengths.join('')}}`))

async function write(key: string, scene: Scene, drawing: Drawing, ms: number, file: typeof SMALL): Promise<number> {
  const count = ms / FRAME_MS
  // The last frame is the emoji at rest, where the picture stops.
  const frames = Array.from({ length: count }, (_, i) => draw(drawing, scene.poses(i / (count - 1)), file.pixels))
  const { size } = await sharp(frames, { join: { animated: true } })
    .webp({
      quality: file.quality,
      alphaQuality: 80,
      effort: 6,
      minSize: true,
      loop: 1,
      delay: frames.map(() => FRAME_MS),
    })
    .toFile(join(file.folder, `${key}.webp`))
  return size
}
