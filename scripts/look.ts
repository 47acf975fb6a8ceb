import './tools/manners.ts'
import { mkdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { parseArgs } from 'node:util'
import type { Browser } from 'playwright-core'
import { startBackend } from '../backend/testing.ts'
import { sampleData, signIn } from './sample/person.ts'
import { healthEntries } from './sample/phone-health.ts'
import { openBrowser } from './tools/browser.ts'
import { webBuild } from './tools/builds.ts'
import { ROOT } from './tools/folders.ts'
import {
  BROWSERS_OWN,
  goOffline,
  keep,
  lookEntries,
  openKeyboard,
  openPhone,
  press,
  sessionEntries,
  setTextSize,
  settled,
  write,
} from './tools/phone.ts'
import { serveWeb } from './tools/web-server.ts'

const HELP = `Saves a picture of each path, as the sample person sees it: npm run look -- /journal /day?date=2026-05-01

  --out            signed out
  --light, --dark  only this look
  --width 320      a narrower or wider phone (390)
  --height 2400    a longer one, to see a whole screen at once (844)
  --scroll 600     scrolled down so far
  --text 130       with larger text, in per cent
  --offline        without a connection, after the screen was open once
  --press "Save"   after a press on what bears this name
  --keyboard       with the keyboard up, over the bottom of the screen
  --write Name=Jo  after writing into the field of this name; several steps happen in their order
  --to folder      where the pictures go (looks)`

const {
  values: asked,
  positionals: paths,
  tokens,
} = parseArgs({
  allowPositionals: true,
  tokens: true,
  options: {
    out: { type: 'boolean' },
    light: { type: 'boolean' },
    dark: { type: 'boolean' },
    offline: { type: 'boolean' },
    keyboard: { type: 'boolean' },
    help: { type: 'boolean' },
    width: { type: 'string', default: '390' },
    height: { type: 'string', default: '844' },
    scroll: { type: 'string', default: '0' },
    text: { type: 'string', default: '100' },
    press: { type: 'string', multiple: true },
    write: { type: 'string', multiple: true },
    to: { type: 'string', default: join(ROOT, 'looks') },
  },
})

if (asked.help) {
  console.log(HELP)
  process.exit(0)
}

const [folder, { dataDir, ...amina }, browser] = await Promise.all([webBuild(), sampleData(60), openBrowser()])
const backend = await startBackend(dataDir)
const session = asked.out ? null : await signIn(backend, amina)
const web = await serveWeb(folder, backend.url)
const to = resolve(asked.to)
mkdirSync(to, { recursive: true })

const looks = asked.light === asked.dark ? ['light', 'dark'] : [asked.dark ? 'dark' : 'light']
const pictures = (paths.length > 0 ? paths : ['/']).flatMap((path) => looks.map((look) => ({ path, look })))
await Promise.all(pictures.map(({ path, look }) => picture(browser, path, look)))

await browser.close()
web.stop()
await backend.stop()
process.exit()

async function picture(browser: Browser, path: string, look: string): Promise<void> {
  const [width, height] = [Number(asked.width), Number(asked.height)]
  const context = await openPhone(browser, {
    width,
    height,
    dark: look === 'dark',
  })
  await keep(context, web.url, {
    ...lookEntries(look === 'dark'),
    ...sessionEntries(session),
    ...healthEntries(Date.now(), undefined, session?.user.id),
  })

  const page = await context.newPage()
  await setTextSize(page, Number(asked.text) / 100)
  const complaints = new Set<string>()
  page.on('pageerror', (error) => complaints.add(`${error.stack ?? error}`))
  page.on('console', (line) => {
    if (line.type() === 'error' && !BROWSERS_OWN.test(line.text())) complaints.add(line.text())
  })
  page.on('response', (answer) => {
    if (answer.status() >= 400) complaints.add(`${answer.status()} for ${new URL(answer.url()).pathname}`)
  })

  await page.goto(web.url + path)
  await settled(page)
  if (asked.offline) {
    await goOffline(context, backend.url)
    await page.reload()
    await settled(page)
  }
  for (const step of tokens) {
    if (step.kind !== 'option' || !step.value) continue
    const [field = '', text = ''] = step.value.split('=', 2)
    if (step.name === 'press') await press(page, step.value)
    if (step.name === 'write') await write(page, field, text)
    if (step.name === 'press' || step.name === 'write') await settled(page)
  }
  if (asked.keyboard) await openKeyboard(page)
  if (Number(asked.scroll) > 0) {
    await page.mouse.move(width / 2, height / 2)
    await page.mouse.wheel(0, Number(asked.scroll))
    await page.waitForTimeout(500)
  }

  const name = path.replace(/^\//, '').replace(/[^\w.-]+/g, '-') || 'home'
  const file = join(to, `${name}-${look}.png`)
  await page.screenshot({ path: file })
  console.log(file)
  for (const complaint of complaints) console.log(`  ${path} (${look}): ${complaint.slice(0, 600)}`)
  await context.close()
}
