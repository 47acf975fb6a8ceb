/*
 * Manages the authenticator apps of an account and the second sign-in step they give. Enrolling
 * stores a secret that counts for nothing until a first code from it is verified. A client then
 * asks for a challenge and sends it back with a code, which marks the factor verified and lifts
 * the session. Challenges are signed tokens, not rows, so only factors and sessions are kept in
 * the database. Whatever names a factor goes through ownFactor, which finds it for its owner alone
 * and locks it.
 */
import type { Tx } from '../db.ts'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { readSigned, signToken } from '../tokens.ts'
import { countTry, decide, fieldsOf, refusal, textOf } from './refusals.ts'
import { isFresh, liftSession, needsFreshSignIn, signedIn } from './sessions.ts'
import { matchTotp, newTotpSecret, qrSvg, totpUri } from './totp.ts'

/**
 * last_step is the time step of the last accepted code, which matchTotp gets along with the next
 * one.
 */
type Factor = { id: string; secret: string; status: string; last_step: number }

const CHALLENGE_SECONDS = 300

export async function enrol(call: Call, { db }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  if (body.factor_type !== 'totp') throw refusal(400, 'validation_failed', 'Only authenticator apps are supported')
  const secret = newTotpSecret()
  const name = textOf(body.friendly_name).slice(0, 100)
  const { id, email } = await decide(db, async (tx) => {
    const me = await signedIn(tx, call)
    if (me instanceof Refusal) return me
    if (!isFresh(me)) return needsFreshSignIn()
    const factors = await tx.query<{ friendly_name: string | null; status: string }>(
      'select friendly_name, status from auth.factors where user_id = $1',
      [me.person.id],
    )
    // Only a verified factor calls for the second step here, so a first one can be set up from an
    // aal1 session.
    if (factors.some(({ status }) => status === 'verified') && me.aal !== 'aal2') return needsSecondStep()
    // Unfinished factors count towards the ten as well.
    if (factors.length >= 10) return refusal(422, 'too_many_enrolled_mfa_factors', 'Too many authenticators')
    // A factor without a name is stored as null and compared as an empty one, so a second nameless
    // factor is a conflict too.
    if (factors.some(({ friendly_name }) => (friendly_name ?? '') === name)) {
      return refusal(422, 'mfa_factor_name_conflict', `A factor with the friendly name "${name}" already exists`)
    }
    const [factor] = await tx.query<{ id: string }>(
      'insert into auth.factors (user_id, friendly_name, secret) values ($1, $2, $3) returning id',
      [me.person.id, name || null, secret],
    )
    return { id: factor?.id, email: me.person.email }
  })
  const uri = totpUri(secret, textOf(body.issuer).slice(0, 100) || 'Wendlow', email)
  const totp = { secret, uri, qr_code: qrSvg(uri) }
  return { status: 200, body: { id, type: 'totp', friendly_name: name || undefined, totp } }
}

const needsSecondStep = () => refusal(403, 'insufficient_aal', 'AAL2 session is required for this')

/** "/factors/<id>", "/factors/<id>/challenge" and "/factors/<id>/verify". */
export async function factor(call: Call, { db }: Context): Promise<Answer> {
  // "/auth/v1/factors/7/verify" gives id "7" and action "verify"; without a last part the action
  // is empty, which is what DELETE needs.
  const [id = '', action = ''] = call.path.slice('/auth/v1/factors/'.length).split('/')
  if (call.method === 'DELETE' && !action) return { status: 200, body: await decide(db, (tx) => unenrol(tx, call, id)) }
  if (call.method === 'POST' && action === 'challenge') {
    await decide(db, (tx) => ownFactor(tx, call, id))
    const expires_at = Math.floor(Date.now() / 1000) + CHALLENGE_SECONDS
    const challenge = signToken({ use: 'challenge', factor: id }, CHALLENGE_SECONDS)
    return { status: 200, body: { id: challenge, type: 'totp', expires_at } }
  }
  if (call.method === 'POST' && action === 'verify') {
    const body = await fieldsOf(call)
    const challenge = readSigned(textOf(body.challenge_id))
    // A challenge works for the one factor it was made for, and other signed tokens, such as those
    // of a browser sign-in, fail on their use.
    if (challenge?.use !== 'challenge' || challenge.factor !== id) {
      throw refusal(422, 'mfa_challenge_expired', 'MFA challenge has expired, verify against another challenge')
    }
    // The try is counted before the code is checked and given back only on success: a refusal
    // leaves through decide, so giveBack isn't reached.
    const giveBack = countTry(id)
    const session = await decide(db, (tx) => verify(tx, call, id, textOf(body.code)))
    giveBack()
    return { status: 200, body: session }
  }
  throw refusal(404, 'validation_failed', 'Nothing answers here')
}

/**
 * Somebody else's factor gets the same 404 as one that doesn't exist. The id is compared as text,
 * so a malformed one finds no row instead of failing as a query. The lock makes requests for one
 * factor take turns, and the later one reads the last_step that the earlier one saved.
 */
async function ownFactor(tx: Tx, call: Call, id: string) {
  const me = await signedIn(tx, call)
  if (me instanceof Refusal) return me
  const [row] = await tx.query<Factor>('select * from auth.factors where id::text = $1 and user_id = $2 for update', [
    id,
    me.person.id,
  ])
  return row ? { ...me, factor: row } : refusal(404, 'mfa_factor_not_found', 'Factor not found')
}

async function verify(tx: Tx, call: Call, id: string, code: string) {
  const own = await ownFactor(tx, call, id)
  if (own instanceof Refusal) return own
  const step = matchTotp(own.factor.secret, code, new Date(), own.factor.last_step)
  if (step === null) return refusal(422, 'mfa_verification_failed', 'Invalid TOTP code entered')
  // Saving the step in the transaction that lifts the session keeps the two together. For a factor
  // that was verified before, only the step moves on.
  await tx.query(`update auth.factors set status = 'verified', last_step = $2, updated_at = now() where id = $1`, [
    id,
    step,
  ])
  // One that somebody began to set up before must not open the account later.
  await tx.query(`delete from auth.factors where user_id = $1 and status = 'unverified'`, [own.person.id])
  return liftSession(tx, own.sessionId)
}

async function unenrol(tx: Tx, call: Call, id: string) {
  const own = await ownFactor(tx, call, id)
  if (own instanceof Refusal) return own
  // An unfinished factor can be dropped from an aal1 session, while a verified one can't be
  // removed without the second step.
  if (own.factor.status === 'verified' && own.aal !== 'aal2') return needsSecondStep()
  await tx.query('delete from auth.factors where id = $1', [id])
  // This has to follow the delete, or the factor just removed would still count. With two verified
  // factors, removing one leaves the sessions as they are; removing the other puts all of the
  // person's sessions back to aal1.
  await tx.query(
    `update auth.sessions set aal = 'aal1' where user_id = $1
       and not exists (select from auth.factors where user_id = $1 and status = 'verified')`,
    [own.person.id],
  )
  return { id }
}
