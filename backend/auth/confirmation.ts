import { createHash, randomBytes } from 'node:crypto'
import type { Tx } from '../db.ts'
import type { Answer, Call, Context, Refusal } from '../http.ts'
import { mailTooSoon } from './codes.ts'
import { escapeHtml, page } from './pages.ts'
import { inQueue, isPassword } from './passwords.ts'
import { countTry } from './refusals.ts'

// The password of a new account waits until its mail is answered. Anybody can sign up with a stranger's address, who
// then gets that mail: so opening its link isn't enough, and the page asks for the password that was chosen.

const PATH = '/auth/v1/confirm'

const hash = (token: string) => createHash('sha256').update(token).digest('hex')

/** Puts a password aside. Gives the path of the page that makes it count. */
export async function keepForLater(tx: Tx, userId: string, passwordHash: string): Promise<string | Refusal> {
  const tooSoon = await mailTooSoon(tx, userId, 'auth.new_passwords')
  if (tooSoon) return tooSoon
  const token = randomBytes(32).toString('base64url')
  await tx.query(
    `insert into auth.new_passwords (user_id, token_hash, password_hash) values ($1, $2, $3)
     on conflict (user_id) do update set token_hash = excluded.token_hash, password_hash = excluded.password_hash,
       sent_at = now()`,
    [userId, hash(token), passwordHash],
  )
  return `${PATH}?token=${token}`
}

/** The page behind the mail's link, and what its form sends. */
export async function confirm(call: Call, { db }: Context): Promise<Answer> {
  const token = hash(call.query.get('token') ?? '')
  const [waiting] = await db.admin((tx) =>
    tx.query<{ user_id: string; email: string; password_hash: string }>(
      `select w.user_id, u.email, w.password_hash from auth.new_passwords w join auth.users u on u.id = w.user_id
       where w.token_hash = $1 and w.sent_at > now() - interval '1 hour'`,
      [token],
    ),
  )
  if (!waiting) return ended()
  if (call.method !== 'POST') return question(waiting.email)

  const giveBack = countTry(`confirm ${waiting.user_id}`)
  const given = new URLSearchParams((await call.body()).toString()).get('password') ?? ''
  if (!(await inQueue(call.sender, () => isPassword(given, waiting.password_hash))))
    return question(waiting.email, true)
  giveBack()
  const confirmed = await db.admin((tx) =>
    tx.query(
      `with kept as (delete from auth.new_passwords where token_hash = $1 returning user_id, password_hash)
       update auth.users set password_hash = kept.password_hash, email_confirmed_at = now(), updated_at = now()
       from kept where id = kept.user_id returning id`,
      [token],
    ),
  )
  if (confirmed.length === 0) return ended()
  return page(TITLE, '<h1>Your email is confirmed</h1><p>Go back to Wendlow and sign in with your password.</p>')
}

const TITLE = 'Confirm your email'

const ended = () =>
  page(TITLE, '<h1>This link has ended</h1><p>In the app you can sign in with a code instead.</p>', 400)

function question(email: string, wasWrong = false) {
  const fault = '<p role="alert">That isn’t the password this account was made with.</p>'
  return page(
    TITLE,
    `<h1>${TITLE}</h1>
     <p>An account was made with ${escapeHtml(email)} and a password. If that was you, enter the password once more.
       If not, close this page, and nothing happens.</p>
     <form method="post"><label for="password">Password</label>
       <input id="password" name="password" type="password" required autofocus autocomplete="current-password">
       ${wasWrong ? fault : ''}<button class="main">Confirm</button></form>`,
    wasWrong ? 400 : 200,
  )
}
