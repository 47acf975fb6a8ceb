import { oneAtATime } from '@/core/data/one-at-a-time'
import { store } from '@/platform/store'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { loadProfile, saveProfile } from '../profile-store'

export type PrivacyColumn = 'is_private' | 'share_private_with_circles' | 'match_opt_in'

export const PRIVACY_LEFT = "Your privacy choice didn't save. Look at it in Settings, and try again."

/** Later, the person may have chosen otherwise on another phone. */
const SAME_MS = 600_000

type Presses = Partial<Record<PrivacyColumn, { on: boolean; at: number }>>

const keyOf = (uid: string) => `wendlow:privacy:pressed:${uid}`
const inTurn = oneAtATime()

async function read(uid: string): Promise<Presses> {
  try {
    return JSON.parse((await store.get(keyOf(uid))) ?? '{}') as Presses
  } catch {
    return {}
  }
}

const change = (uid: string, update: (presses: Presses) => Presses) =>
  inTurn(async () => {
    const next = update(await read(uid))
    await (Object.keys(next).length > 0 ? store.set(keyOf(uid), JSON.stringify(next)) : store.remove(keyOf(uid)))
  }).catch(() => {})

/** A press that waits for an earlier one isn't lost when the app is closed. */
export const keepPress = (uid: string, column: PrivacyColumn, on: boolean) =>
  change(uid, (presses) => ({ ...presses, [column]: { on, at: Date.now() } }))

export const dropPress = (uid: string, column: PrivacyColumn) => change(uid, ({ [column]: _, ...others }) => others)

/** What the switches say that were pressed before the app was closed, while that is being sent. */
export async function leftPresses(uid: string): Promise<Partial<Record<PrivacyColumn, boolean>>> {
  const presses = Object.entries(await read(uid)) as [PrivacyColumn, { on: boolean }][]
  return Object.fromEntries(presses.map(([column, { on }]) => [column, on]))
}

/** Sends what was pressed last before the app was closed, or says that it must be chosen again. */
export async function sendLeftPresses(uid: string): Promise<void> {
  const presses = Object.entries(await read(uid)) as [PrivacyColumn, { on: boolean; at: number }][]
  if (presses.length === 0) return
  const { profile } = await loadProfile(uid)
  if (!profile) return
  for (const [column, { on, at }] of presses) {
    // One that was pressed again meanwhile goes out from its page, and nothing over it.
    const isLast = async () => (await read(uid))[column]?.at === at
    if (!(await isLast())) continue
    const isSaved =
      profile[column] === on || (Date.now() - at < SAME_MS && (await saveProfile(uid, { [column]: on })) === 'saved')
    if (!(await isLast())) continue
    if (!isSaved) {
      warn()
      toast.show({ text: PRIVACY_LEFT })
    }
    await dropPress(uid, column)
  }
}
