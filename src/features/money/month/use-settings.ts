import { withValue } from '@/core/data/answer'
import { askForReminders } from '@/features/notifications/nudges'
import { useAction } from '@/ui/screen-kit'
import { saveOptions, savePrefs } from '../prefs-store'
import type { MoneyOptions, MoneyPrefs } from '../records'
import type { Month } from './use-month'

const FAILED = "That didn't save. Try again."
const DENIED = 'Notifications are off for Wendlow in your phone settings. Turn them on there to use these.'

/**
 * The settings as they are, and what changes them: each write names only what it changes. What stands on a sheet says whether
 * that is open (`shown`).
 */
export function useSettings(uid: string, { data, change }: Month['prefs'], shown = true) {
  const action = useAction({ perKey: true, shown })
  const prefs = data?.state === 'ready' ? data.value : null
  const show = (update: (prefs: MoneyPrefs) => MoneyPrefs) => change((now) => withValue(now, update))

  /** `key` is where a failure shows. */
  const save = (key: string, part: Partial<MoneyOptions>) =>
    action.run(key, () => saveOptions(uid, part, prefs?.options), {
      failed: FAILED,
      after: () => show((prefs) => ({ ...prefs, options: { ...prefs.options, ...part } })),
    })
  return {
    prefs,
    busy: action.busy,
    isBusy: action.isBusy,
    errorAt: action.errorOf,
    /** Why the last choice of a currency failed. */
    currencyError: action.errorAt?.startsWith('currency:') ? action.error : null,
    save,
    chooseCurrency: (currency: string, close?: () => void) =>
      action.run(`currency:${currency}`, () => savePrefs(uid, currency), {
        after: () => show((prefs) => ({ ...prefs, currency })),
        close,
      }),
    /** The write lays the reminders, so the phone is asked before it. */
    remindAt: async (eveningReminder: string | null) => {
      if (action.busy !== null) return
      if (eveningReminder && !(await askForReminders())) return action.say(DENIED, 'reminder')
      await save('reminder', { eveningReminder })
    },
    forget: () => action.say(null),
  }
}

export type Settings = ReturnType<typeof useSettings>
