import { oneAtATime } from '@/core/data/one-at-a-time'
import { cancelNotice } from '@/platform/notifications'
import { store } from '@/platform/store'
import { cancelNudges, scheduleNudge } from './nudges'
import { dailyMoments, readHour, readMinute, writingLine } from './writing-rules'

export { DEFAULT_HOUR, formatHour, writingLine } from './writing-rules'

export const REMINDER_ON_KEY = 'wendlow:reminder:on'
export const REMINDER_HOUR_KEY = 'wendlow:reminder:hour'
export const REMINDER_MINUTE_KEY = 'wendlow:reminder:minute'
/** Left by older versions, which laid the reminder without the day's other nudges in view. */
export const REMINDER_ID_KEY = 'wendlow:reminder:id'

/** The choice of this phone, whoever is signed in. */
export type ReminderState = { on: boolean; hour: number; minute: number }

/** Laying and cancelling in turn: the newest choice is the one that lasts. */
const inTurn = oneAtATime()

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

/** Lays the next seven days anew. */
export const scheduleDailyReminder = (hour: number, minute = 0): Promise<void> => inTurn(() => lay(hour, minute))

export const cancelDailyReminder = (): Promise<void> => inTurn(cancel)

/** Lays the next seven days anew where the reminder is on: each visit to Today moves them on. */
export const rollDailyReminder = (): Promise<void> =>
  inTurn(async () => {
    const { on, hour, minute } = await loadReminderState()
    if (on) await lay(hour, minute)
  })

async function lay(hour: number, minute: number): Promise<void> {
  await cancel()
  // All are asked for at once, so that signing out meanwhile finds each of them.
  await Promise.all(
    dailyMoments(hour, minute, new Date()).map((at) =>
      scheduleNudge('writing', at, { title: 'Wendlow', body: writingLine(at), data: { url: '/diary' } }),
    ),
  )
}

async function cancel(): Promise<void> {
  await cancelOldNotice(REMINDER_ID_KEY)
  await cancelNudges('writing')
}

/** Cancels the notification whose identifier an older version left under this key. */
export async function cancelOldNotice(key: string): Promise<void> {
  const id = await store.get(key)
  if (!id) return
  await cancelNotice(id).catch(() => {})
  await store.remove(key)
}
