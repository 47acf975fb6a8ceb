import { cancelNotice } from '@/platform/notifications'
import { store } from '@/platform/store'
import { layNudges } from './nudges'
import { dailyMoments, readHour, readMinute, writingLine } from './writing-rules'

export { DEFAULT_HOUR, formatHour, writingLine } from './writing-rules'

export const REMINDER_ON_KEY = 'wendlow:reminder:on'
export const REMINDER_HOUR_KEY = 'wendlow:reminder:hour'
export const REMINDER_MINUTE_KEY = 'wendlow:reminder:minute'
/** Left by older versions, which laid the reminder without the day's other nudges in view. */
export const REMINDER_ID_KEY = 'wendlow:reminder:id'

/** The choice of this phone, whoever is signed in. */
export type ReminderState = { on: boolean; hour: number; minute: number }

export async function loadReminderState(): Promise<ReminderState> {
  const [on, hour, minute] = await Promise.all([
    store.get(REMINDER_ON_KEY),
    store.get(REMINDER_HOUR_KEY),
    store.get(REMINDER_MINUTE_KEY),
  ])
  return { on: on === 'true', hour: readHour(hour), minute: readMinute(minute) }
}

export const saveReminderState = (on: boolean, hour: number, minute = 0): Promise<void> =>
  store.setMany([
    [REMINDER_ON_KEY, String(on)],
    [REMINDER_HOUR_KEY, String(hour)],
    [REMINDER_MINUTE_KEY, String(minute)],
  ])

/** Lays the next seven days, where the reminder is on and somebody is signed in, and cancels them otherwise. */
export async function rollDailyReminder(userId: string): Promise<void> {
  await cancelOldNotice(REMINDER_ID_KEY).catch(() => {})
  await layNudges('writing', async () => {
    const { on, hour, minute } = await loadReminderState()
    if (!on || !userId) return []
    return dailyMoments(hour, minute, new Date()).map((at) => ({
      kind: 'writing',
      at,
      content: { title: 'Wendlow', body: writingLine(at), data: { url: '/diary' } },
    }))
  })
}

/** Cancels the notification whose identifier an older version left under this key. */
export async function cancelOldNotice(key: string): Promise<void> {
  const id = await store.get(key)
  if (!id) return
  await cancelNotice(id).catch(() => {})
  await store.remove(key)
}
