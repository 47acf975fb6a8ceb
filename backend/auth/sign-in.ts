import type { Tx } from '../db.ts'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { type CodeKind, makeCode, takeCode } from './codes.ts'
import { googleAccount, takeBrowserCode } from './google.ts'
import { sendMail } from './mail.ts'
import { hashPassword, isPassword, passwordFault } from './passwords.ts'
import { makePerson, type Person, personByEmail, readEmail } from './people.ts'
import { checkTries, countWrongTry, decide, fieldsOf, refusal, textOf } from './refusals.ts'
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

export async function signUp(call: Call, { db }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  if (!body.email) throw refusal(422, 'anonymous_provider_disabled', 'Anonymous sign-ins are disabled')
  const email = readEmail(body.email)
  const password = textOf(body.password)
  refuseWeak(password)
  const hash = await hashPassword(password)
  const { person, code } = await decide(db, async (tx) => {
    const known = await personByEmail(tx, email)
    if (known?.email_confirmed_at) return refusal(422, 'user_already_exists', 'User already registered')
    const person = known ?? (await makePerson(tx, email, 'email', body.data))
    const code = await makeCode(tx, person.id, 'signup', email, hash)
    return code instanceof Refusal ? code : { person, code }
  })
  sendMail(email, 'signup', code)
  return { status: 200, body: person.user }
}

export function refuseWeak(password: string) {
  const fault = passwordFault(password)
  if (fault) throw refusal(422, 'weak_password', fault.message, { weak_password: { reasons: [fault.reason] } })
}

/** A code for a forgotten password. The answer never tells whether there is such an account. */
export async function recover(call: Call, { db }: Context): Promise<Answer> {
  const email = readEmail((await fieldsOf(call)).email)
  const code = await decide(db, async (tx) => {
    const person = await personByEmail(tx, email)
    return person?.email_confirmed_at ? makeCode(tx, person.id, 'recovery', email) : null
  })
  if (code) sendMail(email, 'recovery', code)
  return done
}

/** The same code again in a new mail can't be: codes are kept as hashes. So a new one takes its place. */
export async function resend(call: Call, { db }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  const email = readEmail(body.email)
  const kind = textOf(body.type)
  if (kind !== 'signup' && kind !== 'email_change') throw refusal(400, 'validation_failed', 'Unknown type of mail')
  const code = await decide(db, async (tx) => {
    const [row] = await tx.query<{ user_id: string; password_hash: string | null }>(
      'select user_id, password_hash from auth.codes where kind = $1 and address = $2',
      [kind, email],
    )
    return row ? makeCode(tx, row.user_id, kind, email, row.password_hash) : null
  })
  if (code) sendMail(email, kind, code)
  return done
}

/** In five minutes. The app asks twice for each code, since it can't know which kind of mail brought it. */
const MOST_CODES = 30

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
  // Whoever guesses could have a new code mailed for every few tries.
  const guesses = `code for ${email}`
  checkTries(guesses, MOST_CODES)
  const session = await decide(db, async (tx) => {
    const taken = await takeCode(tx, kind, email, textOf(body.token).trim())
    if (taken instanceof Refusal) {
      countWrongTry(guesses)
      return taken
    }
    if (kind === 'email_change') {
      if (await personByEmail(tx, email)) return refusal(422, 'email_exists', 'That email belongs to another account')
      await tx.query('update auth.users set email = $2, updated_at = now() where id = $1', [taken.user_id, email])
    }
    if (taken.password_hash) await setPassword(tx, taken.user_id, taken.password_hash)
    return openSession(tx, taken.user_id, 'otp')
  })
  return { status: 200, body: session }
}

export const setPassword = (tx: Tx, userId: string, hash: string) =>
  tx.query('update auth.users set password_hash = $2, updated_at = now() where id = $1', [userId, hash])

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
  checkTries(email)
  const { person, hash } = await db.admin(async (tx) => {
    const person = await personByEmail(tx, email)
    return { person, hash: person && (await passwordOf(tx, person)) }
  })
  if (!(await isPassword(textOf(body.password), hash)) || !person) {
    countWrongTry(email)
    throw refusal(400, 'invalid_credentials', 'Invalid login credentials')
  }
  if (!person.email_confirmed_at) throw refusal(400, 'email_not_confirmed', 'Email not confirmed')
  return db.admin((tx) => openSession(tx, person.id, 'password'))
}

/** Before the first mail is confirmed, the password waits beside its code. */
async function passwordOf(tx: Tx, person: Person) {
  if (person.email_confirmed_at) return person.password_hash
  const [row] = await tx.query<{ password_hash: string | null }>(
    `select password_hash from auth.codes where user_id = $1 and kind = 'signup'`,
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
