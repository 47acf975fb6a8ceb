import { oneAtATime } from '@/core/data/one-at-a-time'
import { updateOne } from '@/core/data/writes'
import { keptSession } from '@/core/session/kept-session'
import { isInFront } from '@/platform/app-state'
import { store } from '@/platform/store'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { loadProfile } from '../profile-store'

// The phone keeps a press on a privacy switch until the server has answered. Where the app was closed before, it sends the press
// when it runs again. Until that is done, Settings show what the server has.

const COLUMNS = ['is_private', 'share_private_with_circles', 'match_opt_in'] as const
export type PrivacyColumn = (typeof COLUMNS)[number]

export const PRIVACY_LEFT = "Your privacy choice didn't save. Look at it in Settings, and try again."

/** Later, the person may have chosen otherwise on another phone. */
const SAME_MS = 600_000
const AGAIN_MS = 10_000

/** Load the settings that are open anew. */
export const openSettings = new Set<() => Promise<unknown>>()

const keyOf = (uid: string, column: PrivacyColumn) => `wendlow:privacy:pressed:${uid}:${column}`

/** The switches that were pressed since the app was started: what was left of them before counts no more. */
const pressedAnew = new Set<string>()

export function keepPress(uid: string, column: PrivacyColumn, on: boolean): Promise<void> {
  const key = keyOf(uid, column)
  pressedAnew.add(key)
  return store.set(key, JSON.stringify({ on, at: Date.now() })).catch(() => {})
}

export const dropPress = (uid: string, column: PrivacyColumn) => store.remove(keyOf(uid, column)).catch(() => {})

/** Whether more people read something from then on. */
const opens = (column: PrivacyColumn, on: boolean) =>
  column === 'is_private' ? !on : column === 'share_private_with_circles' && on

/** It waits where no answer came. */
type Outcome = 'stored' | 'lost' | 'waits'

async function send(uid: string, column: PrivacyColumn, { on, at }: { on: boolean; at: number }): Promise<Outcome> {
  if (Date.now() - at < SAME_MS && !opens(column, on)) {
    const answer = await updateOne('users', uid, { [column]: on })
    if (answer.state === 'failed' && answer.why === 'offline') return 'waits'
    return answer.state === 'ready' ? 'stored' : 'lost'
  }
  // Only its answer may have got lost. What another phone has closed since isn't opened again.
  const { profile } = await loadProfile(uid)
  if (!profile) return 'waits'
  return profile[column] === on ? 'stored' : 'lost'
}

/** Null where nothing was left, or the switch was pressed anew. */
async function settle(uid: string, column: PrivacyColumn): Promise<Outcome | null> {
  const key = keyOf(uid, column)
  const kept = await store.get(key)
  if (!kept || pressedAnew.has(key)) return null
  // What is written of the same row from now on waits for this: no newer press is undone.
  const outcome = await send(uid, column, JSON.parse(kept))
  if (pressedAnew.has(key)) return null
  if (outcome !== 'waits') await dropPress(uid, column)
  return outcome
}

const inTurn = oneAtATime()
let timer: ReturnType<typeof setTimeout> | undefined

/** Sends what was pressed before the app was closed, until there is an answer, or says that it must be chosen anew. */
export async function sendLeftPresses(uid: string): Promise<void> {
  const outcomes = await inTurn(async () => {
    // Nobody else's session sends it, and nobody reads a note in the background.
    if (!isInFront() || (await keptSession())?.user.id !== uid) return []
    return Promise.all(COLUMNS.map((column) => settle(uid, column)))
  })
  clearTimeout(timer)
  if (outcomes.includes('waits')) timer = setTimeout(() => sendLeftPresses(uid).catch(() => {}), AGAIN_MS)
  if (outcomes.includes('stored')) await Promise.all([...openSettings].map((load) => load()))
  if (!outcomes.includes('lost')) return
  warn()
  toast.show({ text: PRIVACY_LEFT })
}
