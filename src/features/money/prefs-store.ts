import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { DEFAULT_OPTIONS, type MoneyOptions, type MoneyPrefs } from './records'

/** A person's settings. Without a row they have chosen nothing yet. */
export async function loadPrefs(uid: string): Promise<Answer<MoneyPrefs>> {
  const columns = 'currency, show_mood_link, hide_amounts, money_in, hidden_builtins, evening_reminder'
  const row = await ask(backend.from('money_prefs').select(columns).eq('user_id', uid).maybeSingle(), isMissingSchema)
  return mapAnswer(row, (stored) => ({
    currency: stored?.currency ?? null,
    options: stored
      ? {
          showMoodLink: stored.show_mood_link,
          hideAmounts: stored.hide_amounts,
          moneyIn: stored.money_in,
          hiddenBuiltins: stored.hidden_builtins,
          eveningReminder: stored.evening_reminder,
        }
      : DEFAULT_OPTIONS,
  }))
}

/**
 * Writes only what changed: another phone may have changed the rest, and a currency that comes back would make the next
 * entry on every phone one of it.
 */
const save = (uid: string, changes: Record<string, unknown>): Promise<Answer<null>> =>
  ask(backend.from('money_prefs').upsert({ user_id: uid, ...changes }, { onConflict: 'user_id' }), isMissingSchema)

export const savePrefs = (uid: string, currency: string): Promise<Answer<null>> =>
  save(uid, { currency: currency.toUpperCase() })

export function saveOptions(uid: string, options: Partial<MoneyOptions>): Promise<Answer<null>> {
  const { showMoodLink, hideAmounts, moneyIn, hiddenBuiltins, eveningReminder } = options
  const columns = {
    show_mood_link: showMoodLink,
    hide_amounts: hideAmounts,
    money_in: moneyIn,
    hidden_builtins: hiddenBuiltins && [...new Set(hiddenBuiltins)].slice(0, 20),
    evening_reminder: eveningReminder,
  }
  return save(uid, Object.fromEntries(Object.entries(columns).filter(([, value]) => value !== undefined)))
}

/** The settings as every screen of money shares them. */
export function usePrefs() {
  const uid = useUserId()
  return useLoad(`money-prefs:${uid}`, () => loadPrefs(uid), ['money_prefs'], 'money-prefs')
}
