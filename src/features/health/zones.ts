import { oneAtATime } from '@/core/data/one-at-a-time'
import { timeZone } from '@/core/days'
import { store } from '@/platform/store'
import type { Stay } from './zone-rules'

const KEY = 'wendlow:health:zones'
const inTurn = oneAtATime()

/** Health records are read some weeks back: more flights than this are hardly in them. */
const MOST_STAYS = 20
const NOTED_EVERY_MS = 600_000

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

/** Notes where the phone is, and answers where it was until now, oldest first. */
export const knownStays = (now = Date.now(), zone = timeZone()): Promise<Stay[]> =>
  inTurn(async () => {
    // A clock that was ahead for a while would hold a zone until then.
    const past = (time: number) => Math.min(time, now)
    const kept = await readStays()
    const stays = kept.map((stay) => ({ ...stay, since: past(stay.since), until: past(stay.until) }))
    const last = stays.at(-1)
    const isHere = last?.zone === zone
    const here = { zone, since: isHere ? last.since : now, until: now }
    const noted = [...(isHere ? stays.slice(0, -1) : stays), here].slice(-MOST_STAYS)
    const isDue = !isHere || Math.abs(now - (kept.at(-1)?.until ?? 0)) > NOTED_EVERY_MS
    if (isDue) await store.set(KEY, JSON.stringify(noted)).catch(() => {})
    return noted
  })
