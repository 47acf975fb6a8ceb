import { createHash, randomInt, timingSafeEqual } from 'node:crypto'
import type { Tx } from '../db.ts'
import { Refusal } from '../http.ts'
import { refusal } from './refusals.ts'

export type CodeKind = 'email' | 'signup' | 'recovery' | 'email_change'

const LIFE = '1 hour'

// Six digits are quickly typed, and five wrong tries end them. Whoever was guessed at, or has some of them already, gets
// ten digits from then on: no number of tries finds those, so a stranger who guesses or asks can't keep the owner out.
const SHORT = { digits: 6, tries: 5, atOnce: 5 }
const LONG = { digits: 10, tries: 1_000_000 }

/** How long the next mail to one person has to wait. */
const waitSeconds = () => Number(process.env.MAIL_WAIT_SECONDS || 3)

const hash = (userId: string, code: string) => createHash('sha256').update(`${userId}:${code}`).digest('hex')

/** Codes and links wait for their own kind alone: the app takes a refusal for a code that is on its way. */
export async function mailTooSoon(tx: Tx, userId: string, sent = 'auth.codes'): Promise<Refusal | null> {
  const wait = waitSeconds()
  // Requests that come at the same time take turns.
  await tx.query('select from auth.users where id = $1 for update', [userId])
  const recent = await tx.query(
    `select from ${sent} where user_id = $1 and sent_at > now() - make_interval(secs => $2)`,
    [userId, wait],
  )
  if (recent.length === 0) return null
  const seconds = `${wait} second${wait === 1 ? '' : 's'}`
  return refusal(
    429,
    'over_email_send_rate_limit',
    `For security purposes, you can only request this after ${seconds}.`,
  )
}

/** Makes one more code for a person, unless they were sent one a moment ago. */
export async function makeCode(tx: Tx, userId: string, kind: CodeKind, address: string): Promise<string | Refusal> {
  return (await mailTooSoon(tx, userId)) ?? addCode(tx, userId, kind, address)
}

/** `newAddress` is what a change of address leads to. */
export async function addCode(
  tx: Tx,
  userId: string,
  kind: CodeKind,
  address: string,
  newAddress: string | null = null,
) {
  await tx.query(`delete from auth.codes where user_id = $1 and sent_at <= now() - interval '${LIFE}'`, [userId])
  const [sent] = await tx.query<{ tries: number; codes: number }>(
    'select coalesce(max(tries), 0) as tries, count(*) as codes from auth.codes where user_id = $1 and kind = $2',
    [userId, kind],
  )
  const { tries, codes } = sent as { tries: number; codes: number }
  const { digits } = tries < SHORT.tries && codes < SHORT.atOnce ? SHORT : LONG
  const code = String(randomInt(10 ** digits)).padStart(digits, '0')
  await tx.query(
    `insert into auth.codes (user_id, kind, address, new_address, code_hash, digits, tries)
     values ($1, $2, $3, $4, $5, $6, $7)`,
    [userId, kind, address, newAddress, hash(userId, code), digits, tries],
  )
  return code
}

export type Sent = { user_id: string; code_hash: string; digits: number; tries: number; new_address: string | null }

/** The one that was entered, of those sent to an address within the last hour. A wrong one costs each of them a try. */
export async function findCode(tx: Tx, kind: CodeKind, address: string, code: string): Promise<Sent | Refusal> {
  const sent = await tx.query<Sent>(
    `select user_id, code_hash, digits, tries, new_address from auth.codes
     where kind = $1 and address = $2 and not confirmed and sent_at > now() - interval '${LIFE}'
     order by sent_at for update`,
    [kind, address],
  )
  const counts = ({ digits, tries }: Sent) => tries < (digits === SHORT.digits ? SHORT : LONG).tries
  const right = sent.find(
    (one) => counts(one) && timingSafeEqual(Buffer.from(one.code_hash), Buffer.from(hash(one.user_id, code))),
  )
  if (right) return right
  await tx.query('update auth.codes set tries = tries + 1 where kind = $1 and address = $2', [kind, address])
  return refusal(403, 'otp_expired', 'Token has expired or is invalid')
}

/** Uses a code up, with all others of its kind, and says whose it was. */
export async function takeCode(tx: Tx, kind: CodeKind, address: string, code: string): Promise<string | Refusal> {
  const found = await findCode(tx, kind, address, code)
  if (found instanceof Refusal) return found
  await tx.query('delete from auth.codes where user_id = $1 and kind = $2', [found.user_id, kind])
  return found.user_id
}
