import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { outboxOf } from '@/core/data/outbox'
import { isoDay } from '@/core/days'
import { tellOnceBack } from '@/core/session/follow'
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

/** Under a person's id: the last day whose page is known to be written. */
const WRITTEN = 'wendlow:reminder:written:'

/** Where the page can't be read, what this phone last knew of it counts until the line is back. */
async function isWritten(userId: string, day: string): Promise<boolean> {
  const waits = (await outboxOf(userId)).some(({ kind, key, held }) => kind === 'diary_page' && key === day && !held)
  if (waits) return true
  const page = await ask(
    backend.from('journal_entries').select('id').match({ user_id: userId, date: day }).gt('words', 0),
  )
  if (page.state !== 'ready') {
    tellOnceBack()
    return (await store.get(WRITTEN + userId)) === day
  }
  const isThere = page.value.length > 0
  await store.set(WRITTEN + userId, isThere ? day : '').catch(() => {})
  return isThere
}

/**
 * Lays the next seven days, where the reminder is on and somebody is signed in, and cancels them otherwise. Nobody is
 * reminded of a page that they have written.
 */
export async function rollDailyReminder(userId: string): Promise<void> {
  await cancelOldNotice(REMINDER_ID_KEY).catch(() => {})
  await layNudges('writing', async () => {
    const { on, hour, minute } = await loadReminderState()
    if (!on || !userId) return []
    const moments = dailyMoments(hour, minute, new Date())
    const today = isoDay(new Date())
    const isDone = moments.some((at) => isoDay(at) === today) && (await isWritten(userId, today))
    const open = isDone ? moments.filter((at) => isoDay(at) !== today) : moments
    return open.map((at) => ({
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
