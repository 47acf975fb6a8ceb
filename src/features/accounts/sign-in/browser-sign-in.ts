import { backend } from '@/core/data/backend'
import { callbackAddress } from '@/platform/browser'
import { store } from '@/platform/store'
import { extractParam, type Refusal } from './sign-in-rules'

/** The browser sign-in that this phone has started and not finished: the client keeps a secret under this id for it. */
const PENDING_KEY = 'wendlow.browserSignIn'

/** "ignored" is a link that belongs to no sign-in of this phone. */
export type Completion = { kind: 'signed_in' | 'unfinished' | 'ignored' } | { kind: 'refused'; error: Refusal }

export const isCallback = (url: string | null): url is string =>
  url !== null && url.split(/[?#]/)[0]?.replace(/\/+$/, '') === callbackAddress

/** The address of the provider's sign-in page; null when the service names none. */
export async function startBrowserSignIn(): Promise<{ address: string | null; error: Refusal | null }> {
  const { data, error } = await backend.auth.signInWithOAuth({
    provider: 'google',
    options: { redirectTo: callbackAddress, skipBrowserRedirect: true },
  })
  if (error || !data.url) return { address: null, error }
  await store.set(PENDING_KEY, data.flowId ?? '')
  return { address: data.url, error: null }
}

let newest: { url: string; done: Promise<Completion> } | undefined

/**
 * Completes the sign-in that a callback link belongs to. The link may arrive twice, through the browser session and as a
 * link of the app, but its code counts once: both get the one answer.
 */
export function completeSignIn(url: string): Promise<Completion> {
  if (newest?.url !== url) newest = { url, done: complete(url) }
  return newest.done
}

async function complete(url: string): Promise<Completion> {
  const code = extractParam(url, 'code')
  const access_token = extractParam(url, 'access_token')
  const refresh_token = extractParam(url, 'refresh_token')

  // Without a sign-in that began here a link is somebody else's, and signs nobody in.
  const flowId = await store.get(PENDING_KEY)
  if (flowId === null) return { kind: 'ignored' }
  if (!code && !(access_token && refresh_token)) return { kind: 'unfinished' }
  await store.remove(PENDING_KEY)

  const { error } = code
    ? await backend.auth.exchangeCodeForSession(code, flowId ? { flowId } : undefined)
    : await backend.auth.setSession({ access_token: access_token ?? '', refresh_token: refresh_token ?? '' })
  return error ? { kind: 'refused', error } : { kind: 'signed_in' }
}

/** Deals with a link that has reached the app. Whatever is wrong with it, nothing happens. */
export async function completeAuthFromUrl(url: string | null): Promise<void> {
  if (!isCallback(url)) return
  await completeSignIn(url).catch(() => {})
}

/** How the newest sign-in by link ended, for a screen that was drawn anew when the link came. */
export const lastCompletion = (): Promise<Completion> | undefined => newest?.done

/** What it said is of no interest any more. */
export function forgetCompletion() {
  newest = undefined
}
