import { lazy as lazyUntilFailed } from 'react'
import { renew } from '@/platform/updates'

const AGAIN_MS = 2000

/** How the loader of the browser's code says that a file didn't come. */
export const isMissingCode = (error: unknown): boolean => error instanceof Error && error.name === 'AsyncRequireError'

/**
 * React's own, for whose part of the app the browser has to ask: without a connection that fails, and would take the whole app
 * off the screen. This one waits until the code comes.
 */
export const lazy: typeof lazyUntilFailed = (load) => {
  const loadInTime: typeof load = async () => {
    try {
      return await load()
    } catch (error) {
      if (!isMissingCode(error)) throw error
      await renew()
      await new Promise((done) => setTimeout(done, AGAIN_MS))
      return loadInTime()
    }
  }
  return lazyUntilFailed(loadInTime)
}
