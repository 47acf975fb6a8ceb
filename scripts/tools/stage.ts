/*
 * Prepares a browser for one person in a journey and returns the actions that the journey performs
 * with it. The person is created at the backend and their session is put into the app's store
 * before the app is first opened, so the app finds it when it starts. Errors from each page go
 * into one shared watch, also for people who join through `another`.
 */
import type { Browser, BrowserContext, Page } from 'playwright-core'
import { newPerson, type Person } from '../../backend/testing.ts'
import type { Mail, Stage } from '../../journeys/stage.ts'
import {
  anySpaces,
  BROWSERS_OWN,
  goOffline,
  goOnline,
  keep,
  lookEntries,
  openPhone,
  type Phone,
  press,
  sessionEntries,
  write,
} from './phone.ts'

export type House = { browser: Browser; webUrl: string; backendUrl: string }

/** What went wrong on a page by itself, and every phone in use: a journey may need several. */
export type Watch = { complaints: string[]; pages: Page[] }

/**
 * Both the default timeout of the context's operations and how long a mail is waited for.
 */
const PATIENCE_MS = 15_000
const WRITES = ['POST', 'PATCH', 'DELETE']

/** Hands a phone to somebody new, or to nobody yet. */
export async function setStage(house: House, watch: Watch, name: string | null, phone: Partial<Phone>): Promise<Stage> {
  const context = await openPhone(house.browser, phone)
  context.setDefaultTimeout(PATIENCE_MS)
  const person = name === null ? null : await newPerson(house.backendUrl, name)
  // Whoever has not said yet what they are here for would be asked first.
  await person?.client
    .from('users')
    .update({ journey_types: ['journaling'] })
    .eq('id', person.id)
  const { data } = person ? await person.client.auth.getSession() : { data: { session: null } }
  await keep(context, house.webUrl, { ...lookEntries(false), ...sessionEntries(data.session) })
  const page = await context.newPage()
  // Nothing has been opened in the page yet, so errors of the very first load are caught too.
  listen(page, watch)
  return {
    ...actions(house, context, page),
    person: person as Person,
    // The other person gets a browser context, and so a store, of their own, but the same phone
    // settings and watch.
    another: (other) => setStage(house, watch, other, phone),
  }
}

function listen(page: Page, watch: Watch): void {
  watch.pages.push(page)
  page.on('pageerror', (error) => watch.complaints.push(`uncaught: ${error.stack ?? error}`))
  page.on('console', (line) => {
    if (line.type() === 'error' && !BROWSERS_OWN.test(line.text())) watch.complaints.push(`said: ${line.text()}`)
  })
}

function actions(house: House, context: BrowserContext, page: Page): Omit<Stage, 'person' | 'another'> {
  const read = new Map<string, number>()
  return {
    page,
    context,
    open: async (path) => {
      // After "Back" the address follows the screen a moment later, which would call off what is being opened.
      await page.evaluate(() => {
        history.go = () => {}
      })
      await page.goto(house.webUrl + path)
    },
    see: (text) => page.getByText(anySpaces(text)).filter({ visible: true }).first().waitFor(),
    press: (name) => press(page, name),
    write: (field, text) => write(page, field, text),
    keep: (entries) => keep(context, house.webUrl, entries),
    mail: async (address) => {
      const seen = read.get(address) ?? 0
      for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await page.waitForTimeout(100)) {
        const mails: Mail[] = await (await fetch(`${house.backendUrl}/mail/${encodeURIComponent(address)}`)).json()
        // Counts from the end of the list, past what was already read: with three mails and one
        // read, the index is 3 - 1 - 1 = 1. Once all are read it is -1, which finds nothing, and
        // the loop asks again after 100 ms.
        const next = mails[mails.length - 1 - seen]
        if (!next) continue
        read.set(address, seen + 1)
        return next
      }
      throw new Error(`No mail came to ${address}`)
    },
    offline: () => goOffline(context, house.backendUrl),
    online: () => goOnline(context),
    loseAnswer: async (path) => {
      let losing = true
      await page.route(path, async (route) => {
        if (!losing || !WRITES.includes(route.request().method())) return route.fallback()
        // Set before the first wait, so that a second write arriving meanwhile goes through.
        losing = false
        // The backend receives the write and answers; only then does the page see its request
        // fail.
        await route.fetch()
        await route.abort()
      })
    },
  }
}
