import { reloadAppAsync } from 'expo'

/** The old code runs on until the new one takes over. */
const LONGEST_MS = 5000

/** Starts the app's code anew: nothing is left of what it held in memory. Where it can't, this ends, and all goes on. */
export async function startAnew(): Promise<void> {
  try {
    await reloadAppAsync()
    await new Promise((done) => setTimeout(done, LONGEST_MS))
  } catch {}
}
