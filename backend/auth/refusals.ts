import type { Db, Tx } from '../db.ts'
import { type Call, Refusal } from '../http.ts'

/** A refusal in the words that the client reads: `errorCode` becomes `error.code`, `msg` its message. */
export const refusal = (status: number, errorCode: string, msg: string, more: object = {}) =>
  new Refusal(status, { code: status, error_code: errorCode, msg, ...more })

/** A transaction that may end in a refusal and still commits: a counted try must outlive the answer that refuses it. */
export async function decide<T>(db: Db, work: (tx: Tx) => Promise<T | Refusal>): Promise<T> {
  const result = await db.admin(work)
  if (result instanceof Refusal) throw result
  return result
}

export async function fieldsOf(call: Call): Promise<Record<string, unknown>> {
  const body = await call.json()
  if (body === null || typeof body !== 'object') throw refusal(400, 'bad_json', 'Could not parse the request')
  return body as Record<string, unknown>
}

export const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

export const tooManyTries = () => refusal(429, 'over_request_rate_limit', 'Request rate limit reached')

const WINDOW_MS = 5 * 60_000
const MOST_TRIES = 10
// The oldest stand first. What is counted needn't outlive the process.
const tries = new Map<string, { count: number; since: number }>()

/**
 * Ends guessing at one password or one authenticator. A try counts before it is looked at, or many sent at the same time
 * would all pass; whoever was right gives it back.
 */
export function countTry(subject: string, most = MOST_TRIES): () => void {
  for (const [old, { since }] of tries) {
    if (Date.now() - since < WINDOW_MS) break
    tries.delete(old)
  }
  const own = tries.get(subject) ?? { count: 0, since: Date.now() }
  if (own.count >= most) throw tooManyTries()
  tries.set(subject, own)
  own.count++
  return () => {
    own.count--
  }
}
