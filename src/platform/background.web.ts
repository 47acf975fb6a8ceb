import { store } from './store'

/** The browser's twin: what is to be done stands in the key-value store, and is done while a page is open. */
const PREFIX = 'wendlow.browser.work:'
const MINUTE = 60_000

type Laid = { every: number; last: number }

const works = new Map<string, () => Promise<boolean>>()
let looking = false

async function look() {
  for (const [name, work] of works) {
    const text = await store.get(PREFIX + name)
    if (!text) continue
    const laid: Laid = JSON.parse(text)
    if (Date.now() - laid.last < laid.every) continue
    await store.set(PREFIX + name, JSON.stringify({ ...laid, last: Date.now() }))
    await work()
  }
}

export function defineWork(name: string, work: () => Promise<boolean>) {
  works.set(name, work)
  if (looking || typeof document === 'undefined') return
  looking = true
  setInterval(() => void look().catch(() => {}), MINUTE)
}

export async function scheduleWork(name: string, minutes: number): Promise<void> {
  if (await store.get(PREFIX + name)) return
  await store.set(PREFIX + name, JSON.stringify({ every: minutes * MINUTE, last: Date.now() }))
}

export const endWork = (name: string): Promise<void> => store.remove(PREFIX + name)
