/*
 * Answers the requests that lead to a session: codes by mail, sign-up with a password, recovery,
 * resending, checking a code, and trading credentials for a session. The handlers read and check
 * the sent fields first, then do their database work, and hand mail over only when the transaction
 * has ended. Work given to `decide` returns a refusal as a value, while checks outside a
 * transaction throw it. `recover` and `resend` drop refusals instead, so a caller gets the same
 * empty answer either way.
 */
import { setTimeout } from 'node:timers/promises'
import type { Tx } from '../db.ts'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { askBoth, confirmAddress } from './address-change.ts'
import { type CodeKind, makeCode, takeCode } from './codes.ts'
import { keepForLater } from './confirmation.ts'
import { googleAccount, takeBrowserCode } from './google.ts'
import { type Outgoing, sendMail } from './mail.ts'
import { hashPassword, inQueue, isPassword, passwordFault } from './passwords.ts'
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
    // Only an explicit `false` forbids a new account; a request that leaves `create_user` out
    // creates one for an unknown address.
    if (!known && body.create_user === false) return refusal(422, 'otp_disabled', 'Signups not allowed for otp')
    const person = known ?? (await makePerson(tx, email, 'email', body.data))
    // An address that was never confirmed gets a `signup` code, even if the person has long been
    // in the table.
    const kind: CodeKind = person.email_confirmed_at ? 'email' : 'signup'
    const code = await makeCode(tx, person.id, kind, email)
    return code instanceof Refusal ? code : { kind, code }
  })
  // Sent after the transaction, so no mail carries a code whose row was rolled back. The answer
  // doesn't wait for the mail.
  sendMail({ to: email, kind, key: code })
  return done
}

export async function signUp(call: Call, { db, url }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  if (!body.email) throw refusal(422, 'anonymous_provider_disabled', 'Anonymous sign-ins are disabled')
  const email = readEmail(body.email)
  const password = textOf(body.password)
  refuseWeak(password)
  // Hashing happens before the transaction opens, because a slow hash inside it would hold one of
  // the few connections.
  const hash = await inQueue(call.sender, () => hashPassword(password))
  const { person, path } = await decide(db, async (tx) => {
    const known = await personByEmail(tx, email)
    // Only a confirmed address counts as taken. Somebody who signed up but never confirmed may
    // sign up again, and the new hash is kept for the same person.
    if (known?.email_confirmed_at) return refusal(422, 'user_already_exists', 'User already registered')
    const person = known ?? (await makePerson(tx, email, 'email', body.data))
    const path = await keepForLater(tx, person.id, hash)
    return path instanceof Refusal ? path : { person, path }
  })
  // `keepForLater` gives a path, not a whole address, so the mail needs `url` in front of it.
  sendMail({ to: email, kind: 'password', key: url + path })
  return { status: 200, body: person.user }
}

export function refuseWeak(password: string) {
  const fault = passwordFault(password)
  if (fault) throw refusal(422, 'weak_password', fault.message, { weak_password: { reasons: [fault.reason] } })
}

/** Neither the answer nor the time it takes tells whether there is such an account. */
const evenly = async <T>(work: Promise<T>): Promise<T> => (await Promise.all([work, setTimeout(100)]))[0]

/**
 * Turns a refusal into null, so that the caller sends nothing and says nothing. As no error is
 * thrown, the surrounding `admin` transaction still commits.
 */
const mailed = <Key>(key: Key | Refusal) => (key instanceof Refusal ? null : key)

/** A code for a forgotten password. */
export async function recover(call: Call, { db }: Context): Promise<Answer> {
  const email = readEmail((await fieldsOf(call)).email)
  // Not awaited here: `evenly` has to start its 100 ms alongside the work. Work of 30 ms is
  // answered after 100, work of 150 ms after 150.
  const asked = db.admin(async (tx) => {
    const person = await personByEmail(tx, email)
    return person?.email_confirmed_at ? mailed(await makeCode(tx, person.id, 'recovery', email)) : null
  })
  const code = await evenly(asked)
  if (code) sendMail({ to: email, kind: 'recovery', key: code })
  return done
}

