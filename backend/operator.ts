import { createHash, timingSafeEqual } from 'node:crypto'
import { runDue } from './due.ts'
import { type Answer, type Call, type Context, Refusal, type Route } from './http.ts'

const KEY = process.env.BACKEND_OPERATOR_KEY

/**
 * What an operator does in a hosted backend's console: SQL as the owner. The door exists only while a key is set, which
 * tests do to bring about what the app can't: staff roles, published content, a day that has passed.
 */
export const operatorRoutes: Route[] = KEY
  ? [
      { method: 'POST', prefix: '/operator/sql', anyToken: true, handle: guarded(runSql) },
      { method: 'POST', prefix: '/operator/due', anyToken: true, handle: guarded(runDueNow) },
    ]
  : []

function guarded(handle: Route['handle']): Route['handle'] {
  return async (call, ctx) => {
    if (!same(call.headers['x-operator-key'] ?? '', KEY ?? '')) throw new Refusal(403, { message: 'Not the operator' })
    return handle(call, ctx)
  }
}

async function runDueNow(_call: Call, { db }: Context): Promise<Answer> {
  return { status: 200, body: await runDue(db) }
}

async function runSql(call: Call, { db }: Context): Promise<Answer> {
  const { sql, params } = (await call.json()) as { sql: string; params?: unknown[] }
  try {
    const { rows, count } = await db.admin((tx) => tx.typed(sql, params))
    return { status: 200, headers: { 'x-count': `${count}` }, body: rows }
  } catch (error) {
    throw new Refusal(400, { message: (error as Error).message })
  }
}

function same(a: string, b: string): boolean {
  const hash = (text: string) => createHash('sha256').update(text).digest()
  return timingSafeEqual(hash(a), hash(b))
}
