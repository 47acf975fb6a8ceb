import { withValue } from '@/core/data/answer'
import { useUserId } from '@/core/session/session'
import { askForReminders } from '@/features/notifications/nudges'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { tap } from '@/ui/haptics'
import { useAction, useLastPress } from '@/ui/screen-kit'
import { saveOptions, savePrefs } from '../prefs-store'
import { DEFAULT_OPTIONS, type MoneyOptions, type MoneyPrefs } from '../records'
import { switchesOf } from '../use-amounts'
import type { Month } from './use-month'

const FAILED = "That didn't save. Try again."
const DENIED = 'Notifications are off for Wendlow in your phone settings. Turn them on there to use these.'

/**
 * The settings as they are, and what changes them: each write names only what it changes. What stands on a sheet says whether
 * that is open (`shown`).
 */
export function useSettings(uid: string, { data, change }: Month['prefs'], shown = true) {
  const action = useAction({ perKey: true, shown })
  useOnceAllowed(action.errorOf('reminder') === DENIED, () => action.say(null))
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
    errorAt: action.errorOf,
    /** Why the last choice of a currency failed. */
    currencyError: action.errorAt?.startsWith('currency:') ? action.error : null,
    save,
    /** Shown at once: the next amount is in it. */
    chooseCurrency(currency: string, close?: () => void) {
      const before = prefs?.currency ?? null
      const write = async () => {
        show((now) => ({ ...now, currency }))
        const saved = await savePrefs(uid, currency)
        if (saved.state !== 'ready') show((now) => (now.currency === currency ? { ...now, currency: before } : now))
        return saved
      }
      return action.run(`currency:${currency}`, write, { close })
    },
    /** The write lays the reminders, so the phone is asked before it. */
    remindAt: async (eveningReminder: string | null) => {
      if (action.busy !== null) return
      if (eveningReminder && !(await askForReminders())) return action.say(DENIED, 'reminder')
      await save('reminder', { eveningReminder })
    },
    forget: () => action.say(null),
  }
}

type SwitchName = 'showMoodLink' | 'hideAmounts' | 'moneyIn'

/** The switches among the settings. Of several presses on one the last counts, also once their sheet was closed. */
export function useSwitches({ data, change }: Month['prefs']) {
  const uid = useUserId()
  const put = (name: string, on: boolean) =>
    change((now) => withValue(now, (prefs) => ({ ...prefs, options: { ...prefs.options, [name]: on } })))
  const last = useLastPress<boolean>(switchesOf(uid), { failed: FAILED, stored: put })
  const options = data?.state === 'ready' ? data.value.options : DEFAULT_OPTIONS
  return (name: SwitchName) => ({
    value: last.shown(name, options[name]),
    error: last.errorOf(name),
    turn: (to: boolean) => {
      tap()
      void last.press(name, options[name], to, async (on) => {
        const saved = await saveOptions(uid, { [name]: on }, null)
        if (saved.state === 'ready') put(name, on)
        else if (name === 'hideAmounts') return `Your amounts ${on ? "aren't" : 'are still'} hidden. Try again.`
        return saved
      })
    },
  })
}

export type Switches = ReturnType<typeof useSwitches>
export type Settings = ReturnType<typeof useSettings>
