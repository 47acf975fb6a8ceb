/*
 * Answers what signed-in people ask about their own account: reading it, changing it and ending
 * its sessions. Each handler works out who is asking with signedIn inside a decide transaction,
 * where refusals are returned, while outside one they are thrown. A change passes through two
 * transactions with the slow password work between them, and its mails go out last.
 */
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { askBoth } from './address-change.ts'
import { type Outgoing, sendMail } from './mail.ts'
import { hashPassword, isPassword } from './passwords.ts'
import { personByEmail, personById, readEmail } from './people.ts'
import { decide, fieldsOf, refusal, textOf } from './refusals.ts'
import { endSessions, isFresh, needsFreshSignIn, signedIn } from './sessions.ts'
import { refuseWeak } from './sign-in.ts'

export async function readUser(call: Call, { db }: Context): Promise<Answer> {
  const me = await decide(db, (tx) => signedIn(tx, call))
  return { status: 200, body: me.person.user }
}

/** Changes the password, the address (once both the old and the new one have confirmed it) or what the account says of its person. */
export async function changeUser(call: Call, { db }: Context): Promise<Answer> {
  const body = await fieldsOf(call)
  const me = await decide(db, (tx) => signedIn(tx, call))
  const password = textOf(body.password)
  // A missing or empty address becomes the present one, so the comparisons below see no change.
  const email = body.email ? readEmail(body.email) : me.person.email
  if (password) {
    refuseWeak(password)
    if (me.person.password_hash && (await isPassword(password, me.person.password_hash))) {
      throw refusal(422, 'same_password', 'New password should be different from the old password.')
    }
  }
  // Hashing runs between the transactions, so none stays open for it; null means that the password
  // stays.
  const hash = password ? await hashPassword(password) : null
  const { user, mails } = await decide(db, async (tx) => {
    // The session may have ended while the password was hashed, so it is looked up again, and the
    // writes rely on this result alone.
    const still = await signedIn(tx, call)
    if (still instanceof Refusal) return still
    if (hash && !isFresh(still)) return needsFreshSignIn()
    const factors = await tx.query(`select from auth.factors where user_id = $1 and status = 'verified'`, [
      still.person.id,
    ])
    if ((hash || email !== still.person.email) && factors.length > 0 && still.aal !== 'aal2') {
      return refusal(403, 'insufficient_aal', 'AAL2 session is required to update email or password')
    }
    let mails: Outgoing[] | Refusal = []
    if (email !== still.person.email) {
      if (await personByEmail(tx, email)) {
        return refusal(422, 'email_exists', 'A user with this email address has already been registered')
      }
      // Only the mails are prepared here: the address itself changes in confirmAddress. A refusal
      // returns before the password is written, so a request for both changes neither.
      mails = await askBoth(tx, still.person, email)
      if (mails instanceof Refusal) return mails
    }
    if (hash) {
      await tx.query('update auth.users set password_hash = $2, updated_at = now() where id = $1', [
        still.person.id,
        hash,
      ])
      // Somebody who changes their password may want to be rid of whoever knew the old one.
      await endSessions(tx, still.person.id, still.sessionId, 'others')
    }
    // The keys sent are merged over the stored ones, and null removes one: {a: 1, b: 2} with {b:
    // null} leaves {a: 1}.
    if (body.data !== null && typeof body.data === 'object') {
      await tx.query(
        `update auth.users set updated_at = now(), raw_user_meta_data =
           jsonb_strip_nulls(coalesce(raw_user_meta_data, '{}') || $2::jsonb) where id = $1`,
        [still.person.id, JSON.stringify(body.data)],
      )
    }
    return { user: (await personById(tx, still.person.id))?.user, mails }
  })
  // Mails wait until the transaction has succeeded, so none carries a code that was rolled back.
  for (const mail of mails) sendMail(mail)
  return { status: 200, body: user }
}

export async function signOut(call: Call, { db }: Context): Promise<Answer> {
  // Without a scope the sign-out is global.
  const scope = call.query.get('scope') ?? 'global'
  if (!['global', 'local', 'others'].includes(scope)) throw refusal(400, 'validation_failed', 'Unknown scope')
  await decide(db, async (tx) => {
    const me = await signedIn(tx, call)
    return me instanceof Refusal ? me : endSessions(tx, me.person.id, me.sessionId, scope)
  })
  return { status: 204 }
}
