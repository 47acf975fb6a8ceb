import { endWork, scheduleWork } from '@/platform/background'
import { keepsCopies } from '../metrics-store'
import { mayReadAlone } from './run'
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

/** Numbers are kept while the app is closed for as long as somebody wants copies and lets the phone be read alone. */
export async function owedHealthSync(uid: string): Promise<void> {
  const wanted = uid !== '' && (await mayReadAlone()) && (await keepsCopies(uid))
  await (wanted ? startHealthSync() : stopHealthSync())
}
