import './tools/manners.ts'
import { mkdirSync, readdirSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { startBackend } from '../backend/testing.ts'
import { type Journey, journeys } from '../journeys/stage.ts'
import { openBrowser } from './tools/browser.ts'
import { webBuild } from './tools/builds.ts'
import { ROOT } from './tools/folders.ts'
import { type House, setStage, type Watch } from './tools/stage.ts'
import { serveWeb } from './tools/web-server.ts'

// Plays the journeys side by side, all or those whose file or name holds one of the words: npm run journeys -- diary
// One that failed is played once more when nothing else runs. What went wrong at first stays on the page to be read.
const LONGEST_MS = 90_000
const SIDE_BY_SIDE = Math.max(2, Math.min(6, availableParallelism() - 2))
const pictures = join(ROOT, 'looks/failed')

// Whatever the hour, it is between two and three in the afternoon where the journeys play: a zone is chosen for that.
const ahead = 14 - new Date().getUTCHours()
process.env.TZ = ahead === 0 ? 'UTC' : `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`

const words = process.argv.slice(2).map((word) => word.toLowerCase())
const asked = await journeysAbout(words)
if (asked.length === 0) {
  console.log(`No journey is about ${words.join(' or ')}.`)
  process.exit(1)
}

const [folder, backend, browser] = await Promise.all([webBuild(), startBackend(), openBrowser()])
const web = await serveWeb(folder, backend.url)
const house: House = { browser, webUrl: web.url, backendUrl: backend.url }
const failed: Journey[] = []
const waiting = [...asked]
const players = Array.from({ length: SIDE_BY_SIDE }, async () => {
  for (let next = waiting.shift(); next; next = waiting.shift()) {
    if (!(await play(next))) failed.push(next)
  }
})
await Promise.all(players)

// More than a few aren't the machine's moods.
let mended = 0
if (failed.length <= 3) {
  for (const journey of failed) {
    if (!(await play(journey))) continue
    mended += 1
    console.log(`Passed only when played again: ${journey.name}`)
  }
}

await browser.close()
web.stop()
await backend.stop()
const passed = asked.length - failed.length + mended
console.log(`${passed} passed, ${asked.length - passed} failed`)
process.exit(passed === asked.length ? 0 : 1)

async function journeysAbout(words: string[]): Promise<Journey[]> {
  const found: Journey[] = []
  const files = readdirSync(join(ROOT, 'journeys')).filter((name) => name.endsWith('.journey.ts'))
  for (const file of files.sort()) {
    const before = journeys.length
    await import(join(ROOT, 'journeys', file))
    const told = journeys.slice(before)
    const isAsked = ({ name }: Journey) => words.some((word) => `${file} ${name}`.toLowerCase().includes(word))
    found.push(...(words.length === 0 ? told : told.filter(isAsked)))
  }
  return found
}

async function play({ name, signedOut, moving, laptop, play }: Journey): Promise<boolean> {
  const watch: Watch = { complaints: [], pages: [] }
  const begun = Date.now()
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLong = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error(`It was not done after ${LONGEST_MS / 1000} seconds`)), LONGEST_MS)
  })
  try {
    const stage = await setStage(house, watch, signedOut ? null : 'Noor', { still: !moving, laptop })
    await Promise.race([play(stage), tooLong])
    if (watch.complaints.length > 0) throw new Error('The page complained')
    console.log(`✓ ${name} (${((Date.now() - begun) / 1000).toFixed(1)} s)`)
    return true
  } catch (error) {
    console.log(`✗ ${name}\n${whereAndWhy(error as Error)}`)
    for (const complaint of new Set(watch.complaints)) console.log(`  the page ${complaint.slice(0, 1500)}`)
    for (const file of await savePictures(watch, name)) console.log(`  ${file}`)
    return false
  } finally {
    clearTimeout(timer)
    await Promise.all(watch.pages.map((page) => page.context().close()))
  }
}

/** The message, and the journey's own line. */
function whereAndWhy({ message, stack = '' }: Error): string {
  const line = stack.split('\n').find((text) => text.includes('.journey.ts'))
  return [message, line].filter(Boolean).join('\n').replace(/^/gm, '  ')
}

async function savePictures({ pages }: Watch, name: string): Promise<string[]> {
  mkdirSync(pictures, { recursive: true })
  const files = pages.map((_, at) => join(pictures, `${name.replace(/\W+/g, '-')}${at > 0 ? `-${at + 1}` : ''}.png`))
  const saved = pages.map((page, at) =>
    page.screenshot({ path: files[at] }).then(
      () => true,
      () => false,
    ),
  )
  const done = await Promise.all(saved)
  return files.filter((_, at) => done[at])
}
