import { backend } from '@/core/data/backend'
import { comeIn } from '@/core/session/kept-session'
import { openSignIn } from '@/platform/browser'
import { type Completion, completeSignIn, startBrowserSignIn } from './browser-sign-in'
import { signInWithNativeGoogle } from './google-sign-in'
import { isJustSent, plainError, type Refusal } from './sign-in-rules'

// Each of these tells the key of the sentence to show, or null. Who is signed in the session itself tells.

const sentence = (error: Refusal | null) => (error ? plainError(error) : null)

/**
 * Mails a one-time code. An address that nobody has yet gets an account with it. Where the service refuses because one was
 * sent a moment ago, that one will do: whoever asked for it, it lies with the address's owner. If it `wasRefused`, it may only
 * have been mistyped: it can be typed again, but nobody is told that a new one is there.
 */
export async function sendCode(
  email: string,
  wasRefused: boolean,
): Promise<{ hasCode: boolean; error: string | null }> {
  const { error } = await backend.auth.signInWithOtp({ email, options: { shouldCreateUser: true } })
  const hasEarlier = error !== null && isJustSent(error)
  return { hasCode: !error || hasEarlier, error: hasEarlier && !wasRefused ? null : sentence(error) }
}

/**
 * A new account's first code is of another type than everybody else's: nobody should have to know which it is. It
 * confirms the address alone, so the password that the account was made with a moment ago is set once they are in.
 */
export const verifyCode = (email: string, token: string, password: string | null): Promise<string | null> =>
  password === null ? verify(email, token, null) : comeIn(() => verify(email, token, password))

async function verify(email: string, token: string, password: string | null): Promise<string | null> {
  for (const type of ['email', 'signup'] as const) {
    const { error } = await backend.auth.verifyOtp({ email, token, type })
    // The code may be right, and never have arrived.
    if (error && plainError(error) === 'login.err.offline') return 'login.err.offline'
    if (error) continue
    // Where it is the account's already, this is refused, and nothing is missing.
    if (password !== null) await backend.auth.updateUser({ password })
    return null
  }
  return 'login.codeBad'
}

export async function signIn(email: string, password: string): Promise<string | null> {
  const { error } = await backend.auth.signInWithPassword({ email, password })
  return sentence(error)
}

export async function createAccount(email: string, password: string): Promise<string | null> {
  const { error } = await backend.auth.signUp({ email, password })
  return sentence(error)
}

/** Through the phone's own account sheet, else through the browser. Somebody who closes either needs no sentence. */
export async function signInWithGoogle(): Promise<string | null> {
  try {
    const outcome = await signInWithNativeGoogle()
    if (outcome.kind === 'signed_in' || outcome.kind === 'cancelled') return null
    if (outcome.kind === 'failed' && plainError(outcome.error) === 'login.err.offline') return 'login.err.offline'

    const { address, error } = await startBrowserSignIn()
    if (!address) return sentence(error) ?? 'login.googleStart'
    const answer = await openSignIn(address)
    if (answer.kind === 'returned') return completionSentence(await completeSignIn(answer.url))
    return answer.kind === 'closed' ? null : 'login.googleOpen'
  } catch (thrown) {
    return thrown instanceof Error ? plainError(thrown) : 'login.googleFailed'
  }
}

export function completionSentence(completion: Completion): string | null {
  if (completion.kind === 'signed_in') return null
  return completion.kind === 'refused' ? plainError(completion.error) : 'login.err.googleUnfinished'
}
