import { type Answer, failed } from '@/core/data/answer'
import { OFFLINE_WRITES } from '@/core/data/copies'
import { store } from '@/platform/store'
import { addCheckin, type CheckinInput, type CheckinRow, queueCheckin } from './checkin-store'

const notedKey = (uid: string) => `wendlow:checkin:noted:${uid}`

/** Whether this person has checked in on this phone before, and so knows that nobody else sees it. */
export const hasNoted = async (uid: string): Promise<boolean> =>
  (await store.get(notedKey(uid)).catch(() => '1')) !== null

/**
 * Saves a check-in. Where it may wait on the phone, it is kept there first, and only the outbox sends it: nobody waits for a
 * dead line, and no second request brings back what was taken back meanwhile.
 */
export async function saveCheckin(
  uid: string,
  input: CheckinInput,
  id: string,
  at = new Date(),
): Promise<Answer<CheckinRow>> {
  const kept = OFFLINE_WRITES ? await queueCheckin(uid, input, id, { at: at.toISOString() }) : failed('offline')
  const saved = kept.state === 'ready' ? kept : await addCheckin(uid, input, id, at)
  if (saved.state === 'ready') store.set(notedKey(uid), '1').catch(() => {})
  return saved
}
