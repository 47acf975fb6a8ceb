import type { Tx } from '../db.ts'
import type { Call, Refusal } from '../http.ts'
import { readSigned, signToken } from '../tokens.ts'
import { type Person, personById } from './people.ts'
import { refusal } from './refusals.ts'

const ACCESS_SECONDS = 3600
const REFRESH_SECONDS = 400 * 86_400

type Session = {
  id: string
  user_id: string
  turn: number
  turn_before: number | null
  aal: 'aal1' | 'aal2'
  amr: { method: string; timestamp: number }[]
}

export type Way = 'otp' | 'password' | 'oauth' | 'totp'

const mark = (method: Way) => ({ method, timestamp: Math.floor(Date.now() / 1000) })

/** Signs a person in on one more device. A password that still waits for its mail may be a stranger's, and goes. */
export async function openSession(tx: Tx, userId: string, way: Way): Promise<object> {
  await tx.query(
    `with dropped as (delete from auth.new_passwords where user_id = $1)
     update auth.users set last_sign_in_at = now(), email_confirmed_at = coalesce(email_confirmed_at, now())
     where id = $1`,
    [userId],
  )
  const [session] = await tx.query<Session>('insert into auth.sessions (user_id, amr) values ($1, $2) returning *', [
    userId,
    JSON.stringify([mark(way)]),
  ])
  return answerWith(tx, session)
}

/** Lifts a session to the second step. */
export async function liftSession(tx: Tx, sessionId: string): Promise<object> {
  const [session] = await tx.query<Session>(
    `update auth.sessions set aal = 'aal2', turn = turn + 1, turn_before = turn, refreshed_at = now(),
       amr = $2::jsonb || amr where id = $1 returning *`,
    [sessionId, JSON.stringify([mark('totp')])],
  )
  return answerWith(tx, session)
}

/**
 * Each refresh token names its session and a turn, and is exchanged for that of the next turn. The one before the
 * current is taken once more, since its answer may have been lost; the answer then counts as lost, and whoever comes
 * with it after all shares the session with somebody who copied a token: it ends for both.
 */
export async function refreshSession(tx: Tx, refreshToken: string): Promise<object | Refusal> {
  const token = readSigned(refreshToken)
  const [session] =
    token?.use === 'refresh'
      ? await tx.query<Session & { just_now: boolean }>(
          `select *, refreshed_at > now() - interval '10 seconds' as just_now from auth.sessions where id = $1 for update`,
          [token.session],
        )
      : []
  if (!session) return refusal(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found')
  const before = session.turn_before ?? session.turn - 1
  if (token?.turn !== session.turn && token?.turn !== before) {
    await tx.query('delete from auth.sessions where id = $1', [session.id])
    return refusal(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used')
  }
  // Two requests of one phone at the same time get the same answer.
  if (token.turn === before && session.just_now) return answerWith(tx, session)
  const [next] = await tx.query<Session>(
    'update auth.sessions set turn = turn + 1, turn_before = $2, refreshed_at = now() where id = $1 returning *',
    [session.id, token.turn],
  )
  return answerWith(tx, next)
}

async function answerWith(tx: Tx, session: Session | undefined) {
  const person = session && (await personById(tx, session.user_id))
  if (!session || !person) throw new Error('a session lost its account')
  const user = person.user as Record<string, unknown>
  const claims = {
    aud: 'authenticated',
    role: 'authenticated',
    sub: person.id,
    email: person.email,
    phone: '',
    is_anonymous: false,
    app_metadata: user.app_metadata,
    user_metadata: user.user_metadata,
    session_id: session.id,
    aal: session.aal,
    amr: session.amr,
  }
  return {
    access_token: signToken(claims, ACCESS_SECONDS),
    token_type: 'bearer',
    expires_in: ACCESS_SECONDS,
    expires_at: Math.floor(Date.now() / 1000) + ACCESS_SECONDS,
    refresh_token: signToken({ use: 'refresh', session: session.id, turn: session.turn }, REFRESH_SECONDS),
    user,
  }
}

const FRESH_MS = 24 * 3600_000

/**
 * Whether somebody signed in within the last day. A session that was copied, or a phone left lying about, must not be
 * enough for what takes the account from its owner.
 */
export const isFresh = ({ signedInAt }: { signedInAt: Date }) => Date.now() - signedInAt.getTime() <= FRESH_MS

export const needsFreshSignIn = () =>
  refusal(400, 'reauthentication_needed', 'Sign in again first: this needs a sign-in of the last day')

/** The caller's account, if the session of their token still stands. */
export async function signedIn(
  tx: Tx,
  call: Call,
): Promise<{ person: Person; sessionId: string; aal: string; signedInAt: Date } | Refusal> {
  const { sub, session_id } = call.claims
  if (!sub || !session_id) return refusal(401, 'no_authorization', 'This endpoint requires a valid Bearer token')
  const person = await personById(tx, sub)
  if (!person) return refusal(403, 'user_not_found', 'User from sub claim in JWT does not exist')
  const [session] = await tx.query<{ aal: string; created_at: Date }>(
    'select aal, created_at from auth.sessions where id = $1 and user_id = $2',
    [session_id, sub],
  )
  if (!session) return refusal(403, 'session_not_found', 'Session from session_id claim in JWT does not exist')
  return { person, sessionId: session_id, aal: session.aal, signedInAt: session.created_at }
}

/** Ends this session ("local"), all the others ("others"), or every one ("global"). */
export async function endSessions(tx: Tx, userId: string, sessionId: string, scope: string) {
  await tx.query(
    `delete from auth.sessions where user_id = $1 and
       case $3 when 'local' then id = $2 when 'others' then id <> $2 else true end`,
    [userId, sessionId, scope],
  )
}
