export type MoneyCategory = {
  /** What entries store: a word for those that are built in, the row's id for a person's own. */
  key: string
  label: string
  emoji: string
  custom?: boolean
  archived?: boolean
}

/** The built-in ones with their icons, in the order in which they are shown. */
const BUILT_IN = [
  ['food', 'Eating out', '🍽️', 'restaurant-outline'],
  ['groceries', 'Groceries', '🛒', 'cart-outline'],
  ['transport', 'Getting around', '🚗', 'car-outline'],
  ['bills', 'Bills', '🧾', 'receipt-outline'],
  ['home', 'Home', '🏠', 'home-outline'],
  ['health', 'Health', '💊', 'medkit-outline'],
  ['shopping', 'Shopping', '🛍️', 'bag-handle-outline'],
  ['fun', 'Fun', '🎟️', 'ticket-outline'],
  ['gifts', 'Gifts and giving', '🎁', 'gift-outline'],
  ['other', 'Other', '✨', 'sparkles-outline'],
] as const

export type CategoryIcon = (typeof BUILT_IN)[number][3]

export const CATEGORIES: readonly MoneyCategory[] = BUILT_IN.map(([key, label, emoji]) => ({ key, label, emoji }))

/** Null for a person's own category, and for what is none. */
export const categoryIcon = (key: string | null | undefined): CategoryIcon | null =>
  BUILT_IN.find(([own]) => own === key)?.[3] ?? null

export const isBuiltIn = (key: string): boolean => categoryIcon(key) !== null

/** One that is gone, or couldn't be read, is called "Other". */
export const categoryFor = (key: string, own: readonly MoneyCategory[] = []): MoneyCategory =>
  [...CATEGORIES, ...own].find((category) => category.key === key) ?? { key, label: 'Other', emoji: '✨' }

export type PaidWith = { key: string; label: string; pkrOnly?: true }

export const PAID_WITH: readonly PaidWith[] = [
  { key: 'cash', label: 'Cash' },
  { key: 'card', label: 'Card' },
  { key: 'jazzcash', label: 'JazzCash', pkrOnly: true },
  { key: 'easypaisa', label: 'Easypaisa', pkrOnly: true },
  { key: 'bank', label: 'Bank transfer' },
  { key: 'other', label: 'Other' },
]

export const paidWithChoices = (code: string): PaidWith[] =>
  PAID_WITH.filter(({ pkrOnly }) => !pkrOnly || code.toUpperCase() === 'PKR')

export const paidWithLabel = (key: string | null | undefined): string | null =>
  PAID_WITH.find((choice) => choice.key === key)?.label ?? null
