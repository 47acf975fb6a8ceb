import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { forgetCopiesOf } from '@/core/data/copies'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import { useLoad } from '@/core/data/use-load'
import { writeOver } from '@/core/data/write-over'
import { rowName } from '@/core/data/writes'
import { useUserId } from '@/core/session/session'
import { forgetDayCopies } from '@/features/health/day-copies'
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

const putPrefs = (row: { user_id: string; currency?: string }) =>
  surely(rowName('money_prefs', { user_id: row.user_id }), () =>
    ask(backend.from('money_prefs').upsert(row, { onConflict: 'user_id' }), isMissingSchema),
  )

/** A currency that comes back would make the next entry on every phone one of it: nothing else writes it. */
export const savePrefs = (uid: string, currency: string): Promise<Answer<null>> =>
  putPrefs({ user_id: uid, currency: currency.toUpperCase() })

const columnsOf = ({ showMoodLink, hideAmounts, moneyIn, hiddenBuiltins, eveningReminder }: Partial<MoneyOptions>) => ({
  show_mood_link: showMoodLink,
  hide_amounts: hideAmounts,
  money_in: moneyIn,
  hidden_builtins: hiddenBuiltins && [...new Set(hiddenBuiltins)].slice(0, 20),
  evening_reminder: eveningReminder,
})

/**
 * Writes what a tap has changed of the options as they were `seen`. Categories that another phone hides stay hidden. Null for a
 * switch, which needs nothing read before: it goes out at once, also where the app is closed right after.
 */
export async function saveOptions(
  uid: string,
  options: Partial<MoneyOptions>,
  seen: Partial<MoneyOptions> | null = DEFAULT_OPTIONS,
): Promise<Answer<unknown>> {
  const saved = await (seen
    ? writeOver('money_prefs', { user_id: uid }, columnsOf(options), {
        seen: [columnsOf(seen)],
        lastCounts: true,
        anew: {},
        isMissing: isMissingSchema,
      })
    : putPrefs({ user_id: uid, ...columnsOf(options) }))
  // The phone keeps sentences that tell them.
  if (saved.state === 'ready' && options.hideAmounts) {
    await Promise.all([forgetDayCopies(uid), forgetCopiesOf(uid, 'week-lines:')])
  }
  return saved
}

/** The settings as every screen of money shares them. */
export function usePrefs() {
  const uid = useUserId()
  return useLoad(`money-prefs:${uid}`, () => loadPrefs(uid), ['money_prefs'], 'money-prefs')
}
