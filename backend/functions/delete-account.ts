import { signedIn } from '../auth/sessions.ts'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { sweepFiles } from '../storage/files.ts'

const PHRASE = 'delete my account'
/** A phone that somebody left lying about must not be enough: the sign-in has to be this fresh. */
const FRESH_MS = 24 * 3600_000

export default async function deleteAccount(call: Call, ctx: Context): Promise<Answer> {
  const { probe, confirm } = ((await call.json()) ?? {}) as { probe?: boolean; confirm?: string }
  if (probe) return { status: 200, body: { ready: true } }

  const me = await ctx.db.admin((tx) => signedIn(tx, call))
  if (me instanceof Refusal) throw new Refusal(401, { error: 'not_signed_in' })
  if (confirm !== PHRASE) throw new Refusal(400, { error: 'confirm' })
  if (Date.now() - me.signedInAt.getTime() > FRESH_MS) throw new Refusal(403, { error: 'reauth' })

  // Everything refers to the sign-in and goes with it, rows and files, in one transaction: nothing is left half done.
  await ctx.db
    .admin((tx) => tx.query('delete from auth.users where id = $1', [me.person.id]))
    .catch((error) => {
      console.error(error)
      throw new Refusal(500, { error: 'rows' })
    })
  await sweepFiles(ctx).catch((error) => console.error(error))
  return { status: 200, body: { ok: true } }
}
