import { oneAtATime } from '@/core/data/one-at-a-time'
import { DAY_MS, timeZone } from '@/core/days'
import { store } from '@/platform/store'
import { lastMove } from './moves'
import type { Stay } from './zone-rules'

const KEY = 'wendlow:health:zones'
const inTurn = oneAtATime()

/** Health records are read some weeks back: more flights than this are hardly in them. */
const MOST_STAYS = 20
const NOTED_EVERY_MS = 600_000
const MOVED_LATELY_MS = 14 * DAY_MS

const isStay = (stay: Partial<Stay> | null): stay is Stay =>
  !!stay?.zone && Number.isFinite(stay.since) && Number.isFinite(stay.until)

async function readStays(): Promise<Stay[]> {
  try {
    const kept: unknown = JSON.parse((await store.get(KEY)) ?? '[]')
    return Array.isArray(kept) ? kept.filter(isStay) : []
  } catch {
    return []
  }
}

/** What the phone had noted, with its way here. The app may have been closed for days, or be new. */
async function withMove(stays: Stay[], zone: string, now: number): Promise<Stay[]> {
  const last = stays.at(-1)
  const move = await lastMove(last?.until ?? now - MOVED_LATELY_MS, now)
  const here = { zone, since: move?.came ?? now, until: now }
  const left = move?.left
  if (!last) {
    const home = move?.home ? [{ zone, since: 0, until: move.home }] : []
    const there = left ? [{ zone: String(left.offset), since: left.since, until: left.until }] : []
    return [...home, ...there, here]
  }
  // Where nothing tells when they left, it was on the last day: what was kept of those before stays as it is.
  const until = move ? (left?.until ?? last.until) : Math.max(last.until, now - DAY_MS)
  return [...stays.slice(0, -1), { ...last, until }, here]
}

/** Notes where the phone is, and answers where it was until now, oldest first. */
export const knownStays = (now = Date.now(), zone = timeZone()): Promise<Stay[]> =>
  inTurn(async () => {
    // A clock that was ahead for a while would hold a zone until then.
    const past = (time: number) => Math.min(time, now)
    const kept = await readStays()
    const stays = kept.map((stay) => ({ ...stay, since: past(stay.since), until: past(stay.until) }))
    const last = stays.at(-1)
    const isHere = last?.zone === zone
    const noted = isHere ? [...stays.slice(0, -1), { ...last, until: now }] : await withMove(stays, zone, now)
    const isDue = !isHere || Math.abs(now - (kept.at(-1)?.until ?? 0)) > NOTED_EVERY_MS
    if (isDue) await store.set(KEY, JSON.stringify(noted.slice(-MOST_STAYS))).catch(() => {})
    return noted
  })

/** Health records that can be read from now on may tell how the phone came here, if it has been nowhere else since. */
export const lookBack = (): Promise<void> =>
  inTurn(async () => {
    if ((await readStays()).length === 1) await store.remove(KEY)
  })
