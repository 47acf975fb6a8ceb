import { keptSession } from '@/core/session/kept-session'
import { store } from '@/platform/store'

/** Whose numbers the phone holds. It lets the app read them whoever is signed in, so the app keeps who pressed "Connect". */
export const CONNECTED_KEY = 'wendlow:health:connected'

const signedIn = async () => (await keptSession().catch(() => null))?.user.id

export async function isConnected(): Promise<boolean> {
  const userId = await signedIn()
  return userId !== undefined && (await store.get(CONNECTED_KEY).catch(() => null)) === userId
}

/** From now on they are those of whoever is signed in. */
export async function connectPhone(): Promise<void> {
  const userId = await signedIn()
  if (userId) await store.set(CONNECTED_KEY, userId)
}
