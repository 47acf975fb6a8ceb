import type { HealthType } from '@/platform/health'
import { store } from '@/platform/store'
import { connectPhone } from './connected'
import { grantedTypes, openHcSettings, requestTypes } from './health-connect'
import { lookBack } from './zones'

const FRUITLESS = 'wendlow:health:fruitless-requests'
/** A phone that was refused twice shows no permission screen any more. */
const MOST_FRUITLESS = 2

/**
 * Asks to read these records, or opens Health Connect's own settings where asking would show nothing. Broken: this install
 * can't even ask. `whileAway` asks along with them to read while the app is closed.
 */
export async function askToShare(
  types: HealthType[],
  whileAway = true,
): Promise<{ granted: Set<HealthType>; broken: boolean }> {
  const fruitless = Number(await store.get(FRUITLESS).catch(() => null)) || 0
  const before = await grantedTypes()
  await connectPhone().catch(() => {})
  if (fruitless >= MOST_FRUITLESS) {
    openHcSettings()
    return { granted: before, broken: false }
  }
  const answer = await requestTypes(types, whileAway)
  const more = answer.granted.size > before.size
  if (more) await lookBack().catch(() => {})
  if (!answer.broken) await store.set(FRUITLESS, more ? '0' : String(fruitless + 1)).catch(() => {})
  return answer
}
