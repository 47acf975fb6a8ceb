import { isAuthApiError } from '@supabase/supabase-js'
import { backend } from '@/core/backend'
import { forgetCopy } from '@/core/copies'
import { store } from '@/platform/store'
import { toast } from '@/ui/motion-kit'
import { forgetAccountOnPhone } from '../forget-phone'
import { leavePhone, UNDER_WAY } from './deletion-store'

/**
 * The app may have been closed, or lost its connection, before the server could say that an account is deleted. This
 * finds out, and then leaves nothing of that person on the phone. `userId` is whoever is signed in now, or nobody.
 */
export async function finishDeletions(userId: string): Promise<void> {
  for (const uid of await peopleLeaving()) {
    if (uid !== userId) {
      // Whoever signs out takes the mark with them: this sign-in was ended by the server.
      await forgetAccountOnPhone(uid)
      continue
    }
    const { error } = await backend.auth.getUser()
    if (!error) await forgetCopy(uid, UNDER_WAY)
    if (!isAuthApiError(error) || error.code !== 'user_not_found') continue
    await leavePhone(uid)
    toast.show({ text: 'Your account is deleted.' })
  }
}

async function peopleLeaving(): Promise<string[]> {
  const keys = await store.keys('wendlow:copy:')
  return keys.flatMap((key) => /^wendlow:copy:([^:]+):deletion$/.exec(key)?.[1] ?? [])
}
