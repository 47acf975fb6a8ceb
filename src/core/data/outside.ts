import { named } from '@/platform/identity'
import { settings } from '../settings'
import { awaited } from './at-rest'

/** How the app names itself to services that ask for it, also where a picture is loaded from them. */
export const IDENTITY = named(`Wendlow/1.0 (${settings.webUrl}; personal journal app)`)

type Options = {
  /** After so many milliseconds nobody waits any longer, for the body either. */
  within?: number
  signal?: AbortSignal
  /** Off for services that don't ask who calls. */
  withName?: boolean
}

/**
 * JSON from a service that isn't the backend: neither key nor account goes there. Null for whatever goes wrong, because
 * the app never depends on such an answer.
 */
export async function getJson(url: string, { within = 7000, signal, withName = true }: Options = {}): Promise<unknown> {
  const stop = new AbortController()
  const timer = setTimeout(() => stop.abort(), within)
  const byCaller = () => stop.abort()
  if (signal?.aborted) byCaller()
  signal?.addEventListener('abort', byCaller, { once: true })
  try {
    const headers = { Accept: 'application/json', ...(withName && IDENTITY) }
    const answer = await awaited(fetch(url, { headers, signal: stop.signal }))
    return answer.ok ? await answer.json() : null
  } catch {
    return null
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', byCaller)
  }
}
