import { ask } from '@/core/data/answer'
import { backend, otherTable } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing'
import { keptSession } from '@/core/session/kept-session'
import { settings } from '@/core/settings'
import { canReceivePush, pushToken } from '@/platform/push'
import { store } from '@/platform/store'
import { askForReminders } from './nudges'
import { isQuiet } from './quiet-filter'
import { inTurnToTell, registration, syncQuietFlag } from './quiet-mode'

/** Under a person's id: the token that their account was given of this phone. */
const GIVEN = 'wendlow:push:'

/** Registers this phone for messages to the signed-in person. It works quietly or not at all. */
export async function registerPushToken(userId: string): Promise<void> {
  try {
    if (!canReceivePush) return
    if (!(await askForReminders())) return
    const token = await pushToken(settings.pushProjectId)
    if (!token) return
    await inTurnToTell(() => register(userId, token))
  } catch {
    // Without messages the app goes on as before.
    registration.owe()
  }
}

async function register(userId: string, token: string): Promise<void> {
  const phone = { _token: token, _platform: 'android' }
  // Told of quiet mode only after that, the server could send names and words before it hears of it.
  let { error } = await backend.rpc('register_push_token', { ...phone, _quiet: await isQuiet() })
  if (isMissing(error)) error = (await backend.rpc('register_push_token', phone)).error
  if (isMissing(error)) {
    const row = { token, user_id: userId, platform: 'android', updated_at: new Date().toISOString() }
    await otherTable('push_tokens').upsert(row, { onConflict: 'token' })
  } else if (error) registration.owe()
  await store.set(GIVEN + userId, token)
  await syncQuietFlag(token)
}

/** What the phone owes the server whenever the app is opened, comes to the front or has its line back. */
export async function followPhone(userId: string, before: string | null): Promise<void> {
  if (userId === before && !registration.isOwed) return
  registration.isOwed = false
  await (userId ? registerPushToken(userId) : takePhoneBack())
}

/**
 * Takes this phone back from whoever has left it: messages with names would go on showing there. Without a connection it is
 * tried again once that is back, or when the app is next opened.
 */
export async function takePhoneBack(): Promise<void> {
  const here = (await keptSession())?.user.id
  for (const key of await store.keys(GIVEN)) {
    const userId = key.slice(GIVEN.length)
    if (userId === here) continue
    const given = { _token: (await store.get(key)) ?? '', _user: userId }
    const answer = await ask(backend.rpc('forget_push_token', given))
    if (answer.state === 'failed') registration.owe()
    else await store.remove(key)
  }
}
