import type { Tx } from '../db.ts'
import { Refusal } from '../http.ts'
import { addCode, findCode, mailTooSoon } from './codes.ts'
import type { Outgoing } from './mail.ts'
import { type Person, personByEmail } from './people.ts'
import { refusal } from './refusals.ts'
import { openSession } from './sessions.ts'

// Both addresses confirm a change. Otherwise a session that somebody copied would be enough to take the account for good.

/** The mails that ask the two for it. */
export async function askBoth(
  tx: Tx,
  { id, email }: Pick<Person, 'id' | 'email'>,
  newAddress: string,
): Promise<Outgoing[] | Refusal> {
  const tooSoon = await mailTooSoon(tx, id)
  if (tooSoon) return tooSoon
  return [
    { to: email, kind: 'email_left', key: await addCode(tx, id, 'email_change', email, newAddress) },
    { to: newAddress, kind: 'email_change', key: await addCode(tx, id, 'email_change', newAddress, newAddress) },
  ]
}

/** Takes the code that one of them was sent. The second one brings the change about. */
export async function confirmAddress(tx: Tx, address: string, code: string): Promise<object | Refusal> {
  const found = await findCode(tx, 'email_change', address, code)
  if (found instanceof Refusal) return found
  const { user_id, new_address, code_hash } = found
  await tx.query('update auth.codes set confirmed = true where user_id = $1 and code_hash = $2', [user_id, code_hash])
  const confirmed = await tx.query(
    `select distinct address from auth.codes join auth.users on id = user_id
     where user_id = $1 and new_address = $2 and confirmed and address in (new_address, email)`,
    [user_id, new_address],
  )
  if (confirmed.length < 2) {
    return { code: 200, msg: 'Accepted. Please enter the code that was sent to the other address, too' }
  }
  await tx.query(`delete from auth.codes where user_id = $1 and kind = 'email_change'`, [user_id])
  if (await personByEmail(tx, String(new_address))) {
    return refusal(422, 'email_exists', 'That email belongs to another account')
  }
  await tx.query('update auth.users set email = $2, updated_at = now() where id = $1', [user_id, new_address])
  // Whatever else waits was sent to the old address, which may be somebody else's by now.
  await tx.query('delete from auth.codes where user_id = $1', [user_id])
  await tx.query('delete from auth.new_passwords where user_id = $1', [user_id])
  return openSession(tx, user_id, 'otp')
}
