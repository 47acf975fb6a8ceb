/** Where a bot fits in the directory, in the order in which people see them. */
const LABELS = {
  habits: 'Habits',
  health: 'Health and fitness',
  faith: 'Faith',
  study: 'Study',
  books: 'Books',
  money: 'Money',
  tools: 'Tools',
  fun: 'Fun',
} as const

export type BotCategory = keyof typeof LABELS

export const BOT_CATEGORIES = Object.keys(LABELS) as BotCategory[]

/** A newer server may know categories that this app doesn't. */
export const asBotCategory = (value: string | null): BotCategory | null =>
  BOT_CATEGORIES.find((category) => category === value) ?? null

export const categoryLabel = (category: BotCategory | null): string => (category ? LABELS[category] : 'Other')
