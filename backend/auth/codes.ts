import { createHash, randomInt, timingSafeEqual } from 'node:crypto'
import type { Tx } from '../db.ts'
import type { Refusal } from '../http.ts'
import { refusal } from './refusals.ts'

export type CodeKind = 'email' | 'signup' | 'recovery' | 'email_change'

const LIFE = '1 hour'

// Six digits are quickly typed, and five wrong tries end them. Whoever was guessed at gets ten digits from then on: no
// number of tries finds those, so a stranger's wrong codes can't keep the owner out.
const SHORT = { digits: 6, tries: 5 }
const LONG = { digits: 10, tries: 1_000_000 }

/** How long the next mail to one person has to wait. */
const waitSeconds = () => Number(process.env.MAIL_WAIT_SECONDS || 3)

const hash = (userId: string, code: string) => createHash('sha256').update(`${userId}:${code}`).digest('hex')

export async function mailTooSoon(tx: Tx, userId: string): Promise<Refusal | null> {
  const wait = waitSeconds()
  // Requests that come at the same time take turns.
  await tx.query('select from auth.users where id = $1 for update', [userId])
  const recent = await tx.query(
    `select from (select user_id, sent_at from auth.codes union all select user_id, sent_at from auth.new_passwords) mails
     where user_id = $1 and sent_at > now() - make_interval(secs => $2)`,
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

/** Makes the one code of its kind that counts from now on. */
export async function makeCode(tx: Tx, userId: string, kind: CodeKind, address: string): Promise<string | Refusal> {
  const tooSoon = await mailTooSoon(tx, userId)
  if (tooSoon) return tooSoon
  const [last] = await tx.query<{ tries: number }>(
    `select tries from auth.codes where user_id = $1 and kind = $2 and sent_at > now() - interval '${LIFE}'`,
    [userId, kind],
  )
  const tries = last?.tries ?? 0
  const { digits } = tries < SHORT.tries ? SHORT : LONG
  const code = String(randomInt(10 ** digits)).padStart(digits, '0')
  await tx.query(
    `insert into auth.codes (user_id, kind, address, code_hash, digits, tries) values ($1, $2, $3, $4, $5, $6)
     on conflict (user_id, kind) do update set address = excluded.address, code_hash = excluded.code_hash,
       digits = excluded.digits, tries = excluded.tries, sent_at = now()`,
    [userId, kind, address, hash(userId, code), digits, tries],
  )
  return code
}

/** Uses a code up, and says whose it was. A wrong one costs a try. */
export async function takeCode(tx: Tx, kind: CodeKind, address: string, code: string): Promise<string | Refusal> {
  const wrong = refusal(403, 'otp_expired', 'Token has expired or is invalid')
  const [row] = await tx.query<{ user_id: string; code_hash: string; digits: number; tries: number }>(
    `select user_id, code_hash, digits, tries from auth.codes
     where kind = $1 and address = $2 and sent_at > now() - interval '${LIFE}' for update`,
    [kind, address],
  )
  if (!row || row.tries >= (row.digits === SHORT.digits ? SHORT : LONG).tries) return wrong
  if (!timingSafeEqual(Buffer.from(row.code_hash), Buffer.from(hash(row.user_id, code)))) {
    await tx.query('update auth.codes set tries = tries + 1 where user_id = $1 and kind = $2', [row.user_id, kind])
    return wrong
  }
  await tx.query('delete from auth.codes where user_id = $1 and kind = $2', [row.user_id, kind])
  return row.user_id
}
