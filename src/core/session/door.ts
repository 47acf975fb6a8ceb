import { openKeys, shutKeys, store } from '@/platform/store'
import { backend } from '../data/backend'
import { copiesOf, forgetCopiesOf } from '../data/copies'
import { oneAtATime } from '../data/one-at-a-time'
import { restOutbox, wakeOutbox } from '../data/outbox'
import { isOfSession } from '../data/phone-keys'
import { joined } from '../joins'
import { isSigningOut, keptSession, stopGoodbye } from './kept-session'

/**
 * Everything that the phone keeps of a person stands behind one door. It opens when they sign in and shuts when they have
 * left, whatever ended the session: their copies and reminders go, and no answer that comes late brings them back. What
 * they wrote and didn't save waits for them.
 */

/** Whose phone it was last, also when the app is closed in the middle of clearing up after them. */
const LAST_KEY = 'wendlow:last-person'

let inside = ''
const inTurn = oneAtATime()
let cleared: Promise<unknown> = Promise.resolve()

/** Says who is signed in now, an empty id for nobody. */
export function passDoor(userId: string) {
  if (inside && inside !== userId) {
    shutKeys(copiesOf(inside))
    void restOutbox(inside)
  }
  if (userId && inside !== userId) openDoor(userId)
  inside = userId
  cleared = inTurn(() => clearAfterLast(userId)).catch(() => {})
}

/** Whoever was about to leave stays, or is back. */
export function openDoor(userId: string) {
  openKeys(copiesOf(userId))
  openKeys(userId)
  wakeOutbox(userId)
}

/** Nothing is kept of this person any more, not even what they are just writing. */
export async function forgetForGood(userId: string, isGone: (key: string) => boolean): Promise<void> {
  shutKeys(userId)
  await restOutbox(userId)
  await forgetKeys(isGone)
}

/** Once nothing speaks of the last person any more. Before that nothing of the next one may be laid. */
export const doorCleared = (): Promise<unknown> => cleared

async function clearAfterLast(userId: string) {
  const last = await store.get(LAST_KEY)
  if (last === userId || (!last && !userId)) return
  // A store that couldn't be read for a moment looks like nobody's.
  if (!userId && (await keptSession())?.user.id === last) return
  if (last) await clearAfter(last)
  await (userId ? store.set(LAST_KEY, userId) : store.remove(LAST_KEY))
}

async function clearAfter(userId: string) {
  await forgetCopiesOf(userId)
  await forgetKeys(isOfSession)
  await Promise.all(joined('leaving').map((clear) => clear(userId).catch(() => {})))
}

/** No failure of the store keeps anybody here. */
async function forgetKeys(isGone: (key: string) => boolean): Promise<void> {
  try {
    await store.remove(...(await store.keys()).filter(isGone))
  } catch {}
}

let shutFromElsewhere = false

/** Whether the last session was ended by another phone, so that somebody stands outside without having left. */
export const wasShutOut = () => shutFromElsewhere

// Before any screen hears of it.
backend.auth.onAuthStateChange((event, session) => {
  // Also in another tab.
  if (event === 'SIGNED_IN') stopGoodbye(session?.user.id)
  if (session) shutFromElsewhere = false
  else if (event === 'SIGNED_OUT') shutFromElsewhere = !isSigningOut()
  passDoor(session?.user.id ?? '')
})