/** The same code again in a new mail can't be: codes are kept as hashes. So a new one takes its place. */
export async function resend(call: Call, { db, url }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  const email = readEmail(body.email)
  const kind = textOf(body.type)
  if (kind !== 'signup' && kind !== 'email_change') throw refusal(400, 'validation_failed', 'Unknown type of mail')
  const asked = db.admin(async (tx): Promise<Outgoing[]> => {
    // Gives a list of one mail or none, so that every branch below ends in something the loop at
    // the end can walk through.
    const one = (key: string | Refusal, kind: Outgoing['kind'], before = '') =>
      key instanceof Refusal ? [] : [{ to: email, kind, key: before + key }]
    // The newest code of this kind sent to this address decides whose it is. For a change of
    // address, that may be another address than the account's present one.
    const [sent] = await tx.query<{ user_id: string; email: string; new_address: string }>(
      `select user_id, email, new_address from auth.codes join auth.users on id = user_id
       where kind = $1 and address = $2 order by sent_at desc limit 1`,
      [kind, email],
    )
    if (sent && kind === 'email_change') {
      // A change of address can need several mails, so `askBoth` gives the whole list with its
      // recipients.
      return mailed(await askBoth(tx, { id: sent.user_id, email: sent.email }, sent.new_address)) ?? []
    }
    if (sent) return one(await makeCode(tx, sent.user_id, kind, email), kind)
    // Someone who signed up with a password has a waiting hash instead of a code. The same hash is
    // kept again under a new link, so the password needn't be typed anew. For `email_change` the
    // condition on `$2` finds no row.
    const [waiting] = await tx.query<{ user_id: string; password_hash: string }>(
      `select user_id, p.password_hash from auth.new_passwords p join auth.users on id = user_id
       where email = $1 and $2 = 'signup'`,
      [email, kind],
    )
    return waiting ? one(await keepForLater(tx, waiting.user_id, waiting.password_hash), 'password', url) : []
  })
  for (const mail of await evenly(asked)) sendMail(mail)
  return done
}

/**
 * The types a client may name, and the kind each is stored under. `magiclink` and `email` are the
 * same kind, and a type that isn't listed is refused.
 */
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
  const code = textOf(body.token).trim()
  const answer = await decide(db, async (tx) => {
    // A change of address has its own check, which also decides the answer; the other kinds use up
    // their code and open a session.
    if (kind === 'email_change') return confirmAddress(tx, email, code)
    const userId = await takeCode(tx, kind, email, code)
    return userId instanceof Refusal ? userId : openSession(tx, userId, 'otp')
  })
  return { status: 200, body: answer }
}

/** One address for every way to a session that needs no mailed code. */
export async function token(call: Call, ctx: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  // Functions rather than promises, so that only the way asked for is run.
  const ways: Record<string, () => Promise<object>> = {
    password: () => withPassword(body, call.sender, ctx),
    refresh_token: () => decide(ctx.db, (tx) => refreshSession(tx, textOf(body.refresh_token))),
    id_token: () => withIdToken(body, ctx),
    pkce: () =>
      decide(ctx.db, async (tx) => {
        const userId = await takeBrowserCode(tx, textOf(body.auth_code), textOf(body.code_verifier))
        return userId instanceof Refusal ? userId : openSession(tx, userId, 'oauth')
      }),
  }
  const wanted = call.query.get('grant_type') ?? ''
  // `hasOwn` keeps inherited names such as `constructor` from passing as a grant type.
  const way = Object.hasOwn(ways, wanted) && ways[wanted]
  if (!way) throw refusal(400, 'validation_failed', 'Unsupported grant type')
  // The body holds session tokens, which no cache on the way may keep.
  return { status: 200, headers: { 'cache-control': 'no-store' }, body: await way() }
}

/** More than a stranger is let try from one place: their wrong passwords keep out nobody who sits elsewhere. */
const MOST_FROM_ALL = 100

async function withPassword(body: Record<string, unknown>, sender: string, { db }: Context) {
  const email = readEmail(body.email)
  const person = await inQueue(sender, async () => {
    // Both tries are counted before the password is checked: one for this sender with this
    // address, one for the address from everywhere. Attempts running side by side are therefore
    // counted too.
    const tries = [countTry(`${sender} ${email}`), countTry(email, MOST_FROM_ALL)]
    // The transaction only fetches the hash. The slow comparison comes after it, when the
    // connection is free again.
    const { known, hash } = await db.admin(async (tx) => {
      const known = await personByEmail(tx, email)
      return { known, hash: known && (await passwordOf(tx, known)) }
    })
    // The comparison runs before `known` is looked at, and an unknown address gets the same
    // refusal as a wrong password.
    if (!(await isPassword(textOf(body.password), hash)) || !known) {
      throw refusal(400, 'invalid_credentials', 'Invalid login credentials')
    }
    // Reached only with the right password, so failed tries stay counted.
    for (const giveBack of tries) giveBack()
    return known
  })
  // Said only after the right password, so a stranger doesn't learn from it that the address is
  // registered.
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
