import type { Session } from '@supabase/supabase-js'
import type { Browser, BrowserContext, Page, Request } from 'playwright-core'
import { lookBeforePressing } from './taps.ts'

/** The browser says itself when a request was refused; the app is there to deal with it. */
export const BROWSERS_OWN = /^Failed to load resource|^WebSocket connection to|^AsyncRequireError/

/** `still` asks for less motion, as a person can in the phone's settings. A `laptop` is worked with a mouse. */
export type Phone = { width: number; height: number; dark: boolean; still: boolean; laptop: boolean }

/** A browser of a phone's size, where the chosen look holds from the first moment. */
export async function openPhone(browser: Browser, given: Partial<Phone> = {}): Promise<BrowserContext> {
  const { laptop = false, dark = false, still = false } = given
  const { width = laptop ? 1440 : 390, height = laptop ? 900 : 844 } = given
  const context = await browser.newContext({
    viewport: { width, height },
    deviceScaleFactor: 2,
    hasTouch: !laptop,
    isMobile: !laptop,
    locale: 'en-GB',
    colorScheme: dark ? 'dark' : 'light',
    reducedMotion: still ? 'reduce' : 'no-preference',
  })
  const open = new Set<Request>()
  asked.set(context, open)
  context.on('request', (request) => open.add(request))
  context.on('requestfinished', (request) => open.delete(request))
  context.on('requestfailed', (request) => open.delete(request))
  await lookBeforePressing(context)
  return context
}

/** What a person can set in the browser, and on a phone for all of it: the app enlarges its texts as much. */
export async function setTextSize(page: Page, scale: number): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Page.setFontSizes', { fontSizes: { standard: Math.round(16 * scale) } })
}

/** Writes into the app's key-value store, before the app runs. */
export async function keep(context: BrowserContext, webUrl: string, entries: Record<string, string>): Promise<void> {
  const page = await context.newPage()
  // Any file of the same origin will do: it opens no app.
  await page.goto(`${webUrl}/metadata.json`)
  await page.evaluate(async (rows) => {
    const opening = indexedDB.open('wendlow', 1)
    const db = await new Promise<IDBDatabase>((done, fail) => {
      opening.onupgradeneeded = () => opening.result.createObjectStore('store')
      opening.onsuccess = () => done(opening.result)
      opening.onerror = () => fail(opening.error)
    })
    const writing = db.transaction('store', 'readwrite')
    for (const [key, value] of Object.entries(rows)) writing.objectStore('store').put(value, key)
    await new Promise((done) => {
      writing.oncomplete = done
    })
    db.close()
  }, entries)
  await page.close()
}

export const lookEntries = (dark: boolean) => ({
  'wendlow.themeMode': dark ? 'dark' : 'light',
  'wendlow.notebookLightMain.v1': '1',
})

/** What the backend's client keeps of somebody who has signed in at this machine's backend. */
export const sessionEntries = (session: Session | null): Record<string, string> =>
  session ? { 'wendlow.session': JSON.stringify(session) } : {}

/**
 * Phones without a connection. Their requests stay in our hands from then on: one that is under way while the browser
 * lets go of them may never be answered.
 */
const isAway = new WeakMap<BrowserContext, boolean>()

/** Cuts the backend off, as a phone without a connection would be. The app itself stays, as on a phone. */
export async function goOffline(context: BrowserContext, backendUrl: string): Promise<void> {
  const away = () => {
    Object.defineProperty(navigator, 'onLine', { get: () => false, configurable: true })
    dispatchEvent(new Event('offline'))
  }
  if (!isAway.has(context)) {
    await context.route(`${backendUrl}/**`, (route) =>
      isAway.get(context) ? route.abort('internetdisconnected') : route.fallback(),
    )
    await context.routeWebSocket(`${backendUrl.replace('http', 'ws')}/**`, (socket) =>
      isAway.get(context) ? socket.close() : socket.connectToServer(),
    )
  }
  isAway.set(context, true)
  await context.addInitScript(away)
  for (const page of context.pages()) await page.evaluate(away)
}

export async function goOnline(context: BrowserContext): Promise<void> {
  const back = () => {
    Object.defineProperty(navigator, 'onLine', { get: () => true, configurable: true })
    dispatchEvent(new Event('online'))
  }
  isAway.set(context, false)
  await context.addInitScript(back)
  for (const page of context.pages()) await page.evaluate(back)
}

const CONTROLS = ['button', 'link', 'tab', 'checkbox', 'switch', 'radio', 'menuitem'] as const

/** By an expression, a browser finds only the very spaces that are there: some of the app's keep words on one line. */
export const anySpaces = (text: string | RegExp): string | RegExp =>
  typeof text === 'string' ? text : new RegExp(text.source.replaceAll(' ', '\\s'), text.flags)

/** Presses the control that bears this name, or else a text. */
export async function press(page: Page, wanted: string | RegExp): Promise<void> {
  const name = anySpaces(wanted)
  const controls = CONTROLS.map((role) => page.getByRole(role, { name })).reduce((all, one) => all.or(one))
  await controls.or(page.getByText(name)).filter({ visible: true }).first().click()
}

/** Writes into the field of this label or placeholder. */
export async function write(page: Page, field: string | RegExp, text: string): Promise<void> {
  await page.getByLabel(field).or(page.getByPlaceholder(field)).filter({ visible: true }).first().fill(text)
}

/** What a browser tells of a phone's keyboard, which lies over the page, and a picture of one. */
export async function openKeyboard(page: Page, height = 300): Promise<void> {
  await page.evaluate((covered) => {
    const view = window.visualViewport
    if (!view) return
    Object.defineProperty(view, 'height', { get: () => window.innerHeight - covered, configurable: true })
    view.dispatchEvent(new Event('resize'))
    const keyboard = document.createElement('div')
    keyboard.style.cssText = `position:fixed;inset:auto 0 0 0;height:${covered}px;background:#8b9096;z-index:99999`
    document.body.append(keyboard)
  }, height)
  await settled(page)
}

/** What each phone has asked for and not been given yet. */
const asked = new WeakMap<BrowserContext, Set<Request>>()

const QUIET_MS = 800
/** What nobody sees, such as laying reminders, the app begins only after a second without an answer. */
const REST_MS = 1600
const LONGEST_MS = 20_000

/** Until the app stands open, nothing is loaded any more and what moves has come to rest. */
export async function settled(page: Page): Promise<void> {
  await page.waitForFunction(() => performance.getEntriesByName('usable').length > 0, null, { timeout: LONGEST_MS })
  await page.getByLabel(/^Wendlow is opening/).waitFor({ state: 'detached', timeout: LONGEST_MS })
  await quiet(page, QUIET_MS)
}

/** Until the app has also done what it leaves for later: whatever the last press set off is over then. */
export const atRest = (page: Page): Promise<void> => quiet(page, REST_MS)

async function quiet(page: Page, forMs: number): Promise<void> {
  const drawn = () => page.evaluate(() => document.body.innerHTML)
  let quietSince = Date.now()
  let before = await drawn()
  for (const end = Date.now() + LONGEST_MS; Date.now() < end && Date.now() - quietSince < forMs; ) {
    await page.waitForTimeout(100)
    const now = await drawn()
    if (now !== before || asked.get(page.context())?.size) quietSince = Date.now()
    before = now
  }
}
