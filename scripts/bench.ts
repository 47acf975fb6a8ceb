import './tools/manners.ts'
import { statSync } from 'node:fs'
import { type Browser, type BrowserContext, errors } from 'playwright-core'
import { type Backend, startBackend } from '../backend/testing.ts'
import { sampleData, signIn } from './sample/person.ts'
import { openBrowser } from './tools/browser.ts'
import { androidBuild, emptyBuild, webBuild } from './tools/builds.ts'
import { filesIn } from './tools/folders.ts'
import { keep, lookEntries, openPhone, sessionEntries } from './tools/phone.ts'
import { serveWeb } from './tools/web-server.ts'

const RUNS = 7
const SLOWER = 4
const THREE_YEARS = 1096

type Visit = { kilobytes: number; ms: number; requests: number; waves: number }
type Ask = { from: number; to: number }

// One after another, so that none is measured while another is being built.
const builds = { web: await webBuild(), empty: await emptyBuild('web') }
const phones = { ours: await androidBuild(), empty: await emptyBuild('android') }
const { dataDir, ...amina } = await sampleData(THREE_YEARS)
const [backend, browser] = await Promise.all([startBackend(dataDir), openBrowser()])
const session = sessionEntries(await signIn(backend, amina))
const ours = await serveWeb(builds.web, backend.url)
const empty = await serveWeb(builds.empty, backend.url)

const visits: Record<string, Visit[]> = { 'Sign-in screen': [], 'Today, three years of records': [], 'Empty app': [] }
for (let run = 0; run < RUNS; run += 1) {
  visits['Sign-in screen']?.push(await visit(browser, backend, ours.url, {}))
  visits['Today, three years of records']?.push(await visit(browser, backend, ours.url, session))
  visits['Empty app']?.push(await visit(browser, backend, empty.url, {}))
}

console.log(`Until the first screen can be used, processor slowed ${SLOWER} times, medians of ${RUNS} runs`)
const rows = Object.entries(visits).map(([name, runs]) => {
  const middle = (key: keyof Visit) => runs.map((run) => run[key]).sort((a, b) => a - b)[RUNS >> 1]
  return [
    name,
    { kilobytes: middle('kilobytes'), ms: middle('ms'), requests: middle('requests'), waves: middle('waves') },
  ]
})
console.table(Object.fromEntries(rows))
console.log(`Android bundle: ${megabytes(phones.ours)} MB, of an empty app: ${megabytes(phones.empty)} MB`)

await browser.close()
await backend.stop()
process.exit()

async function visit(browser: Browser, { url }: Backend, webUrl: string, kept: Record<string, string>): Promise<Visit> {
  const context = await openPhone(browser)
  await keep(context, webUrl, { ...lookEntries(false), ...kept })
  const page = await context.newPage()
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  const asked = listen(context, url)
  await page.goto(webUrl)
  const usable = () => performance.getEntriesByName('usable').length > 0
  await page.waitForFunction(usable, undefined, { timeout: 30_000 }).catch((error) => {
    if (error instanceof errors.TimeoutError) throw new Error(`${page.url()} never said that it is usable.`)
    throw error
  })
  const loaded = await page.evaluate(() => {
    const ms = performance.getEntriesByName('usable')[0]?.startTime ?? 0
    const files = [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
    const before = (files as PerformanceResourceTiming[]).filter((file) => file.startTime < ms)
    const own = before.filter((file) => file.name.startsWith(location.origin))
    return { ms: Math.round(ms), kilobytes: Math.round(own.reduce((sum, file) => sum + file.transferSize, 0) / 1024) }
  })
  await page.waitForLoadState('networkidle').catch(() => {})
  await context.close()
  return { ...loaded, requests: asked.length, waves: wavesOf(asked) }
}

/** Every request to the backend, with its beginning and end. */
function listen(context: BrowserContext, url: string): Ask[] {
  const asked: Ask[] = []
  context.on('requestfinished', (request) => {
    if (!request.url().startsWith(url)) return
    const { startTime, responseEnd } = request.timing()
    asked.push({ from: startTime, to: startTime + responseEnd })
  })
  return asked
}

/** A request that begins after the first answer to a wave may have waited for it: there the next wave begins. */
function wavesOf(asked: Ask[]): number {
  let waves = 0
  let firstAnswer = Number.NEGATIVE_INFINITY
  for (const { from, to } of asked.sort((a, b) => a.from - b.from)) {
    if (from > firstAnswer) {
      waves += 1
      firstAnswer = to
    } else firstAnswer = Math.min(firstAnswer, to)
  }
  return waves
}

function megabytes(folder: string): string {
  const code = filesIn(folder).filter((file) => file.endsWith('.hbc'))
  return (code.reduce((sum, file) => sum + statSync(file).size, 0) / 1024 ** 2).toFixed(1)
}
