import type { Session } from '@supabase/supabase-js'
import { startAnew } from '@/platform/new-start'
import { store } from '@/platform/store'

/** Under which the client keeps the session on this phone. */
export const SESSION_KEY = 'wendlow.session'

/** A renewed session that found no room on the phone, with the refresh token that is stored. */
let unstored: Session | null = null

/** Whoever was signed in first since the app's code was started. */
let holder = ''
let newStart: Promise<void> | null = null
/** While somebody signs in: what isn't part of that waits, as it may be the last person's. */
let comingIn: Promise<void> | null = null

/**
 * What the app holds in memory is one person's: what they have seen, notes that come late, and what waits for its turn to be sent.
 * So its code starts anew for anybody else, before it hears of them: nothing of that can speak to them, or go out in their name.
 */
async function letIn(text: string | null): Promise<void> {
  const id = ownerOfKept(text)
  if (!id || id === holder || comingIn) return
  if (holder) {
    newStart ??= startAnew()
    await newStart
    newStart = null
  }
  holder = id
}

/** What belongs to signing in, such as a new account's password, is done before such a new start. */
export async function comeIn<T>(steps: () => Promise<T>): Promise<T> {
  // With nobody before them there is no such start, and their first screen needs no answer to these.
  if (!holder) return steps()
  let goOn = () => {}
  comingIn = new Promise((done) => {
    goOn = done
  })
  try {
    return await steps()
  } finally {
    comingIn = null
    await keptSession().catch(() => {})
    goOn()
  }
}

/**
 * Where the client keeps the session. One that was renewed and finds no room is held here, or the whole app would be
 * offline until there is some. It goes with the stored refresh token, which the server takes again as long as nobody came
 * with a newer one: another tab, or this one once it is loaded anew, has no other.
 */
export const sessionStore = {
  async getItem(key: string): Promise<string | null> {
    const text = await store.get(key)
    await letIn(text)
    // Another tab may have signed out since, let somebody else in, or found room.
    return unstored && parse(text)?.refresh_token === unstored.refresh_token ? JSON.stringify(unstored) : text
  },

  async setItem(key: string, text: string): Promise<void> {
    try {
      await store.set(key, text)
      unstored = null
    } catch (error) {
      const [session, stored] = [parse(text), await keptSession()]
      if (!session || stored?.user.id !== session.user.id) throw error
      unstored = { ...session, refresh_token: stored.refresh_token }
    }
    await letIn(text)
  },

  removeItem: (key: string): Promise<void> => store.remove(key),
}

/** Who has signed in on this phone, without asking whether the session must be renewed first. */
export const keptSession = async (): Promise<Session | null> => parse(await sessionStore.getItem(SESSION_KEY))

function parse(text: string | null): Session | null {
  const kept = JSON.parse(text ?? 'null')
  return kept?.access_token && kept.refresh_token && kept.user?.id ? kept : null
}

/** What was damaged is nobody's. */
function ownerOfKept(text: string | null): string | undefined {
  try {
    return parse(text)?.user.id
  } catch {
    return undefined
  }
}

/** Whether it is still the same sign-in, however often its token was renewed: somebody may have left meanwhile, and be back. */
export const isSameSignIn = (one: Session | null, other: Session | null): boolean =>
  one?.user.id === other?.user.id &&
  claimsOf(one?.access_token)?.session_id === claimsOf(other?.access_token)?.session_id

const STORED = /\/(rest|storage)\/v1\//

/**
 * What somebody does may take several requests, and each goes out as whoever is signed in by then. So nothing that they have
 * asked for is answered once they have left: for them there is no connection any more, and the next step goes in no other name.
 */
async function isAnsweredTooLate(url: string, init?: RequestInit): Promise<boolean> {
  if (!STORED.test(url)) return false
  const [sent, now] = [tokenOf(init), await keptSession()]
  if (!sent || sent === now?.access_token) return false
  const owner = ownerOf(sent)
  return owner !== null && owner !== now?.user.id
}

const tokenOf = (init?: RequestInit) => new Headers(init?.headers).get('Authorization')?.replace(/^Bearer /, '')

