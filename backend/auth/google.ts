import { createHash, randomBytes } from 'node:crypto'
import type { Tx } from '../db.ts'
import { type Answer, type Call, type Context, isLocal, Refusal } from '../http.ts'
import { readSigned, signToken } from '../tokens.ts'
import { escapeHtml, page } from './pages.ts'
import { makePerson, personByEmail, readEmail } from './people.ts'
import { decide, fieldsOf, refusal, textOf } from './refusals.ts'

// This machine's stand-in for Google: whoever opens its page is who they say they are. The tokens that it signs are the
// only ones that this backend takes for Google's.

const signIdToken = (email: string, name: string) =>
  signToken({ use: 'google', email, name: name || email.split('@')[0] }, 600)

/** The account behind one of the stand-in's tokens, made on the first visit. */
export async function googleAccount(tx: Tx, idToken: string): Promise<string | Refusal> {
  const token = readSigned(idToken)
  if (token?.use !== 'google') return refusal(400, 'validation_failed', 'Bad ID token')
  const email = String(token.email)
  const known = await personByEmail(tx, email)
  const person = known ?? (await makePerson(tx, email, 'google', { full_name: token.name, name: token.name }))
  await tx.query(
    `update auth.users set providers = array_append(providers, 'google') where id = $1 and 'google' <> all (providers)`,
    [person.id],
  )
  return person.id
}

/** An ID token as the phone's own account sheet would hand it over. */
export async function idToken(call: Call): Promise<Answer> {
  const body = await fieldsOf(call)
  return { status: 200, body: { id_token: signIdToken(readEmail(body.email), textOf(body.name)) } }
}

/** Only the app itself and programs on this machine may receive the code of a browser sign-in. */
export function isOurAddress(address: string) {
  return URL.parse(address)?.protocol === 'wendlownative:' || isLocal(address)
}

/** The page that the app's browser opens. */
export async function authorize(call: Call, { db }: Context): Promise<Answer> {
  const redirect = call.query.get('redirect_to') ?? ''
  const sent = call.query.get('code_challenge')
  if (call.query.get('provider') !== 'google') throw refusal(400, 'validation_failed', 'Provider is not enabled')
  if (!isOurAddress(redirect)) throw refusal(400, 'validation_failed', 'This address may not receive a sign-in')
  if (!sent) throw refusal(400, 'validation_failed', 'A code challenge is required')
  // Where the client has no hash function it sends the verifier itself.
  const challenge = call.query.get('code_challenge_method')?.toLowerCase() === 's256' ? sent : hash(sent, 'base64url')
  const people = await db.admin((tx) =>
    tx.query<{ email: string }>(
      `select email from auth.users where 'google' = any (providers) order by last_sign_in_at desc nulls last limit 5`,
    ),
  )
  const flow = signToken({ use: 'browser', redirect, challenge }, 600)
  const form = (fields: string) =>
    `<form method="post" action="/auth/v1/callback"><input type="hidden" name="flow" value="${flow}">${fields}</form>`
  const picks = people.map(({ email }) => {
    const address = escapeHtml(email)
    return `<button name="email" value="${address}">${address}</button>`
  })
  return page(
    'Sign in with Google',
    `<h1>Choose an account</h1><p>This page stands for Google's on this machine. Any address will do.</p>
     ${picks.length > 0 ? form(picks.join('')) : ''}
     ${form(`<label for="email">${picks.length > 0 ? 'Another address' : 'Email'}</label>
       <input id="email" name="email" type="email" required autocomplete="off" placeholder="you@example.com">
       <button class="main">Continue</button>
       <button class="plain" name="cancel" value="1" formnovalidate>Cancel</button>`)}`,
  )
}

/** What the page's form sends. It leads back to the app with a code, or with Google's word for "no". */
export async function callback(call: Call, { db }: Context): Promise<Answer> {
  const form = new URLSearchParams((await call.body()).toString())
  const flow = readSigned(form.get('flow') ?? '')
  if (flow?.use !== 'browser') return page('Sign in', '<h1>Too late</h1><p>Start again in the app.</p>', 400)
  const back = new URL(String(flow.redirect))
  if (form.has('cancel')) {
    back.searchParams.set('error', 'access_denied')
  } else {
    const token = signIdToken(readEmail(form.get('email')), '')
    const code = randomBytes(32).toString('base64url')
    await decide(db, async (tx) => {
      const userId = await googleAccount(tx, token)
      if (userId instanceof Refusal) return userId
      await tx.query(`delete from auth.browser_codes where made_at < now() - interval '1 hour'`)
      await tx.query('insert into auth.browser_codes (code_hash, user_id, challenge) values ($1, $2, $3)', [
        hash(code, 'hex'),
        userId,
        flow.challenge,
      ])
    })
    back.searchParams.set('code', code)
  }
  return { status: 303, headers: { location: back.href, 'cache-control': 'no-store' } }
}

const hash = (text: string, encoding: 'hex' | 'base64url') => createHash('sha256').update(text).digest(encoding)

/** Exchanges a code once, for whoever knows the verifier that its sign-in started with. */
export async function takeBrowserCode(tx: Tx, code: string, verifier: string): Promise<string | Refusal> {
  const [row] = await tx.query<{ user_id: string; challenge: string; fresh: boolean }>(
    `select user_id, challenge, made_at > now() - interval '5 minutes' as fresh
     from auth.browser_codes where code_hash = $1 for update`,
    [hash(code, 'hex')],
  )
  if (!row) return refusal(404, 'flow_state_not_found', 'invalid flow state, no valid flow state found')
  if (!row.fresh) return refusal(403, 'flow_state_expired', 'invalid flow state, flow state has expired')
  if (hash(verifier, 'base64url') !== row.challenge) {
    return refusal(400, 'bad_code_verifier', 'code challenge does not match previously saved code verifier')
  }
  await tx.query('delete from auth.browser_codes where code_hash = $1', [hash(code, 'hex')])
  return row.user_id
}
