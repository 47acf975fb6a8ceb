import type { Failed } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { CATEGORIES, type MoneyCategory } from '@/features/money/categories'
import { loadCategories } from '@/features/money/categories-store'
import { loadPrefs } from '@/features/money/prefs-store'

type Known =
  | { state: 'off' | 'no_currency' }
  | {
      state: 'ready'
      currency: string
      /** Also those that were put away: they still name entries. */
      categories: MoneyCategory[]
      moneyIn: boolean
      hideAmounts: boolean
      /** Of an earlier visit: another currency may have been chosen since, and nothing is saved before that is known. */
      isOld?: boolean
    }

/** Whether Money can take an entry, and what it needs for one. */
export type MoneySetup = Known | { state: 'error' }

export async function moneySetup(uid: string): Promise<Known | Failed> {
  const [prefs, own] = await Promise.all([loadPrefs(uid), loadCategories(uid)])
  if (prefs.state === 'failed') return prefs
  if (prefs.state === 'missing') return { state: 'off' }
  const { currency, options } = prefs.value
  if (!currency) return { state: 'no_currency' }
  const builtIn = CATEGORIES.filter(({ key }) => !options.hiddenBuiltins.includes(key))
  const mine = own.state === 'ready' ? own.value : []
  const { moneyIn, hideAmounts } = options
  return { state: 'ready', currency, categories: [...builtIn, ...mine], moneyIn, hideAmounts }
}

/** Undefined while it loads. It follows Money: somebody may choose their currency there and come back. */
export function useMoneySetup(uid: string): { setup: MoneySetup | undefined; reload: () => Promise<void> } {
  // The first line may be typed before the server has answered: "$12" is read with the currency of the last time.
  const follows = ['money_prefs', 'money_categories'] as const
  const { data, fresh, failed, reload } = useLoad(
    `logbook-money:${uid}`,
    () => moneySetup(uid),
    follows,
    'logbook-money',
  )
  const setup = data?.state === 'ready' ? { ...data, isOld: !fresh && !failed } : data
  return { setup: setup ?? (failed ? { state: 'error' } : undefined), reload }
}
