import { backend } from '@/core/data/backend'
import { backgroundGranted, hcStatus } from '../health-connect'
import { copyLately } from '../series/copies'

const messageOf = (error: unknown) => (error as { message?: string } | null)?.message ?? ''

const mayReadAlone = async () => (await hcStatus()) === 'available' && (await backgroundGranted())

/** Keeps the phone's newest numbers for whoever is signed in, while the app is closed. Answers whether it ran. */
export async function syncHealth(now: Date = new Date()): Promise<boolean> {
  try {
    const { data, error } = await backend.auth.getSession()
    if (error) throw error
    const uid = data.session?.user.id
    if (!uid || !(await mayReadAlone())) return true
    if (!(await copyLately(uid, now))) console.info('[health-sync] some copies did not save; the next run tries again')
    return true
  } catch (error) {
    console.info('[health-sync] failed', messageOf(error))
    return false
  }
}
