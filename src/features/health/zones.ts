import { oneAtATime } from '@/core/data/one-at-a-time'
import { timeZone } from '@/core/days'
import { store } from '@/platform/store'
import type { Stay } from './zone-rules'

const KEY = 'wendlow:health:zones'
const inTurn = oneAtATime()

/** Health records are read some weeks back: more flights than this are hardly in them. */
const MOST_STAYS = 20
const NOTED_EVERY_MS = 600_000

const isStay = (stay: Partial<Stay> | null): stay is Stay => !!stay?.zone && Number.isFinite(stay.until)

async function readStays(): Promise<Stay[]> {
  try {
    const kept: unknown = JSON.parse((await store.get(KEY)) ?? '[]')
    return Array.isArray(kept) ? kept.filter(isStay) : []
  } catch {
    return []
  }
}

/** Notes where the phone is, and answers where it was before, oldest first. */
export const earlierStays = (now = Date.now(), zone = timeZone()): Promise<Stay[]> =>
  inTurn(async () => {
    const stays = await readStays()
    const last = stays.at(-1)
    const earlier = last?.zone === zone ? stays.slice(0, -1) : stays
    if (last?.zone !== zone || now - last.until > NOTED_EVERY_MS) {
      const noted = [...earlier, { zone, until: now }].slice(-MOST_STAYS)
      await store.set(KEY, JSON.stringify(noted)).catch(() => {})
    }
    return earlier
  })
