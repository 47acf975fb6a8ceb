import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { tellOnceBack, tellSessionAgain } from '@/core/session/follow'
import { settings } from '@/core/settings'
import {
  cancelNotice,
  type LaidNotice,
  laidNotices,
  layNotice,
  type NoticeTrigger,
  noticePermission,
} from '@/platform/notifications'
import { canReceivePush, pushToken } from '@/platform/push'
import { store } from '@/platform/store'
import { changeLaid } from './nudges'
import { ensureQuietChannels, isQuiet, keepQuiet, QUIET_BODY, QUIET_TITLE, quietRequest } from './quiet-filter'

const READY_KEY = 'wendlow:quiet:ready'

let ready = false

/** Whether the server knows quiet phones. A yes is remembered for good. */
export async function quietServerReady(): Promise<boolean> {
  if (ready) return true
  try {
    if ((await store.get(READY_KEY)) !== '1') {
      const { error } = await backend.from('push_tokens').select('quiet').limit(1)
      if (error) return false
      store.set(READY_KEY, '1').catch(() => {})
    }
    ready = true
    return true
  } catch {
    return false
  }
}

/** Whether the server may know this phone otherwise than it is, or not at all: `registerPushToken` then tells it again. */
export const registration = {
  isOwed: false,
  owe() {
    this.isOwed = true
    tellOnceBack()
  },
}

async function saveOnServer(token: string, quiet: boolean): Promise<'saved' | 'missing' | 'failed'> {
  const { state } = await surely('quiet phone', () =>
    ask(backend.rpc('set_push_quiet', { _token: token, _quiet: quiet })),
  )
  // Its answer alone may have been lost, and then it takes the phone for what that isn't.
  if (state === 'failed') registration.owe()
  return state === 'ready' ? 'saved' : state
}

const TELLING = 'how quiet this phone is'

/** What tells the server of this phone goes in order, or an old word of it would lie over a newer one. */
export const inTurnToTell = <T>(tell: () => Promise<T>): Promise<T> => inTurnOf(TELLING, tell)

/** Tells the server how this phone wants its messages. */
export async function syncQuietFlag(token: string): Promise<void> {
  const quiet = await isQuiet()
  if (quiet && (await quietServerReady())) await ensureQuietChannels()
  await saveOnServer(token, quiet)
}

/** Null where this phone or this build takes no messages; rejects when the service fails. */
async function currentToken(): Promise<string | null> {
  if (!canReceivePush || !settings.pushProjectId || !(await noticePermission()).granted) return null
  const token = await pushToken(settings.pushProjectId)
  if (!token) throw new Error('No push token')
  return token
}

const CHOICE = 'quiet mode'

/** What was chosen last, also where that is still on its way. */
export const chosenQuiet = () => inTurnOf(CHOICE, isQuiet)

/** Turns the mode on or off, and answers whether that was saved. */
export const setQuiet = (on: boolean): Promise<boolean> => inTurnOf(CHOICE, () => inTurnToTell(() => turnQuiet(on)))

async function turnQuiet(on: boolean): Promise<boolean> {
  if (on && !(await ensureQuietChannels())) return false
  let token: string | null
  try {
    token = await currentToken()
  } catch {
    return false
  }
  if (token && (await saveOnServer(token, on)) === 'failed') return false
  try {
    await keepQuiet(on)
  } catch {
    if (token) await saveOnServer(token, !on)
    return false
  }
  await changeLaid(async () => (on ? hideLaid() : undefined))
  tellSessionAgain()
  return true
}

/** Hides what is laid already. Each feature lays its own anew after either change. */
async function hideLaid(): Promise<void> {
  const laid = await laidNotices().catch((): LaidNotice[] => [])
  for (const { identifier, content, trigger } of laid) {
    if (content.title === QUIET_TITLE && content.body === QUIET_BODY) continue
    try {
      await cancelNotice(identifier)
      if (stillAhead(trigger)) await layNotice(await quietRequest({ identifier, content, trigger }))
    } catch {
      // One that can't be moved is gone; the others go on.
    }
  }
}

function stillAhead(trigger: NoticeTrigger | null): boolean {
  if (!trigger) return false
  if ('date' in trigger) return trigger.date > new Date()
  return 'seconds' in trigger && trigger.seconds > 0
}