const AUTH = /\/auth\/v1\//
const RENEWAL = /\/auth\/v1\/token\?grant_type=refresh_token/
const SIGN_OUT = /\/auth\/v1\/logout/
const SIGN_IN = /\/auth\/v1\/(token|verify|signup)/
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
    const url = String(input)
    if (!AUTH.test(url)) await comingIn
    if (SIGN_OUT.test(url)) return sayGoodbye(tokenOf(init), (signal) => request(input, { ...init, signal }))
    if (!RENEWAL.test(url)) {
      if (SIGN_IN.test(url)) stopGoodbye()
      const answer = await byOwnClock(input, await request(input, init))
      if (await isAnsweredTooLate(url, init).catch(() => false)) throw new TypeError('Failed to fetch')
      return answer
    }
    renewal = new AbortController()
    if (isLeaving) renewal.abort()
    const answer = await request(input, { ...init, signal: renewal.signal }).catch((error: Error) => error)
    if (!(answer instanceof Error) && (await isFromAuth(answer))) return byOwnClock(input, answer)

    const kept = await keptSession()
    const isKept = kept !== null && JSON.parse(String(init?.body)).refresh_token === kept.refresh_token
    if (isKept) return new Response(JSON.stringify({ ...kept, expires_in: TRY_AGAIN_S, expires_at: undefined }))
    if (answer instanceof Error) throw answer
    return answer
  }

/**
 * Whether the sign-in service itself has spoken. A gateway that turns a request away, or a hotel's own page, says nothing
 * of the session: taken for a refusal, it would sign somebody out and clear their phone.
 */
async function isFromAuth(answer: Response): Promise<boolean> {
  if (answer.status >= 500 || answer.status === 429) return false
  try {
    const said = await answer.clone().json()
    return ['access_token', 'error_code', 'code', 'error'].some((key) => Object.hasOwn(said, key))
  } catch {
    return false
  }
}

let renewal = new AbortController()
let goodbye = new AbortController()
/** Whose it is. */
let leaver: string | null = null
let isLeaving = false

/** The phone lets go first, and the server hears of it after: on a dead line somebody would have to stay half a minute. */
async function sayGoodbye(token: string | undefined, send: (signal: AbortSignal) => Promise<unknown>) {
  // A full phone can't: the session goes on then, on both sides.
  await store.remove(SESSION_KEY)
  goodbye = new AbortController()
  leaver = ownerOf(token ?? '')
  send(goodbye.signal).catch(() => {})
  return new Response(null, { status: 204 })
}

/**
 * Whoever signs out does so everywhere: a goodbye that came late would end a newer session, too. One that is sent with `keepalive`
 * can't be stopped any more. Where it is known who has come in, nobody else's is stopped.
 */
export function stopGoodbye(userId = leaver) {
  if (userId === leaver) goodbye.abort()
}

/** Whether the person here is just signing out by themselves. */
export const isSigningOut = () => isLeaving

/** Whoever signs out meanwhile waits for no new session. */
export async function withoutRenewal<T>(leave: () => Promise<T>): Promise<T> {
  isLeaving = true
  renewal.abort()
  try {
    return await leave()
  } finally {
    isLeaving = false
  }
}

/**
 * A new session says how long it lasts, and until when by the server's clock. Without that, the client reckons by the
 * phone's own: one that is ahead would renew the session at every request, and one that is slow never in time.
 */
async function byOwnClock(input: unknown, answer: Response): Promise<Response> {
  if (!answer.ok || !/\/auth\/v1\//.test(String(input))) return answer
  const text = await answer.clone().text()
  if (!text.includes('"access_token"')) return answer
  const { expires_at: _theirs, ...session } = JSON.parse(text)
  return new Response(JSON.stringify(session), { status: answer.status })
}

const TOKEN_ENDED = /jwt|"exp" claim/i

/**
 * A token may end sooner than the client reckons: the phone's clock was set back, or a connection has just returned. The
 * server says so, and the request is sent once more with a new token.
 */
export const withNewToken =
  (request: typeof fetch, renew: (refused: string) => Promise<unknown>): typeof fetch =>
  async (input, init) => {
    const answer = await request(input, init)
    const sent = tokenOf(init)
    if (answer.ok || answer.status > 403 || !sent || /\/auth\/v1\//.test(String(input))) return answer
    if (!TOKEN_ENDED.test(await answer.clone().text())) return answer

    // Another request may have been faster. A token of somebody else's is no new one.
    await renew(sent)
    const now = await keptSession()
    if (!now || now.access_token === sent || now.user.id !== ownerOf(sent)) return answer
    const headers = new Headers(init?.headers)
    headers.set('Authorization', `Bearer ${now.access_token}`)
    return request(input, { ...init, headers })
  }

const ownerOf = (token: string): string | null => claimsOf(token)?.sub ?? null

function claimsOf(token = ''): { sub: string; session_id?: string } | null {
  const claims = token.split('.')[1]?.replace(/-/g, '+').replace(/_/g, '/')
  return claims ? JSON.parse(atob(claims)) : null
}
