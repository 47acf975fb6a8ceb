import type { Answer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import {
  askForReminders,
  cancelNudgeKeys,
  layNudges,
  type NudgeWish,
  scheduleNudge,
} from '@/features/notifications/nudges'
import { noticePermission } from '@/platform/notifications'
import { olderServer } from './older-server'
import { cancelScheduled, loadAhead, type NewItem, scheduleItem } from './reminders-store'
import { whenLabel } from './time-rules'

const nudgeOf = (id: string, body: string, at: Date): NudgeWish => ({
  kind: 'reminder',
  own: true,
  key: `reminder:${id}`,
  at,
  content: { title: 'Reminder', body, data: { url: '/notifications' } },
})

/**
 * Lets the phone remind of what waits for oneself, also without a network. The server writes a notice at the same time, for
 * whoever has notifications turned off.
 */
export const syncReminders = (uid: string): Promise<number> =>
  layNudges('reminder:', async () => {
    if (!uid) return []
    const items = await loadAhead(uid, new Date())
    olderServer.isKnown = items.state === 'missing'
    if (items.state !== 'ready') return items.state === 'missing' ? [] : null
    return items.value.map(({ id, body, fire_at }) => nudgeOf(id, body, new Date(fire_at)))
  })

const SAID = { remind_me: 'Reminder set for', remind_circle: 'Circle reminder set for', message: 'Scheduled for' }

/** Sets something for later, and answers what to say of it. */
export async function setItem(uid: string, item: NewItem): Promise<Answer<string>> {
  const answer = await scheduleItem(item)
  if (answer.state !== 'ready') return answer
  if (!answer.value) return { state: 'ready', value: 'That has gone out already.' }
  const said = `${SAID[item.kind]} ${whenLabel(item.at, new Date())}`
  const isQuiet = item.kind === 'remind_me' && !(await mayRemind(uid, item))
  return { state: 'ready', value: isQuiet ? `${said}. Notifications are off, so look for it in the app.` : said }
}

/**
 * Lays what was set at once: many put the phone away then. False when it won't let the app remind. Whoever hasn't been asked
 * yet answers in their own time.
 */
async function mayRemind(uid: string, item: NewItem): Promise<boolean> {
  const { granted, canAsk } = await noticePermission().catch(() => ({ granted: false, canAsk: false }))
  void layOnceAllowed(uid, item, granted || !canAsk)
  return granted || canAsk
}

async function layOnceAllowed(uid: string, { id, body, at }: NewItem, isAnswered: boolean) {
  if (!isAnswered && !(await askForReminders())) return
  // Reading what waits may fail, and a reminder that was promised would stay silent.
  const { kind, content, ...options } = nudgeOf(id, body, at)
  const { data } = await backend.auth.getSession()
  if (data.session?.user.id === uid) await scheduleNudge(kind, at, content, options)
  await syncReminders(uid)
}

/** Takes back what waits, here too. */
export async function cancelItem(uid: string, id: string): Promise<Answer<unknown>> {
  const answer = await cancelScheduled(id)
  if (answer.state === 'ready') await cancelNudgeKeys(`reminder:${id}`)
  void syncReminders(uid)
  return answer
}
