import { backend } from '@/core/data/backend'
import { keptSession } from '@/core/session/kept-session'
import { callbackAddress } from '@/platform/browser'
import { store } from '@/platform/store'
import { extractParam, type Refusal } from './sign-in-rules'

/**
 * The browser sign-in that this phone has started and not finished: when it began, and the id under which the client keeps
 * a secret for it. Whoever turned back in the browser leaves it behind, so it doesn't last.
 */
const PENDING_KEY = 'wendlow.browserSignIn'
const PENDING_MS = 600_000

/** For every sign-in: no link that comes later belongs to one that is under way. */
export const forgetBrowserSignIn = (): Promise<void> => store.remove(PENDING_KEY)

/** The client's id, or an empty text; null when no sign-in is under way. */
async function pendingFlow(): Promise<string | null> {
  const [began = '', flowId = ''] = (await store.get(PENDING_KEY))?.split(' ') ?? []
  const age = Date.now() - Number.parseInt(began, 10)
  return age >= 0 && age < PENDING_MS ? flowId : null
}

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
  await store.set(PENDING_KEY, `${Date.now()} ${data.flowId ?? ''}`)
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

  // Without a sign-in that began here a link is somebody else's, and signs nobody in. Nor does any link take the place of
  // whoever is signed in: what they write next would be in a stranger's hands.
  const flowId = await pendingFlow()
  if (flowId === null || (await keptSession())) return { kind: 'ignored' }
  // Only a code belongs to the phone that asked for it. Anybody can put their own tokens into a link.
  if (!code) return { kind: 'unfinished' }
  await forgetBrowserSignIn()

  const { error } = await backend.auth.exchangeCodeForSession(code, flowId ? { flowId } : undefined)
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
