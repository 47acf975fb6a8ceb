import { personById } from '../auth/people.ts'
import { isFresh, signedIn } from '../auth/sessions.ts'
import type { Tx } from '../db.ts'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { sweepFiles } from '../storage/files.ts'

const PHRASE = 'delete my account'

export default async function deleteAccount(call: Call, ctx: Context): Promise<Answer> {
  const { probe, confirm } = ((await call.json()) ?? {}) as { probe?: boolean; confirm?: string }
  if (probe) return { status: 200, body: { ready: true } }

  const personId = await ctx.db.admin((tx) => whoAsks(tx, call))
  if (confirm !== PHRASE) throw new Refusal(400, { error: 'confirm' })

  // Everything refers to the sign-in and goes with it, rows and files, in one transaction: nothing is left half done.
  await withRetries(() => ctx.db.admin((tx) => tx.query('delete from auth.users where id = $1', [personId]))).catch(
    (error) => {
      console.error(error)
      throw new Refusal(500, { error: 'rows' })
    },
  )
  // No row names the bytes any more, so nobody can reach them. What can't be removed now goes with a later sweep.
  await sweepFiles(ctx).catch((error) => console.error(error))
  return { status: 200, body: { ok: true } }
}

const DEADLOCK = '40P01'
const TRIES = 4

/** It touches rows of every group that somebody is in, and others write there: of two that wait for each other, one gives way. */
async function withRetries(work: () => Promise<unknown>): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      await work()
      return
    } catch (error) {
      if ((error as { code?: string }).code !== DEADLOCK || tries === TRIES) throw error
    }
  }
}

/**
 * The app takes "not_signed_in" for a deletion that is done, and forgets the phone's unsent writing. So this is said
 * only of an account that is gone, never of a session that has merely ended.
 */
async function whoAsks(tx: Tx, call: Call): Promise<string> {
  const me = await signedIn(tx, call)
  if (!(me instanceof Refusal)) {
    if (isFresh(me)) return me.person.id
  } else if (call.claims.sub && !(await personById(tx, call.claims.sub))) {
    throw new Refusal(401, { error: 'not_signed_in' })
  }
  throw new Refusal(403, { error: 'reauth' })
}
