import './tools/manners.ts'
import { statSync } from 'node:fs'
import type { Browser } from 'playwright-core'
import { type Backend, operate, startBackend } from '../backend/testing.ts'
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
const MONTH = 30
const THREE_YEARS = 1096
const TEN_YEARS = 3653

/** `text` stands on the screen itself; `last` comes only with what the backend knows, and the screen is whole. */
type Screen = { name: string; url: string; text: string; last: string; kept: Record<string, string>; backend: Backend }
type Load = { ms: number; whole: number; kilobytes: number }
type Talk = { requests: number; waves: number; answers: number }

// One after another, so that none is measured while another is being built.
const builds = { web: await webBuild(), empty: await emptyBuild('web') }
const phones = { ours: await androidBuild(), empty: await emptyBuild('android') }
const backends: Backend[] = []
const signedIn = [
  await todayOf('a month', MONTH),
  await todayOf('three years', THREE_YEARS),
  await todayOf('ten years', TEN_YEARS),
  await todayOf('ten years, every habit kept', TEN_YEARS, keepEveryDay),
]
const [first] = signedIn
if (!first) throw new Error('Nobody has signed in')
const empty = await serveWeb(builds.empty, first.backend.url)
const screens: Screen[] = [
  { ...first, name: 'Empty app', url: empty.url, text: 'Nothing here', last: 'Nothing here', kept: {} },
  { ...first, name: 'Sign-in', text: 'Continue with Google', last: 'Continue with Google', kept: {} },
  ...signedIn,
]

const browser = await openBrowser()
const runs = new Map(screens.map(({ name }) => [name, [] as Load[]]))
for (let run = 0; run < RUNS; run += 1) {
  for (const screen of screens) runs.get(screen.name)?.push(await load(browser, screen))
}

console.log(`Until a screen's own words stand there, processor slowed ${SLOWER} times, medians of ${RUNS} runs`)
const emptyMs = spread(runs.get('Empty app')).ms
const rows: Record<string, object> = {}
for (const screen of screens) {
  const { ms, from, to, whole, kilobytes } = spread(runs.get(screen.name))
  const times = (ms / emptyMs).toFixed(1)
  rows[screen.name] = { ms, from, to, 'of empty': times, whole, 'code KB': kilobytes, ...(await talk(browser, screen)) }
}
console.table(rows)
console.log(`Android bundle: ${megabytes(phones.ours)} MB, of an empty app: ${megabytes(phones.empty)} MB`)

await browser.close()
await Promise.all(backends.map((backend) => backend.stop()))
process.exit()

/** Today, as somebody sees it who has kept records for so long. */
async function todayOf(span: string, days: number, change?: (backend: Backend) => Promise<unknown>): Promise<Screen> {
  const { dataDir, ...amina } = await sampleData(days)
  const backend = await startBackend(dataDir)
  backends.push(backend)
  await change?.(backend)
  const kept = sessionEntries(await signIn(backend, amina))
  return {
    name: `Today, ${span}`,
    url: (await serveWeb(builds.web, backend.url)).url,
    text: "Today's page",
    last: 'Write 3 lines',
    kept,
    backend,
  }
}

/** The longest runs there can be. */
function keepEveryDay(backend: Backend) {
  return operate(
    `insert into habit_logs (user_id, habit_id, date)
     select h.user_id, h.id, day::date from habits h, generate_series(h.created_at::date, current_date - 1, interval '1 day') day
     on conflict (habit_id, date) do update set status = 'done'`,
    [],
    backend.url,
  )
}

/** What a browser loads, and how long it takes, until the screen's words can be seen. */
async function load(browser: Browser, { url, text, last, kept }: Screen): Promise<Load> {
  const context = await openPhone(browser)
  await keep(context, url, { ...lookEntries(false), ...kept })
  const page = await context.newPage()
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  // Looked for at each new picture, by the page itself: whoever asks from outside waits for the slowed processor.
  await page.addInitScript(
    (marks) => {
      const look = () => {
        // Some of its spaces break no line.
        const there = (document.body?.textContent ?? '').replaceAll('\u00a0', ' ')
        while (marks[0] && there.includes(marks[0][1])) performance.mark(marks.shift()?.[0] ?? '')
        if (marks.length > 0) requestAnimationFrame(look)
      }
      look()
    },
    [
      ['words', text],
      ['whole', last],
    ] as [string, string][],
  )
  await page.goto(url)
  await page.waitForFunction(() => performance.getEntriesByName('whole').length > 0)
  const loaded = await page.evaluate(() => {
    const [ms = 0, whole = 0] = ['words', 'whole'].map((name) =>
      Math.round(performance.getEntriesByName(name)[0]?.startTime ?? 0),
    )
    const files = [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
    const before = (files as PerformanceResourceTiming[]).filter((file) => file.startTime < ms)
    const own = before.filter((file) => file.name.startsWith(location.origin))
    return { ms, whole, kilobytes: Math.round(own.reduce((sum, file) => sum + file.transferSize, 0) / 1024) }
  })
  await context.close()
  return loaded
}

/**
 * What the app asks the backend until it has nothing more to ask. Every answer is late, so that what waits for one can be
 * told from what doesn't: a request made after the first answer to a wave begins the next wave.
 */
async function talk(browser: Browser, { backend, url, text, kept }: Screen): Promise<Talk> {
  const context = await openPhone(browser)
  await keep(context, url, { ...lookEntries(false), ...kept })
  let [requests, waves, answers, open, answered, last] = [0, 0, 0, 0, true, Date.now()]
  await context.route(`${backend.url}/**`, async (route) => {
    requests += 1
    open += 1
    if (answered) waves += 1
    answered = false
    await new Promise((done) => setTimeout(done, LATE_MS))
    const response = await route.fetch().catch(() => null)
    if (response) {
      answers += (await response.body()).length / 1024
      await route.fulfill({ response }).catch(() => {})
    }
    answered = true
    open -= 1
    last = Date.now()
  })
  const page = await context.newPage()
  await page.goto(url)
  await page.getByText(text).first().waitFor()
  last = Date.now()
  while (open > 0 || Date.now() - last < QUIET_MS) await page.waitForTimeout(100)
  await context.close()
  return { requests, waves, answers: Math.round(answers) }
}

function spread(loads: Load[] = []) {
  const times = loads.map(({ ms }) => ms).sort((a, b) => a - b)
  const wholes = loads.map(({ whole }) => whole).sort((a, b) => a - b)
  const { kilobytes = 0 } = loads[0] ?? {}
  const middle = loads.length >> 1
  return { ms: times[middle] ?? 0, from: times[0] ?? 0, to: times.at(-1) ?? 0, whole: wholes[middle] ?? 0, kilobytes }
}

function megabytes(folder: string): string {
  const code = filesIn(folder).filter((file) => file.endsWith('.hbc'))
  return (code.reduce((sum, file) => sum + statSync(file).size, 0) / 1024 ** 2).toFixed(1)
}
