import type { Session } from '@supabase/supabase-js'
import { store } from '@/platform/store'

/** Under which the client keeps the session on this phone. */
export const SESSION_KEY = 'wendlow.session'

/** Who has signed in on this phone, without asking whether the session must be renewed first. */
export async function keptSession(): Promise<Session | null> {
  const kept = JSON.parse((await store.get(SESSION_KEY)) ?? 'null')
  return kept?.access_token && kept.refresh_token && kept.user?.id ? kept : null
}

const RENEWAL = /\/auth\/v1\/token\?grant_type=refresh_token/
/** The client renews a session 90 seconds before its end: the next request but one tries again. */
const TRY_AGAIN_S = 95

/**
 * A session is renewed each hour. Where no server can be reached the client would try for half a minute, hold every
 * request back meanwhile, and then ask as nobody, whose lists are all empty. Here the session stays as it is: requests
 * fail at once as being offline, and a server that is back refuses the old token instead of showing an empty life.
 */
export const keepingSession =
  (request: typeof fetch): typeof fetch =>
  async (input, init) => {
    if (!RENEWAL.test(String(input))) return request(input, init)
    const answer = await request(input, init).catch((error: Error) => error)
    if (!(answer instanceof Error) && answer.status < 500 && answer.status !== 429) return answer

    const kept = await keptSession()
    const isKept = kept !== null && JSON.parse(String(init?.body)).refresh_token === kept.refresh_token
    if (isKept) return new Response(JSON.stringify({ ...kept, expires_in: TRY_AGAIN_S, expires_at: undefined }))
    if (answer instanceof Error) throw answer
    return answer
  }
