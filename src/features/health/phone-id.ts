import { oneAtATime } from '@/core/data/one-at-a-time'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'

/**
 * How this phone is called among a person's copies. It stays when they sign out, as the copies do, and goes with the account.
 * Somebody else who signs in here has another one: nobody can tell by it that two people share a phone.
 */
const keyOf = (uid: string) => `wendlow:health:phone:${uid}`

const inTurn = oneAtATime()

/** Null: it has copied nothing yet. */
export const knownPhoneId = (uid: string): Promise<string | null> => store.get(keyOf(uid)).catch(() => null)

export const phoneId = (uid: string): Promise<string> =>
  inTurn(async () => {
    const known = await store.get(keyOf(uid))
    if (known) return known
    const id = uuidv4()
    await store.set(keyOf(uid), id)
    return id
  })
