import { isoDay } from '@/core/days'
import { deliveryTime, nextWeekly } from '@/features/notifications/nudge-rules'
import { layNudges, loadQuietHours, type NudgeWish } from '@/features/notifications/nudges'
import { cancelOldNotice } from '@/features/notifications/writing-reminder'
import { noticePermission } from '@/platform/notifications'
import { weekNumbersOn } from './numbers/week-card-settings'
import { loadReviewSettings } from './review-settings'
import { hasReviews, loadReview } from './review-store'
import { reviewedWeek } from './review-weeks'

const REVIEW_REMINDER = {
  title: 'Your week, in three questions',
  body: 'A few quiet minutes: what moved, what to keep, what can rest.',
}
const WEEK_NUMBERS_NUDGE = { title: 'Your week', body: 'Your week is ready when you are.' }

/** A reminder from before there was one place for all of them. */
const OLD_NOTICE = 'wendlow:review:notify-id'

async function nextReminder(uid: string): Promise<NudgeWish[]> {
  await cancelOldNotice(OLD_NOTICE).catch(() => {})
  const [settings, quiet, numbers, { granted }] = await Promise.all([
    loadReviewSettings(),
    loadQuietHours(),
    weekNumbersOn(),
    noticePermission(),
  ])
  if (!uid || !granted || !settings.remind || (await hasReviews()) === false) return []
  const after = (now: Date) => nextWeekly(settings.weekday, settings.hour, quiet, now)
  const next = after(new Date())
  // Nobody is reminded of a week that they have looked back on.
  const review = next && (await loadReview(uid, reviewedWeek(isoDay(next))))
  const at = review?.state === 'ready' && review.value ? after(deliveryTime(next as Date, quiet)) : next
  const content = { ...(numbers ? WEEK_NUMBERS_NUDGE : REVIEW_REMINDER), data: { url: '/review' } }
  return at ? [{ kind: 'review', at, content }] : []
}

/** Lays the next weekly reminder, for nobody none. */
export const layReviewReminder = (uid: string): Promise<unknown> => layNudges('review', () => nextReminder(uid))
