import { oneAtATime } from '@/core/data/one-at-a-time'
import { cancelAllNotices, cancelNotice, layNotice, noticePermission } from '@/platform/notifications'
import { store } from '@/platform/store'
import {
  currentLedger,
  DEFAULT_QUIET,
  deliveryTime,
  keyOf,
  type Ledger,
  type NudgeEntry,
  type NudgeKind,
  place,
  type QuietHours,
  readQuietHours,
} from './nudge-rules'
import { quietRequest } from './quiet-filter'

const LEDGER_KEY = 'wendlow:nudges:ledger'
const HOURS_KEY = 'wendlow:nudges:quiet'
const FORGET_WAIT_MS = 3000

/** `data.url` is the screen that a tap opens. */
export type NudgeContent = {
  title: string
  body: string
  data?: Record<string, unknown>
  categoryIdentifier?: string
}

export type NudgeOptions = {
  /** Set by the person: kept at its exact time, whatever the hour and however full the day. */
  own?: boolean
  /** A day holds one nudge a key; the kind's name unless said. */
  key?: string
}

/** For everything that reads and changes the ledger. */
const inTurn = oneAtATime()

async function readLedger(): Promise<Ledger> {
  try {
    return currentLedger(JSON.parse((await store.get(LEDGER_KEY)) ?? '{}'), new Date())
  } catch {
    return {}
  }
}

const writeLedger = (ledger: Ledger) => store.set(LEDGER_KEY, JSON.stringify(ledger)).catch(() => {})

const cancelAll = (entries: NudgeEntry[]) => Promise.all(entries.map(({ id }) => cancelNotice(id).catch(() => {})))

/** Lays a dated reminder; null when the day, the hour or the phone doesn't allow it. Never throws. */
export function scheduleNudge(
  kind: NudgeKind,
  date: Date,
  content: NudgeContent,
  { own = false, key }: NudgeOptions = {},
): Promise<string | null> {
  return inTurn(async () => {
    if (!(await noticePermission()).granted) return null
    const at = own ? date : deliveryTime(date, await loadQuietHours())
    const now = new Date()
    if (!(at > now)) return null

    const ledger = await readLedger()
    const { day, cancel, keep, granted, displace } = place(ledger, { kind, key, own, at }, now)
    await cancelAll(cancel)
    const id = granted ? await lay(content, at) : null
    if (id === null) {
      await writeLedger({ ...ledger, [day]: keep })
      return null
    }
    await cancelAll(displace)
    const entry: NudgeEntry = { kind, id, at: at.toISOString(), ...(key ? { key } : {}), ...(own ? { own } : {}) }
    await writeLedger({ ...ledger, [day]: [...keep.filter((kept) => !displace.includes(kept)), entry] })
    return id
  }).catch(() => null)
}

/** Null when the phone refuses: the ledger must still learn what has been cancelled for it. */
async function lay(content: NudgeContent, date: Date): Promise<string | null> {
  try {
    return await layNotice(await quietRequest({ content, trigger: { date } }))
  } catch {
    return null
  }
}

/** Cancels a kind's nudges on every day. */
export const cancelNudges = (kind: NudgeKind): Promise<void> => cancelWhere((entry) => entry.kind === kind)

/** Cancels every nudge whose key begins so. */
export const cancelNudgeKeys = (prefix: string): Promise<void> =>
  cancelWhere((entry) => keyOf(entry).startsWith(prefix))

function cancelWhere(gone: (entry: NudgeEntry) => boolean): Promise<void> {
  return inTurn(async () => {
    const ledger = await readLedger()
    const entries = Object.values(ledger).flat().filter(gone)
    if (entries.length === 0) return
    await cancelAll(entries)
    const kept = Object.entries(ledger).map(([day, list]) => [day, list.filter((entry) => !gone(entry))])
    await writeLedger(Object.fromEntries(kept))
  }).catch(() => {})
}

/** Leaves no notification of the app on this phone. Waits three seconds for the phone at most. */
export async function forgetNudgesOnThisPhone(): Promise<void> {
  const forget = async () => {
    await cancelAllNotices().catch(() => {})
    await store.remove(LEDGER_KEY).catch(() => {})
  }
  await new Promise<void>((resolve) => {
    const limit = setTimeout(resolve, FORGET_WAIT_MS)
    void forget().then(() => {
      clearTimeout(limit)
      resolve()
    })
  })
  // Reminders that were on their way meanwhile go too.
  void inTurn(forget)
}

export async function loadQuietHours(): Promise<QuietHours> {
  try {
    return readQuietHours(JSON.parse((await store.get(HOURS_KEY)) ?? 'null'))
  } catch {
    return DEFAULT_QUIET
  }
}

/** Rejects when the hours can't be kept. */
export const saveQuietHours = (hours: QuietHours): Promise<void> => store.set(HOURS_KEY, JSON.stringify(hours))
