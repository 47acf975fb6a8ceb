import { oneAtATime } from '@/core/data/one-at-a-time'
import { tellOnceBack } from '@/core/session/follow'
import {
  askNoticePermission,
  cancelAllNotices,
  cancelNotice,
  dismissNotice,
  laidNotices,
  layNotice,
  noticePermission,
  setChannel,
} from '@/platform/notifications'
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

/** A nudge that its feature wants to be laid. */
export type NudgeWish = NudgeOptions & { kind: NudgeKind; at: Date; content: NudgeContent }

/** Tells that what the nudges with this key remind of is done on a day. */
export type EndNudge = (key: string, day: string) => void

const ignore = () => {}

/** For everything that reads and changes the ledger. */
const inTurn = oneAtATime()

/**
 * What this run of the app has laid, by identifier. A phone that stops an app drops its alarms and still lists them:
 * whatever an earlier run laid is laid once more.
 */
const laid = new Map<string, string>()

async function readLedger(): Promise<Ledger> {
  try {
    return currentLedger(JSON.parse((await store.get(LEDGER_KEY)) ?? '{}'), new Date())
  } catch {
    return {}
  }
}

const writeLedger = (ledger: Ledger) => store.set(LEDGER_KEY, JSON.stringify(ledger)).catch(() => {})

const without = (ledger: Ledger, gone: (entry: NudgeEntry) => boolean): Ledger =>
  Object.fromEntries(Object.entries(ledger).map(([day, list]) => [day, list.filter((entry) => !gone(entry))]))

const idsOf = (ledger: Ledger) => Object.values(ledger).flatMap((list) => list.map(({ id }) => id))

const WRITING = 'writing'
/** What the writing reminder wished for in this run: it gives way to others, and takes its place again once they are gone. */
let writing: NudgeWish[] | null = null

/** The newest call for each prefix, numbered as they came: what was read for an earlier one may no longer hold. */
const newest = new Map<string, number>()
let calls = 0

/**
 * Makes these the only nudges whose key begins so, and answers how many of them are laid. What is laid alike already stays
 * as it is, so call it as often as you like, with one prefix a feature. Wishes that must be read first are given as a
 * function, which answers null when they can't be told: then all stays as it is until the line is back. What is done already it
 * tells `end`, never `endNudge`: its answer may come late, and then touches nothing that was laid since. What somebody chooses
 * on this phone holds meanwhile by `moveNudges`. Never throws.
 */
export async function layNudges(
  prefix: string,
  wishes: NudgeWish[] | ((end: EndNudge) => Promise<NudgeWish[] | null>),
): Promise<number> {
  calls += 1
  const mine = calls
  newest.set(prefix, mine)
  const done: Parameters<EndNudge>[] = []
  const list = typeof wishes === 'function' ? await wishes((...one) => done.push(one)).catch(() => null) : wishes
  if (!list) {
    tellOnceBack()
    return 0
  }
  return inTurn(async () => {
    if (newest.get(prefix) !== mine) return 0
    if (prefix === WRITING) writing = list
    // Such as the one of a to-do that was stored after all of them had been read.
    const since = [...newest].flatMap(([other, call]) => (call > mine && other.startsWith(prefix) ? other : []))
    const isOurs = (key: string) => key.startsWith(prefix) && !since.some((other) => key.startsWith(other))
    await Promise.all(done.map(([key, day]) => isOurs(key) && takeBack(key, day)))
    const ours = list.filter((wish) => isOurs(keyOf(wish)))
    return (await settle(ours, (entry) => isOurs(keyOf(entry)))).length
  }).catch(() => 0)
}

/** Lays one dated reminder beside its feature's others; null when the day, the hour or the phone doesn't allow it. */
export const scheduleNudge = (
  kind: NudgeKind,
  at: Date,
  content: NudgeContent,
  options: NudgeOptions = {},
): Promise<string | null> =>
  inTurn(async () => (await settle([{ ...options, kind, at, content }], () => false))[0] ?? null).catch(() => null)

/** Cancels a kind's nudges on every day. */
export const cancelNudges = (kind: NudgeKind): Promise<void> =>
  inTurn(() => settle([], (entry) => entry.kind === kind)).then(ignore, ignore)

/** Cancels every nudge whose key begins so. */
export const cancelNudgeKeys = (prefix: string): Promise<void> => layNudges(prefix, []).then(ignore)

/**
 * What this reminds of on that day is done. It goes from the phone's list if it has come, and doesn't come any more where the
 * phone kept it back: its time may have passed, and then no laying anew takes it back.
 */
export const endNudge = (key: string, day: string): Promise<void> => inTurn(() => takeBack(key, day))

async function takeBack(key: string, day: string): Promise<void> {
  const id = `${key}:${day}`
  laid.delete(id)
  await Promise.all([cancelNotice(id), dismissNotice(id)]).catch(ignore)
}

/**
 * Gives what is laid already another time, or none, with the words that it has: a time that somebody has chosen holds also
 * where its feature can't read what to say then.
 */
