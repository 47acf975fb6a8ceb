import { backend, otherTable } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-circles'
import { settings } from '@/core/settings'
import { canReceivePush, pushToken } from '@/platform/push'
import { askForReminders } from './nudges'
import { syncQuietFlag } from './quiet-mode'

/** Registers this phone for messages to the signed-in person. It works quietly or not at all. */
export async function registerPushToken(userId: string): Promise<void> {
  try {
    if (!canReceivePush) return
    if (!(await askForReminders())) return
    const token = await pushToken(settings.pushProjectId)
    if (!token) return
    const { error } = await backend.rpc('register_push_token', { _token: token, _platform: 'android' })
    if (isMissingSchema(error)) {
      const row = { token, user_id: userId, platform: 'android', updated_at: new Date().toISOString() }
      await otherTable('push_tokens').upsert(row, { onConflict: 'token' })
    }
    await syncQuietFlag(token)
  } catch {
    // Without messages the app goes on as before.
  }
}
