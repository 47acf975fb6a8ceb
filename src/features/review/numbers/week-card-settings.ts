import { store } from '@/platform/store'
import { loadReviewSettings } from '../review-settings'

const ON = 'wendlow:week-numbers:on'
/** The Monday of the week whose card was closed. */
const DONE_WEEK = 'wendlow:week-numbers:done-week'

/** The card is there for whoever asked for it. */
export const weekNumbersOn = async (): Promise<boolean> => (await store.get(ON).catch(() => null)) === 'true'

export const setWeekNumbersOn = (on: boolean): Promise<boolean> =>
  store.set(ON, String(on)).then(
    () => true,
    () => false,
  )

export const dismissWeekNumbers = (monday: string): Promise<void> => store.set(DONE_WEEK, monday).catch(() => {})

/** All that the phone knows about the card. On six days of seven that is enough to leave it out. */
export async function loadCardSettings() {
  const [on, settings, doneWeek] = await Promise.all([
    weekNumbersOn(),
    loadReviewSettings(),
    store.get(DONE_WEEK).catch(() => null),
  ])
  return { on, weekday: settings.weekday, hour: settings.hour, doneWeek }
}
