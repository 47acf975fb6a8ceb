import './tools/manners.ts'
import { statSync } from 'node:fs'
import type { Browser } from 'playwright-core'
import { startBackend } from '../backend/testing.ts'
import { sampleData, signIn } from './sample/person.ts'
import { openBrowser } from './tools/browser.ts'
import { androidBuild, emptyBuild, webBuild } from './tools/builds.ts'
import { filesIn } from './tools/folders.ts'
import { keep, lookEntries, openPhone, sessionEntries } from './tools/phone.ts'
import { serveWeb } from './tools/web-server.ts'

const RUNS = 7
const SLOWER = 4
const LATE_MS = 500
const QUIET_MS = 1_500
const THREE_YEARS = 1096

type Load = { kilobytes: number; ms: number }
type Talk = { requests: number; waves: number }

// One after another, so that none is measured while another is being built.
const builds = { web: await webBuild(), empty: await emptyBuild('web') }
const phones = { ours: await androidBuild(), empty: await emptyBuild('android') }
const { dataDir, ...amina } = await sampleData(THREE_YEARS)
const [backend, browser] = await Promise.all([startBackend(dataDir), openBrowser()])
const session = sessionEntries(await signIn(backend, amina))
const ours = await serveWeb(builds.web, backend.url)
const empty = await serveWeb(builds.empty, backend.url)

const screens = [
  { name: 'Sign-in screen', url: ours.url, kept: {} },
  { name: 'Today, three years of records', url: ours.url, kept: session },
  { name: 'Empty app', url: empty.url, kept: {} },
]
const runs = screens.map(() => [] as (Load & Talk)[])
for (let run = 0; run < RUNS; run += 1) {
  for (const [at, { url, kept }] of screens.entries()) {
    const loaded = await load(browser, url, kept)
    runs[at]?.push({ ...loaded, ...(await talk(browser, backend.url, url, kept)) })
  }
}

console.log(`Until the first screen can be used, processor slowed ${SLOWER} times, medians of ${RUNS} runs`)
const rows = screens.map(({ name }, at) => {
  const middle = (key: keyof Load | keyof Talk) => runs[at]?.map((run) => run[key]).sort((a, b) => a - b)[RUNS >> 1]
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

function isUsable(): boolean {
  return performance.getEntriesByName('usable').length > 0
}

/** What a browser loads, and how long it takes, until the app says that it can be used. */
async function load(browser: Browser, webUrl: string, kept: Record<string, string>): Promise<Load> {
  const context = await openPhone(browser)
  await keep(context, webUrl, { ...lookEntries(false), ...kept })
  const page = await context.newPage()
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  await page.goto(webUrl)
  await page.waitForFunction(isUsable)
  const loaded = await page.evaluate(() => {
    const ms = performance.getEntriesByName('usable')[0]?.startTime ?? 0
    const files = [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
    const before = (files as PerformanceResourceTiming[]).filter((file) => file.startTime < ms)
    const own = before.filter((file) => file.name.startsWith(location.origin))
    return { ms: Math.round(ms), kilobytes: Math.round(own.reduce((sum, file) => sum + file.transferSize, 0) / 1024) }
  })
  await context.close()
  return loaded
}

/**
 * What the app asks the backend until it has nothing more to ask. Every answer is late, so that what waits for one can be
 * told from what doesn't: a request made after the first answer to a wave begins the next wave.
 */
async function talk(browser: Browser, backendUrl: string, webUrl: string, kept: Record<string, string>): Promise<Talk> {
  const context = await openPhone(browser)
  await keep(context, webUrl, { ...lookEntries(false), ...kept })
  let [requests, waves, open, answered, last] = [0, 0, 0, true, Date.now()]
  await context.route(`${backendUrl}/**`, async (route) => {
    requests += 1
    open += 1
    if (answered) waves += 1
    answered = false
    await new Promise((done) => setTimeout(done, LATE_MS))
    await route.continue().catch(() => {})
    answered = true
    open -= 1
    last = Date.now()
  })
  const page = await context.newPage()
  await page.goto(webUrl)
  await page.waitForFunction(isUsable)
  last = Date.now()
  while (open > 0 || Date.now() - last < QUIET_MS) await page.waitForTimeout(100)
  await context.close()
  return { requests, waves }
}

function megabytes(folder: string): string {
  const code = filesIn(folder).filter((file) => file.endsWith('.hbc'))
  return (code.reduce((sum, file) => sum + statSync(file).size, 0) / 1024 ** 2).toFixed(1)
}