export const moveNudges = (prefix: string, to: (at: Date, key: string) => Date | null): Promise<void> =>
  inTurn(async () => {
    const [ledger, hours] = await Promise.all([readLedger(), loadQuietHours()])
    const moved = Object.values(ledger)
      .flat()
      .flatMap((entry) => {
        const before = new Date(entry.at)
        if (!keyOf(entry).startsWith(prefix) || before <= new Date()) return []
        const at = to(before, keyOf(entry))
        const due = at && !entry.own ? deliveryTime(at, hours) : at
        return due?.getTime() === before.getTime() ? [] : { ...entry, at }
      })
    if (moved.length === 0) return
    const contents = new Map((await laidNotices()).map(({ identifier, content }) => [identifier, content]))
    const wishes = moved.flatMap(({ id, at, ...entry }): NudgeWish[] => {
      const content = contents.get(id)
      return at && content ? [{ ...entry, at, content }] : []
    })
    await settle(wishes, ({ id }) => moved.some((entry) => entry.id === id))
  }).catch(ignore)

/**
 * Lays the wishes in place of what is to go, and answers the identifiers of those that the day, the hour and the phone
 * allow. What has been delivered already goes on counting for its day.
 */
async function settle(wishes: NudgeWish[], gone: (entry: NudgeEntry) => boolean): Promise<string[]> {
  const now = new Date()
  const [before, hours, { granted }] = await Promise.all([readLedger(), loadQuietHours(), noticePermission()])
  const ledger = without(before, (entry) => gone(entry) && new Date(entry.at) > now)
  const contents = new Map<string, NudgeContent>()
  const timed = wishes.map((wish) => ({ ...wish, at: wish.own ? wish.at : deliveryTime(wish.at, hours) }))
  // The nearest come first: a phone takes some hundred alarms of an app, and far days get fewer of the app's own ideas.
  for (const { kind, key, own = false, at, content } of timed.sort((a, b) => a.at.getTime() - b.at.getTime())) {
    if (!granted || !(at > now)) continue
    const { day, keep, granted: fits } = place(ledger, { kind, key, own, at }, now)
    ledger[day] = keep
    if (!fits) continue
    // Named by its day and key: after a run that ended halfway it is replaced, never doubled.
    const id = `${key ?? kind}:${day}`
    ledger[day] = [...keep, { kind, id, at: at.toISOString(), ...(key ? { key } : {}), ...(own ? { own } : {}) }]
    contents.set(id, content)
  }

  const kept = new Set(idsOf(ledger))
  const stale = idsOf(before).filter((id) => !kept.has(id))
  for (const id of stale) laid.delete(id)
  await Promise.all(stale.map((id) => cancelNotice(id).catch(ignore)))
  // Written before anything is laid, so that nothing is ever laid that the ledger doesn't know.
  if (JSON.stringify(ledger) !== JSON.stringify(before)) await writeLedger(ledger)

  const refused = new Set<string>()
  const ours = Object.values(ledger).flatMap((list) => list.filter(({ id }) => contents.has(id)))
  for (const { id, at } of ours.sort((a, b) => a.at.localeCompare(b.at))) {
    const content = contents.get(id)
    if (content && !(await lay(id, content, new Date(at)))) refused.add(id)
  }
  if (refused.size > 0) await writeLedger(without(ledger, ({ id }) => refused.has(id)))
  if (writing && stale.some((id) => !id.startsWith(WRITING))) await settle(writing, ({ kind }) => kind === WRITING)
  return ours.flatMap(({ id }) => (refused.has(id) ? [] : id))
}

/** False when the phone refuses. */
async function lay(identifier: string, content: NudgeContent, date: Date): Promise<boolean> {
  try {
    const request = await quietRequest({ identifier, content, trigger: { date } })
    const said = JSON.stringify(request)
    if (laid.get(identifier) !== said) await layNotice(request)
    laid.set(identifier, said)
    return true
  } catch {
    return false
  }
}

/** Whether the app may remind: asks the person where they haven't been asked yet. */
export async function askForReminders(): Promise<boolean> {
  try {
    const { granted, canAsk } = await noticePermission()
    if (!granted && !canAsk) return false
    // A phone asks only for an app that has a channel, and shows nothing without one.
    await setChannel('default', { name: 'Messages', importance: 'default' })
    return granted || (await askNoticePermission())
  } catch {
    return false
  }
}

/** Changes what is laid while nobody else does. Whatever a feature lays next is laid anew. */
export const changeLaid = (change: () => Promise<void>): Promise<void> =>
  inTurn(() => {
    laid.clear()
    return change()
  }).catch(ignore)

/** Leaves no notification of the app on this phone. Waits three seconds for the phone at most. */
export async function forgetNudgesOnThisPhone(): Promise<void> {
  const forget = async () => {
    laid.clear()
    writing = null
    await cancelAllNotices().catch(() => {})
    await store.remove(LEDGER_KEY).catch(() => {})
  }
  // Whoever still works out what to lay does so for somebody who has left.
  newest.clear()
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

/** They hold for what is laid already, too. Rejects when the hours can't be kept. */
export async function saveQuietHours(hours: QuietHours): Promise<void> {
  await store.set(HOURS_KEY, JSON.stringify(hours))
  await moveNudges('', (at) => at)
}
