import { OFFLINE_WRITES } from '@/core/data/copies'
import { inTime } from '@/core/data/in-time'
import { store } from '@/platform/store'
import { addCheckin, type CheckinInput, type CheckinRow, queueCheckin } from './checkin-store'

const LATE = { ok: false, missing: false, offline: true } as const

const notedKey = (uid: string) => `wendlow:checkin:noted:${uid}`

/** Whether this person has checked in on this phone before, and so knows that nobody else sees it. */
export const hasNoted = async (uid: string): Promise<boolean> =>
  (await store.get(notedKey(uid)).catch(() => '1')) !== null

/**
 * Saves a check-in, or keeps it for later where the phone may do that. Null: it wasn't saved, and may be tried again
 * under the same id.
 */
export async function saveCheckin(uid: string, input: CheckinInput, id: string): Promise<CheckinRow | null> {
  const answer = addCheckin(uid, input, id)
  // Where it can wait on the phone, nobody waits for a dead line. One that arrives after all has the same id.
  const result = await (OFFLINE_WRITES ? inTime(answer).catch(() => LATE) : answer)
  const row = result.ok ? result.row : result.offline && OFFLINE_WRITES ? await queueCheckin(uid, input, id) : null
  if (row) store.set(notedKey(uid), '1').catch(() => {})
  return row
}
