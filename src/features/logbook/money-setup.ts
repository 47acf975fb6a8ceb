import { useLoad } from '@/core/data/use-load'
import { CATEGORIES, type MoneyCategory } from '@/features/money/categories'
import { loadCategories } from '@/features/money/categories-store'
import { loadPrefs } from '@/features/money/prefs-store'

/** Whether Money can take an entry, and what it needs for one. */
export type MoneySetup =
  | { state: 'off' | 'error' | 'no_currency' }
  | { state: 'ready'; currency: string; categories: MoneyCategory[]; moneyIn: boolean; hideAmounts: boolean }

export async function moneySetup(uid: string): Promise<MoneySetup> {
  const [prefs, own] = await Promise.all([loadPrefs(uid), loadCategories(uid)])
  if (prefs.state !== 'ready') return { state: prefs.state === 'missing' ? 'off' : 'error' }
  const { currency, options } = prefs.value
  if (!currency) return { state: 'no_currency' }
  const builtIn = CATEGORIES.filter(({ key }) => !options.hiddenBuiltins.includes(key))
  const mine = own.state === 'ready' ? own.value.filter(({ archived }) => !archived) : []
  const { moneyIn, hideAmounts } = options
  return { state: 'ready', currency, categories: [...builtIn, ...mine], moneyIn, hideAmounts }
}

/** Undefined while it loads. It follows Money: somebody may choose their currency there and come back. */
export function useMoneySetup(uid: string): MoneySetup | undefined {
  const { data, failed } = useLoad(`logbook-money:${uid}`, () => moneySetup(uid), ['money_prefs', 'money_categories'])
  return data ?? (failed ? { state: 'error' } : undefined)
}
