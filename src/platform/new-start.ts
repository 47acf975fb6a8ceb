import { reloadAppAsync } from 'expo'
import { initialUrl } from './links'
import { store } from './store'

/** The old code runs on until the new one takes over. */
const LONGEST_MS = 5000
/** The link that the phone will tell once more after a new start. */
const KEY = 'wendlow.lastLink'

/** Starts the app's code anew: nothing is left of what it held in memory. Where it can't, this ends, and all goes on. */
export async function startAnew(): Promise<void> {
  try {
    await keepLink().catch(() => {})
    await reloadAppAsync()
    await new Promise((done) => setTimeout(done, LONGEST_MS))
  } catch {}
  await store.remove(KEY).catch(() => {})
}

async function keepLink() {
  const link = await initialUrl()
  if (link) await store.set(KEY, link)
}

/**
 * Where a link leads. After a new start the phone tells once more which one had opened the app: somebody else's letter or
 * invitation. The app begins as without a link then. Every start passes here: one without a link waits for nothing.
 */
export async function redirectSystemPath({ path, initial }: { path: string; initial: boolean }): Promise<string> {
  if (!initial || /^(\w+:)?\/+$/.test(path)) return path
  const isLast = (await store.get(KEY).catch(() => null)) === path
  if (isLast) await store.remove(KEY).catch(() => {})
  return isLast ? '/' : path
}
