import { createHash, randomInt, timingSafeEqual } from 'node:crypto'
import type { Tx } from '../db.ts'
import type { Refusal } from '../http.ts'
import { refusal } from './refusals.ts'

export type CodeKind = 'email' | 'signup' | 'recovery' | 'email_change'

const LIFE = '1 hour'
const TRIES = 5

/** How long the next mail to one person has to wait. */
const waitSeconds = () => Number(process.env.MAIL_WAIT_SECONDS || 3)

const hash = (userId: string, code: string) => createHash('sha256').update(`${userId}:${code}`).digest('hex')

/** Makes the one code of its kind that counts from now on. */
export async function makeCode(
  tx: Tx,
  userId: string,
  kind: CodeKind,
  address: string,
  passwordHash: string | null = null,
): Promise<string | Refusal> {
  const wait = waitSeconds()
  const recent = await tx.query(
    'select from auth.codes where user_id = $1 and sent_at > now() - make_interval(secs => $2)',
    [userId, wait],
  )
  if (recent.length > 0) {
    const seconds = `${wait} second${wait === 1 ? '' : 's'}`
    return refusal(
      429,
      'over_email_send_rate_limit',
      `For security purposes, you can only request this after ${seconds}.`,
    )
  }
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  await tx.query(
    `insert into auth.codes (user_id, kind, address, code_hash, password_hash) values ($1, $2, $3, $4, $5)
     on conflict (user_id, kind) do update set address = excluded.address, code_hash = excluded.code_hash,
       password_hash = excluded.password_hash, tries = 0, sent_at = now()`,
    [userId, kind, address, hash(userId, code), passwordHash],
  )
  return code
}

type CodeRow = { user_id: string; code_hash: string; password_hash: string | null; usable: boolean }

/** Uses a code up. A wrong one costs a try, and after five the right one doesn't count any more either. */
export async function takeCode(tx: Tx, kind: CodeKind, address: string, code: string): Promise<CodeRow | Refusal> {
  const wrong = refusal(403, 'otp_expired', 'Token has expired or is invalid')
  const [row] = await tx.query<CodeRow>(
    `select user_id, code_hash, password_hash, tries < ${TRIES} and sent_at > now() - interval '${LIFE}' as usable
     from auth.codes where kind = $1 and address = $2`,
    [kind, address],
  )
  if (!row?.usable) return wrong
  if (!timingSafeEqual(Buffer.from(row.code_hash), Buffer.from(hash(row.user_id, code)))) {
    await tx.query('update auth.codes set tries = tries + 1 where user_id = $1 and kind = $2', [row.user_id, kind])
    return wrong
  }
  await tx.query('delete from auth.codes where user_id = $1 and kind = $2', [row.user_id, kind])
  return row
}
