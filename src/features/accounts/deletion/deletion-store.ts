import { FunctionsHttpError, isAuthApiError } from '@supabase/supabase-js'
import { backend } from '@/core/data/backend'
import { store } from '@/platform/store'
import { DELETE_INTENT_KEY, DELETE_INTENT_MS, readIntent } from '../delete-intent'
import { endSession, forgetAccountOnPhone } from '../forget-phone'
import { DELETE_PHRASE, type Failure, outcomeOf } from './deletion-rules'

const ANSWER_MS = 90_000

/** Stands under a person's id while nobody knows whether their account is still there. */
const UNDER_WAY = 'wendlow:deletion:'

/** Whether the server can delete accounts. */
export async function canDelete(): Promise<boolean> {
  const { data, error } = await backend.functions.invoke('delete-account', { body: { probe: true } })
  return !error && data?.ready === true
}

export async function requestDeletion(userId: string, triedBefore: boolean): Promise<'done' | Failure> {
  await store.set(UNDER_WAY + userId, '1')
  const { data, error } = await backend.functions.invoke('delete-account', {
    body: { confirm: DELETE_PHRASE },
    timeout: ANSWER_MS,
  })
  if (!error && data?.ok === true) return 'done'
  const outcome = outcomeOf(error && (await failedStep(error)), triedBefore)
  if (outcome === 'nothing' || outcome === 'reauth') await store.remove(UNDER_WAY + userId)
  return outcome
}

/** The word in a refusal's body; null when no answer came, or one that says nothing. */
async function failedStep(error: unknown): Promise<string | null> {
  if (!(error instanceof FunctionsHttpError)) return null
  const body = await (error.context as Response).json().catch(() => null)
  return typeof body?.error === 'string' ? body.error : null
}

/** Leaves nothing of a deleted account on this phone, and nobody signed in. */
export async function leavePhone(userId: string): Promise<void> {
  await forgetAccountOnPhone(userId)
  await endSession('local')
}

/** Signs out to sign in anew; the settings then open the deletion again. */
export async function signInAgain(): Promise<void> {
  try {
    const { data } = await backend.auth.getSession()
    const uid = data.session?.user.id
    if (uid) await store.set(DELETE_INTENT_KEY, JSON.stringify({ uid, at: Date.now() }))
  } catch {}
  await endSession('local')
}

/** Whether this person has just signed in again to delete the account. It is told once. */
export async function takeIntent(userId: string): Promise<boolean> {
  try {
    const intent = readIntent(await store.get(DELETE_INTENT_KEY))
    if (!intent) return false
    await store.remove(DELETE_INTENT_KEY)
    return intent.uid === userId && Date.now() - intent.at < DELETE_INTENT_MS
  } catch {
    return false
  }
}

/**
 * A sign-in that ends may have ended with the account, deleted on another phone: `settleDeletions` asks, and until then
 * what they wrote here stays.
 */
export const doubtAccount = (userId: string): Promise<void> => store.set(UNDER_WAY + userId, '1')

/**
 * An account may be gone without this phone having heard of it: the app was closed before the answer came, or another
 * phone deleted it. Then nothing of that person stays here. `userId` is whoever is signed in now, or nobody; true: it was
 * their account, or with nobody here that of the last one.
 */
export async function settleDeletions(userId: string): Promise<boolean> {
  let wasLast = false
  for (const key of await store.keys(UNDER_WAY)) {
    const uid = key.slice(UNDER_WAY.length)
    if (uid === userId) continue
    const { data: isGone, error } = await backend.rpc('account_is_gone', { _id: uid })
    if (isGone === true) {
      await forgetAccountOnPhone(uid)
      wasLast = true
    } else if (!error) await store.remove(key)
  }
  if (!userId) return wasLast
  const { error } = await backend.auth.getUser()
  if (!error) await store.remove(UNDER_WAY + userId)
  if (!isAuthApiError(error) || error.code !== 'user_not_found') return false
  await leavePhone(userId)
  return true
}
