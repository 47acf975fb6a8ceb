import { reloadAppAsync } from 'expo'
import { store } from './store'

/** The old code runs on until the new one takes over. */
const LONGEST_MS = 5000
/** On the phone meanwhile. */
const KEY = 'wendlow.newStart'

/** Starts the app's code anew: nothing is left of what it held in memory. Where it can't, this ends, and all goes on. */
export async function startAnew(): Promise<void> {
  try {
    await store.set(KEY, '1').catch(() => {})
    await reloadAppAsync()
    await new Promise((done) => setTimeout(done, LONGEST_MS))
  } catch {}
  await store.remove(KEY).catch(() => {})
}

let isNewStart: Promise<boolean> | undefined

async function takeNewStart(): Promise<boolean> {
  const isNew = (await store.get(KEY)) !== null
  if (isNew) await store.remove(KEY)
  return isNew
}

/**
 * Where a link leads. After a new start the phone tells once more which one had opened the app: somebody else's letter or
 * invitation. The app begins as without a link then.
 */
export async function redirectSystemPath({ path, initial }: { path: string; initial: boolean }): Promise<string> {
  if (!initial) return path
  isNewStart ??= takeNewStart().catch(() => false)
  return (await isNewStart) ? '/' : path
}
