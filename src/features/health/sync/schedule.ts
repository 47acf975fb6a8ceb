import { tellOnceBack } from '@/core/session/follow'
import { endWork, scheduleWork } from '@/platform/background'
import { isConnected } from '../connected'
import { backgroundGranted, hcStatus } from '../health-connect'
import { keepsCopies } from '../metrics-store'
import { copyLately } from '../series/copies'
import { HEALTH_SYNC_TASK } from './task'

const EVERY_MINUTES = 60

export async function startHealthSync(): Promise<void> {
  try {
    await scheduleWork(HEALTH_SYNC_TASK, EVERY_MINUTES)
  } catch (error) {
    console.info('[health-sync] start failed', (error as { message?: string } | null)?.message)
  }
}

export const stopHealthSync = (): Promise<void> => endWork(HEALTH_SYNC_TASK).catch(() => {})

/** When numbers were last kept, and whose. */
let kept = { uid: '', at: 0 }

/** Also on days on which nobody opens a page that reads them. */
async function keepNow(uid: string) {
  if (kept.uid === uid && Date.now() - kept.at < EVERY_MINUTES * 60_000) return
  if (await copyLately(uid)) kept = { uid, at: Date.now() }
}

/**
 * The phone's numbers are kept whenever somebody is here, and while the app is closed for as long as the phone may be read
 * alone.
 */
export async function owedHealthSync(uid: string): Promise<void> {
  const isTheirs = uid !== '' && (await isConnected())
  const wanted = isTheirs && (await hcStatus()) === 'available' && (await keepsCopies(uid))
  // Not read: it goes on as it is until the line is back.
  if (wanted === null) return tellOnceBack()
  await (wanted && (await backgroundGranted()) ? startHealthSync() : stopHealthSync())
  if (wanted) await keepNow(uid)
}
