import { DAY_MS, nextWeekdayAt } from '@/core/days'
import { deliveryTime } from '@/features/notifications/nudge-rules'
import { layNudges, loadQuietHours, type NudgeWish } from '@/features/notifications/nudges'
import { cancelNotice } from '@/platform/notifications'
import { store } from '@/platform/store'
import { weekNumbersOn } from './numbers/week-card-settings'
import { loadReviewSettings } from './review-settings'
import { hasReviews } from './review-store'

const REVIEW_REMINDER = {
  title: 'Your week, in three questions',
  body: 'A few quiet minutes: what moved, what to keep, what can rest.',
}
const WEEK_NUMBERS_NUDGE = { title: 'Your week', body: 'Your week is ready when you are.' }

/** A reminder from before there was one place for all of them. */
const OLD_NOTICE = 'wendlow:review:notify-id'

async function takeBackOld() {
  const id = await store.get(OLD_NOTICE)
  if (id === null) return
  await cancelNotice(id).catch(() => {})
  await store.remove(OLD_NOTICE)
}

async function nextReminder(uid: string, now: Date): Promise<NudgeWish[]> {
  await takeBackOld().catch(() => {})
  const [{ remind, weekday, hour }, quiet, numbers] = await Promise.all([
    loadReviewSettings(),
    loadQuietHours(),
    weekNumbersOn(),
  ])
  if (!uid || !remind || (await hasReviews()) === false) return []
  // Quiet hours move it: one whose hour has passed may still lie ahead, and one whose hour is still to come may be over.
  const at = [-7, 0, 7]
    .map((days) => nextWeekdayAt(weekday, hour, new Date(now.getTime() + days * DAY_MS)))
    .find((time) => deliveryTime(time, quiet) > now)
  const content = { ...(numbers ? WEEK_NUMBERS_NUDGE : REVIEW_REMINDER), data: { url: '/review' } }
  return at ? [{ kind: 'review', at, content }] : []
}

/** Lays the next weekly reminder, for nobody none. */
export const layReviewReminder = (uid: string, now = new Date()): Promise<unknown> =>
  layNudges('review', () => nextReminder(uid, now))
