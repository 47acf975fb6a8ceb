import type { MoneyCategory } from '../categories'
import type { MoneyRule } from '../records'

/** What a repeating item is called: by its note, else by its category. */
export const ruleName = ({ note, category }: MoneyRule, categoryOf: (key: string) => MoneyCategory): string =>
  note?.trim() || categoryOf(category).label
