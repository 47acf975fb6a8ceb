import { store } from '@/platform/store'
import { dateWords, timeWords } from '../date-words'
import { isoDay, shiftDay } from '../days'
import { isId } from '../ids'
import { settings } from '../settings'
import { oneAtATime } from './one-at-a-time'

/**
 * What a screen last loaded, kept on the phone to stand in while it is offline. Nothing here fails towards its caller: a
 * copy that can't be kept or read is no copy.
 */
export type OfflineCopy<T = unknown> = { value: T; savedAt: string }

/** Whether a save that found no network may wait in the outbox. */
export const OFFLINE_WRITES = settings.offlineWrites

/** With this all keys of a person's copies begin. */
export const copiesOf = (uid: string) => `wendlow:copy:${uid}:`

// JSON knows no maps and sets, which many screens load.
const packed = (_key: string, part: unknown) =>
  part instanceof Map ? { $map: [...part] } : part instanceof Set ? { $set: [...part] } : part
const unpacked = (_key: string, part: { $map?: []; $set?: [] } | null) =>
  part?.$map ? new Map(part.$map) : part?.$set ? new Set(part.$set) : part

type About = {
  /** The page it is a part of and goes with, as its copy is named: "circle:ID". */
  of?: string | null
  /** When it was loaded, if that isn't now. */
  savedAt?: string
}

/** With an index, only its newest `keep` copies stay. */
export async function keepCopy(
  uid: string,
  name: string,
  value: unknown,
  index?: { name: string; keep: number },
  { of, savedAt = new Date().toISOString() }: About = {},
) {
  if (!uid) return
  try {
    // First, so that no part stays which its page doesn't know of. That page itself may never have been opened.
    if (of) await inTurn(() => indexCopy(uid, name, { name: of, keep: Number.POSITIVE_INFINITY }))
    await store.set(copiesOf(uid) + name, JSON.stringify({ value, savedAt }, packed))
    if (index) await inTurn(() => indexCopy(uid, name, index))
  } catch {}
}

// Two copies kept at once would each write an index without the other, and one would never be removed.
const inTurn = oneAtATime()

async function indexCopy(uid: string, name: string, index: { name: string; keep: number }) {
  const key = `${copiesOf(uid)}${index.name}:index`
  const old: string[] = JSON.parse((await store.get(key)) ?? '[]')
  const names = [name, ...old.filter((other) => other !== name)]
  await store.set(key, JSON.stringify(names.slice(0, index.keep)))
  const evicted = names.slice(index.keep)
  if (evicted.length > 0) await store.remove(...evicted.map((other) => copiesOf(uid) + other))
}

export async function readCopy<T = unknown>(uid: string, name: string): Promise<OfflineCopy<T> | null> {
  if (!uid) return null
  try {
    const copy = JSON.parse((await store.get(copiesOf(uid) + name)) ?? 'null', unpacked)
    return typeof copy?.savedAt === 'string' ? copy : null
  } catch {
    return null
  }
}

/** Those of an index that were kept after a moment, the newest first. What was kept in the future tells of no order. */
export async function copiesSince<T>(uid: string, index: string, since: number): Promise<[string, OfflineCopy<T>][]> {
  const found: [string, OfflineCopy<T>][] = []
  const text = uid ? await store.get(`${copiesOf(uid)}${index}:index`).catch(() => null) : null
  for (const name of JSON.parse(text ?? '[]') as string[]) {
    const copy = await readCopy<T>(uid, name)
    const at = copy ? Date.parse(copy.savedAt) : Number.POSITIVE_INFINITY
    if (at <= since) break
    if (copy && at <= Date.now()) found.push([name, copy])
  }
  return found
}

export async function forgetCopy(uid: string, name: string) {
  if (uid) await store.remove(copiesOf(uid) + name).catch(() => {})
}

/** All of them, or those whose names begin so. */
export async function forgetCopiesOf(uid: string, start = '') {
  if (!uid) return
  try {
    await store.remove(...(await store.keys(copiesOf(uid) + start)))
  } catch {}
}

/** Those that name this id, and its parts; answers their names. Of a circle that one has left go its page, its cards, its chat and its challenges. */
export async function forgetCopiesAbout(uid: string, id: string): Promise<string[]> {
  if (!uid || !id) return []
  try {
    const start = copiesOf(uid)
    const named = (await store.keys(start)).filter((key) => key.includes(id, start.length))
    const indexes = await Promise.all(named.filter((key) => key.endsWith(`:${id}:index`)).map((key) => store.get(key)))
    const parts = indexes.flatMap((index): string[] => JSON.parse(index ?? '[]'))
    const gone = [...new Set([...named.map((key) => key.slice(start.length)), ...parts])]
    await store.remove(...gone.map((name) => start + name))
    return gone
  } catch {
    return []
  }
}

/** Told the ids of which nothing may be shown any more: what screens remember goes as well. */
const onGone = new Set<(ids: readonly string[]) => void>()
export const whenGone = (forget: (ids: readonly string[]) => void) => void onGone.add(forget)

/**
 * For who has just read the whole list of their circles, or the like: of all others that have a copy, such as "circle:ID",
 * nothing stays.
 */
export async function forgetCopiesBut(uid: string, kind: string, ids: readonly string[]) {
  if (!uid) return
  try {
    const start = `${copiesOf(uid)}${kind}:`
    const known = new Set((await store.keys(start)).map((key) => key.slice(start.length).split(':')[0] ?? ''))
    for (const id of known) {
      if (!isId(id) || ids.includes(id)) continue
      const names = await forgetCopiesAbout(uid, id)
      const parts = names.map((name) => name.split(/[: ]/)[1] ?? '').filter(isId)
      for (const forget of onGone) forget([id, ...parts])
    }
  } catch {}
}

const NO_NETWORK = /network request failed|failed to fetch|fetch failed|load failed|network ?error|timed? ?out/i

export const saysOffline = (message: string | null | undefined): boolean => NO_NETWORK.test(message ?? '')

type Result = { error?: { message?: string | null } | null; status?: number } | null | undefined

/** Whether a backend's answer failed for lack of network. */
export function isOffline(result: Result): boolean {
  if (!result?.error) return false
  return result.status === 0 || saysOffline(result.error.message)
}

/** "at 9:05 AM", "yesterday at …" or "on 3 March at …", as the device writes times and dates. */
export function savedWhen(savedAt: string, now = new Date()): string {
  const at = new Date(savedAt)
  const time = timeWords(at)
  const day = isoDay(at)
  if (day === isoDay(now)) return `at ${time}`
  if (day === shiftDay(isoDay(now), -1)) return `yesterday at ${time}`
  return `on ${dateWords(day, 'longDate')} at ${time}`
}
