import { shiftDay, weekdayOf } from '@/core/days'
import { store } from '@/platform/store'
import { loadReviewSettings, type ReviewSettings } from './review-settings'
import { reviewedWeek } from './review-weeks'

/** The day to which the review was put off. */
const PUT_OFF = 'wendlow:review:snoozed-to'
/** The Monday of the week that is to stay without one. */
const LEFT_OUT = 'wendlow:review:dismissed-week'

/** The week comes along: from a Thursday to the Friday, the one to look back on would change. */
type PutOff = { to: string; week: string }

/** Where the phone keeps a week's review until all of it is saved. */
export const reviewDraftKey = (uid: string, week: string) => `wendlow:review:draft:${uid}:${week}`

/** All that the phone knows of a review that may wait. */
export type ReviewPhone = { settings: ReviewSettings; putOff: PutOff | null; leftOut: string | null }

async function loadPutOff(): Promise<PutOff | null> {
  const [to, week] = (await store.get(PUT_OFF).catch(() => null))?.split(' ') ?? []
  return to ? { to, week: week ?? reviewedWeek(shiftDay(to, -1)) } : null
}

export async function loadReviewPhone(): Promise<ReviewPhone> {
  const [settings, putOff, leftOut] = await Promise.all([
    loadReviewSettings(),
    loadPutOff(),
    store.get(LEFT_OUT).catch(() => null),
  ])
  return { settings, putOff, leftOut }
}

export const putOffToTomorrow = (today: string, week: string): Promise<void> =>
  store.set(PUT_OFF, `${shiftDay(today, 1)} ${week}`).catch(() => {})

export const leaveOut = (week: string): Promise<void> => store.set(LEFT_OUT, week).catch(() => {})

/** The Monday of the week that a day looks back on. */
const weekOn = (day: string, putOff: PutOff | null) => (putOff?.to === day ? putOff.week : reviewedWeek(day))

export const loadWeekOn = async (day: string): Promise<string> => weekOn(day, await loadPutOff())

/** The week whose review waits now, as far as the phone can tell: it may have been reviewed already. */
export function reviewDue(
  today: string,
  hour: number,
  { settings, putOff, leftOut }: ReviewPhone,
): { week: string; wasPutOff: boolean } | null {
  const week = weekOn(today, putOff)
  const wasPutOff = putOff?.to === today
  const isTime = weekdayOf(today) === settings.weekday && hour >= settings.hour && putOff?.to !== shiftDay(today, 1)
  return leftOut !== week && (wasPutOff || isTime) ? { week, wasPutOff } : null
}
