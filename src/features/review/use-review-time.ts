/*
 * Loads the review settings for a screen and changes them ahead of the server: put shows the
 * merged settings at once, saves them, and puts the former ones back when the run fails. The
 * reminder is laid anew only after a successful save.
 */
import { useLoad } from '@/core/data/use-load'
import { askForReminders } from '@/features/notifications/nudges'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { useAction } from '@/ui/screen-kit'
import { layReviewReminder } from './review-reminder'
import { loadReviewSettings, type ReviewSettings, saveReviewSettings } from './review-settings'

const FAILED = "Couldn't change the review time. Try again."
/**
 * Doubles as a marker: the hook compares action.error with this very text to know a refusal from a
 * failed save.
 */
const REFUSED = 'Notifications are off for Wendlow in your phone settings. Turn them on there to use these.'

/** When the review comes, and whether the phone reminds of it. */
export function useReviewTime(uid: string) {
  const { data: settings, change } = useLoad('review-time', loadReviewSettings)
  const action = useAction()
  useOnceAllowed(action.error === REFUSED, () => action.say(null))

  const put = async (part: Partial<ReviewSettings>) => {
    if (!settings || action.busy !== null) return
    const next = { ...settings, ...part }
    const save = async () => {
      // Looks at part, not next, so changing only the time doesn't ask. A refusal returns before
      // anything is stored.
      if (part.remind && !(await askForReminders())) return REFUSED
      await saveReviewSettings(next)
      return true
    }
    change(() => next)
    // settings is still the value from before the change, so it can be put back here.
    if (!(await action.run('time', save, { failed: FAILED, feel: 'tap' }))) return change(() => settings)
    void layReviewReminder(uid)
  }
  return { settings, put, error: action.error }
}
