import { isoDay } from '@/core/days'
import { layNudges, moveNudges } from '@/features/notifications/nudges'
import { cancelOldNotice } from '@/features/notifications/writing-reminder'
import { readHour } from '@/features/notifications/writing-rules'
import { noticePermission } from '@/platform/notifications'
import { store } from '@/platform/store'
import { accountabilityLine } from './line-rules'
import { buildGrowthPulse } from './pulse-store'

export const ACCOUNTABILITY_ON_KEY = 'wendlow:accountability:on'
export const ACCOUNTABILITY_HOUR_KEY = 'wendlow:accountability:hour'
export const ACCOUNTABILITY_BLUNT_KEY = 'wendlow:accountability:blunt'
/** Left by older versions, which laid the nudge without the day's others in view. */
export const ACCOUNTABILITY_ID_KEY = 'wendlow:accountability:id'

export const DEFAULT_ACCOUNTABILITY_HOUR = 21

/** The choice of this phone, whoever is signed in. */
export type AccountabilityState = { on: boolean; hour: number }

export async function loadAccountabilityState(): Promise<AccountabilityState> {
  const [on, hour] = await Promise.all([store.get(ACCOUNTABILITY_ON_KEY), store.get(ACCOUNTABILITY_HOUR_KEY)])
  return { on: on !== 'false', hour: readHour(hour, DEFAULT_ACCOUNTABILITY_HOUR) }
}

export const saveAccountabilityState = (on: boolean, hour: number): Promise<void> =>
  store.setMany([
    [ACCOUNTABILITY_ON_KEY, String(on)],
    [ACCOUNTABILITY_HOUR_KEY, String(hour)],
  ])

export const loadBluntReminders = async (): Promise<boolean> =>
  (await store.get(ACCOUNTABILITY_BLUNT_KEY).catch(() => null)) === 'true'

/** Rejects when the choice can't be kept. */
export const saveBluntReminders = (on: boolean): Promise<void> => store.set(ACCOUNTABILITY_BLUNT_KEY, String(on))

/** The next time that the clock shows this hour. */
export function nextEvening(hour: number, now: Date): Date {
  const on = (days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour)
  return on(0) > now ? on(0) : on(1)
}

/**
 * Works the next evening's line out and lays it in place of the last one, or takes that one away: for nobody, and where it
 * is turned off. It never fails; what can't be read now leaves the last line.
 */
export async function rearmEveningNudge(userId: string): Promise<void> {
  await cancelOldNotice(ACCOUNTABILITY_ID_KEY).catch(() => {})
  await layNudges('evening', async () => {
    const [{ on, hour }, blunt, { granted }] = await Promise.all([
      loadAccountabilityState(),
      loadBluntReminders(),
      noticePermission(),
    ])
    // Where none may be laid, nobody is asked what it would say.
    if (!userId || !on || !granted) return []
    const at = nextEvening(hour, new Date())
    // The last line comes at the chosen hour, too, until the next one is known.
    await moveNudges('evening', (laid) => new Date(new Date(laid).setHours(hour, 0, 0, 0)))
    const pulse = await buildGrowthPulse(userId, isoDay(at))
    const line = pulse && accountabilityLine(pulse, blunt, at.getTime())
    if (!pulse) return null
    return line ? [{ kind: 'evening', at, content: line }] : []
  })
}
