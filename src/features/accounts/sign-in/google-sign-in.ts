import { backend } from '@/core/data/backend'
import { settings } from '@/core/settings'
import { askGoogle } from '@/platform/google'
import type { Refusal } from './sign-in-rules'

type Outcome = { kind: 'signed_in' | 'cancelled' | 'unavailable' } | { kind: 'failed'; error: Refusal }

/** Signs in with the Google account that is on the phone already. It never throws. */
export async function signInWithNativeGoogle(): Promise<Outcome> {
  try {
    const answer = await askGoogle(settings.googleWebClientId)
    if (answer.kind !== 'token') return answer
    if (!answer.idToken) return { kind: 'unavailable' }
    const { error } = await backend.auth.signInWithIdToken({ provider: 'google', token: answer.idToken })
    return error ? { kind: 'failed', error } : { kind: 'signed_in' }
  } catch {
    return { kind: 'unavailable' }
  }
}
