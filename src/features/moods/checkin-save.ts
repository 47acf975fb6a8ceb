import { type Answer, failed } from '@/core/data/answer'
import { OFFLINE_WRITES } from '@/core/data/copies'
import { inTime } from '@/core/data/in-time'
import { store } from '@/platform/store'
import { addCheckin, type CheckinInput, type CheckinRow, queueCheckin } from './checkin-store'

const notedKey = (uid: string) => `wendlow:checkin:noted:${uid}`

/** Whether this person has checked in on this phone before, and so knows that nobody else sees it. */
export const hasNoted = async (uid: string): Promise<boolean> =>
  (await store.get(notedKey(uid)).catch(() => '1')) !== null

/** Saves a check-in, or keeps it for later where the phone may do that. */
export async function saveCheckin(uid: string, input: CheckinInput, id: string): Promise<Answer<CheckinRow>> {
  const answer = addCheckin(uid, input, id)
  // Where it can wait on the phone, nobody waits for a dead line. One that arrives after all has the same id.
  const sent = await (OFFLINE_WRITES ? inTime(answer).catch(() => failed('offline')) : answer)
  const isLate = OFFLINE_WRITES && sent.state === 'failed' && sent.why === 'offline'
  const saved = isLate ? await queueCheckin(uid, input, id) : sent
  if (saved.state === 'ready') store.set(notedKey(uid), '1').catch(() => {})
  return saved
}
