import { setTimeout } from 'node:timers/promises'
import type { Tx } from '../db.ts'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { type CodeKind, makeCode, takeCode } from './codes.ts'
import { keepForLater } from './confirmation.ts'
import { googleAccount, takeBrowserCode } from './google.ts'
import { sendMail } from './mail.ts'
import { hashPassword, isPassword, passwordFault } from './passwords.ts'
import { makePerson, type Person, personByEmail, readEmail } from './people.ts'
import { countTry, decide, fieldsOf, refusal, textOf } from './refusals.ts'
import { openSession, refreshSession } from './sessions.ts'

const done: Answer = { status: 200, body: {} }

/** A code by mail, for somebody known or new. */
export async function askForCode(call: Call, { db }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  const email = readEmail(body.email)
  const { kind, code } = await decide(db, async (tx) => {
    const known = await personByEmail(tx, email)
    if (!known && body.create_user === false) return refusal(422, 'otp_disabled', 'Signups not allowed for otp')
    const person = known ?? (await makePerson(tx, email, 'email', body.data))
    const kind: CodeKind = person.email_confirmed_at ? 'email' : 'signup'
    const code = await makeCode(tx, person.id, kind, email)
    return code instanceof Refusal ? code : { kind, code }
  })
  sendMail(email, kind, code)
  return done
}

export async function signUp(call: Call, { db, url }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  if (!body.email) throw refusal(422, 'anonymous_provider_disabled', 'Anonymous sign-ins are disabled')
  const email = readEmail(body.email)
  const password = textOf(body.password)
  refuseWeak(password)
  const hash = await hashPassword(password)
  const { person, path } = await decide(db, async (tx) => {
    const known = await personByEmail(tx, email)
    if (known?.email_confirmed_at) return refusal(422, 'user_already_exists', 'User already registered')
    const person = known ?? (await makePerson(tx, email, 'email', body.data))
    const path = await keepForLater(tx, person.id, hash)
    return path instanceof Refusal ? path : { person, path }
  })
  sendMail(email, 'password', url + path)
  return { status: 200, body: person.user }
}

export function refuseWeak(password: string) {
  const fault = passwordFault(password)
  if (fault) throw refusal(422, 'weak_password', fault.message, { weak_password: { reasons: [fault.reason] } })
}

/** Neither the answer nor the time it takes tells whether there is such an account. */
const evenly = async <T>(work: Promise<T>): Promise<T> => (await Promise.all([work, setTimeout(100)]))[0]

const mailed = (key: string | Refusal) => (key instanceof Refusal ? null : key)

/** A code for a forgotten password. */
export async function recover(call: Call, { db }: Context): Promise<Answer> {
  const email = readEmail((await fieldsOf(call)).email)
  const asked = db.admin(async (tx) => {
    const person = await personByEmail(tx, email)
    return person?.email_confirmed_at ? mailed(await makeCode(tx, person.id, 'recovery', email)) : null
  })
  const code = await evenly(asked)
  if (code) sendMail(email, 'recovery', code)
  return done
}

/** The same code again in a new mail can't be: codes are kept as hashes. So a new one takes its place. */
export async function resend(call: Call, { db, url }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  const email = readEmail(body.email)
  const kind = textOf(body.type)
  if (kind !== 'signup' && kind !== 'email_change') throw refusal(400, 'validation_failed', 'Unknown type of mail')
  const asked = db.admin(async (tx): Promise<{ code?: string | null; path?: string | null }> => {
    const [sent] = await tx.query<{ user_id: string }>(
      'select user_id from auth.codes where kind = $1 and address = $2',
      [kind, email],
    )
    if (sent) return { code: mailed(await makeCode(tx, sent.user_id, kind, email)) }
    const [waiting] = await tx.query<{ user_id: string; password_hash: string }>(
      `select user_id, p.password_hash from auth.new_passwords p join auth.users on id = user_id
       where email = $1 and $2 = 'signup'`,
      [email, kind],
    )
    return waiting ? { path: mailed(await keepForLater(tx, waiting.user_id, waiting.password_hash)) } : {}
  })
  const { code, path } = await evenly(asked)
  if (code) sendMail(email, kind, code)
  if (path) sendMail(email, 'password', url + path)
  return done
}

const KINDS = new Map<string, CodeKind>([
  ['email', 'email'],
  ['magiclink', 'email'],
  ['signup', 'signup'],
  ['recovery', 'recovery'],
  ['email_change', 'email_change'],
])

export async function verifyCode(call: Call, { db }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  const kind = KINDS.get(textOf(body.type))
  if (!kind || !textOf(body.token)) throw refusal(400, 'validation_failed', 'Verify requires a type and a token')
  const email = readEmail(body.email)
  const session = await decide(db, async (tx) => {
    const userId = await takeCode(tx, kind, email, textOf(body.token).trim())
    if (userId instanceof Refusal) return userId
    if (kind === 'email_change') {
      if (await personByEmail(tx, email)) return refusal(422, 'email_exists', 'That email belongs to another account')
      await tx.query('update auth.users set email = $2, updated_at = now() where id = $1', [userId, email])
    }
    return openSession(tx, userId, 'otp')
  })
  return { status: 200, body: session }
}

/** One address for every way to a session that needs no mailed code. */
export async function token(call: Call, ctx: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  const ways: Record<string, () => Promise<object>> = {
    password: () => withPassword(body, ctx),
    refresh_token: () => decide(ctx.db, (tx) => refreshSession(tx, textOf(body.refresh_token))),
    id_token: () => withIdToken(body, ctx),
    pkce: () =>
      decide(ctx.db, async (tx) => {
        const userId = await takeBrowserCode(tx, textOf(body.auth_code), textOf(body.code_verifier))
        return userId instanceof Refusal ? userId : openSession(tx, userId, 'oauth')
      }),
  }
  const wanted = call.query.get('grant_type') ?? ''
  const way = Object.hasOwn(ways, wanted) && ways[wanted]
  if (!way) throw refusal(400, 'validation_failed', 'Unsupported grant type')
  return { status: 200, headers: { 'cache-control': 'no-store' }, body: await way() }
}

async function withPassword(body: Record<string, unknown>, { db }: Context) {
  const email = readEmail(body.email)
  const giveBack = countTry(email)
  const { person, hash } = await db.admin(async (tx) => {
    const person = await personByEmail(tx, email)
    return { person, hash: person && (await passwordOf(tx, person)) }
  })
  if (!(await isPassword(textOf(body.password), hash)) || !person) {
    throw refusal(400, 'invalid_credentials', 'Invalid login credentials')
  }
  giveBack()
  if (!person.email_confirmed_at) throw refusal(400, 'email_not_confirmed', 'Email not confirmed')
  return db.admin((tx) => openSession(tx, person.id, 'password'))
}

/** Before the first mail is answered, the password waits elsewhere. */
async function passwordOf(tx: Tx, person: Person) {
  if (person.email_confirmed_at) return person.password_hash
  const [row] = await tx.query<{ password_hash: string | null }>(
    'select password_hash from auth.new_passwords where user_id = $1',
    [person.id],
  )
  return row?.password_hash ?? null
}

async function withIdToken(body: Record<string, unknown>, { db }: Context) {
  if (body.provider !== 'google') throw refusal(400, 'provider_disabled', 'Provider is not enabled')
  return decide(db, async (tx) => {
    const userId = await googleAccount(tx, textOf(body.id_token))
    return userId instanceof Refusal ? userId : openSession(tx, userId, 'oauth')
  })
}
