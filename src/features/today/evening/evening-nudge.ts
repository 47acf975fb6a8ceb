import { oneAtATime } from '@/core/data/one-at-a-time'
import { cancelNudges, scheduleNudge } from '@/features/notifications/nudges'
import { cancelOldNotice } from '@/features/notifications/writing-reminder'
import { readHour } from '@/features/notifications/writing-rules'
import { noticePermission } from '@/platform/notifications'
import { store } from '@/platform/store'
import { accountabilityLine, type GrowthPulse } from './line-rules'
import { buildGrowthPulse } from './pulse-store'

export const ACCOUNTABILITY_ON_KEY = 'wendlow:accountability:on'
export const ACCOUNTABILITY_HOUR_KEY = 'wendlow:accountability:hour'
export const ACCOUNTABILITY_BLUNT_KEY = 'wendlow:accountability:blunt'
/** Left by older versions, which laid the nudge without the day's others in view. */
export const ACCOUNTABILITY_ID_KEY = 'wendlow:accountability:id'

export const DEFAULT_ACCOUNTABILITY_HOUR = 21

/** The choice of this phone, whoever is signed in. */
export type AccountabilityState = { on: boolean; hour: number }

/** Laying and cancelling in turn: a nudge that was turned off isn't laid by what had begun before. */
const inTurn = oneAtATime()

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

/** Lays the next evening's line in place of the last one, and answers whether there is one. */
export const scheduleAccountability = (pulse: GrowthPulse, hour?: number): Promise<boolean> =>
  inTurn(async () => {
    const [state, blunt] = await Promise.all([loadAccountabilityState(), loadBluntReminders()])
    await cancel()
    const line = state.on ? accountabilityLine(pulse, blunt) : null
    if (!line || !(await noticePermission()).granted) return false
    return (await scheduleNudge('evening', nextEvening(hour ?? state.hour, new Date()), line)) !== null
  })

export const cancelAccountability = (): Promise<void> => inTurn(cancel)

async function cancel(): Promise<void> {
  await cancelOldNotice(ACCOUNTABILITY_ID_KEY)
  await cancelNudges('evening')
}

/** The next time that the clock shows this hour. */
export function nextEvening(hour: number, now: Date): Date {
  const on = (days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour)
  return on(0) > now ? on(0) : on(1)
}

/** Works the next evening's line out anew. Where none may be laid, nobody is asked what it would say. */
export async function renewEveningNudge(takePulse: () => Promise<GrowthPulse | null>): Promise<void> {
  const [{ on }, { granted }] = await Promise.all([loadAccountabilityState(), noticePermission()])
  if (!on || !granted) return cancelAccountability()
  const pulse = await takePulse()
  if (pulse) await scheduleAccountability(pulse)
}

/** The same after something that may have changed the line. Begins the work and returns. */
export function rearmEveningNudge(userId: string): void {
  renewEveningNudge(() => buildGrowthPulse(userId)).catch(() => {})
}
