import { within } from '@/core/cut-text'
import { formatMoney } from '@/features/money/amounts'

// Amounts are whole minor units of the bill's currency.

export const MOST_PEOPLE = 50
export const LONGEST_TITLE = 80

export type Part = { userId: string; shareMinor: number; isSettled: boolean }

export type Bill = {
  id: string
  /** Null once they have left Wendlow. */
  createdBy: string | null
  title: string
  currency: string
  totalMinor: number
  paidBy: string
  createdAt: string
  parts: Part[]
}

/** What stands open between oneself and somebody else in one currency: above 0 where they owe. */
export type Balance = { userId: string; name: string; currency: string; netMinor: number }

/** What can't be divided goes to the first ones, a unit each. */
export function equalSplit(totalMinor: number, userIds: readonly string[]): Pick<Part, 'userId' | 'shareMinor'>[] {
  if (totalMinor <= 0) return []
  const base = Math.floor(totalMinor / userIds.length)
  const rest = totalMinor - base * userIds.length
  return userIds.map((userId, at) => ({ userId, shareMinor: base + (at < rest ? 1 : 0) }))
}

/** Whether somebody may settle a part, or open it again: whoever paid and whoever owes it. */
export const canSettle = ({ paidBy }: Pick<Bill, 'paidBy'>, userId: string, viewer: string): boolean =>
  userId !== paidBy && (viewer === paidBy || viewer === userId)

/** `write` leaves out the amount for whoever hides theirs. */
export function balanceSentence(
  { name, netMinor, currency }: Omit<Balance, 'userId'>,
  write: (minor: number, currency: string) => string = formatMoney,
): string {
  const amount = write(Math.abs(netMinor), currency)
  return netMinor > 0 ? `${within(name)} owes you ${amount}` : `You owe ${within(name)} ${amount}`
}

/** Those with whom something is open, each once, with a row for every currency. */
export function byPerson(balances: readonly Balance[]): Balance[][] {
  const groups = new Map<string, Balance[]>()
  for (const balance of balances) groups.set(balance.userId, [...(groups.get(balance.userId) ?? []), balance])
  return [...groups.values()]
}

/** Whoever paid first, then everybody by name. */
export const inPartOrder = ({ parts, paidBy }: Bill, nameOf: (userId: string) => string): Part[] =>
  [...parts].sort(
    (a, b) =>
      Number(b.userId === paidBy) - Number(a.userId === paidBy) ||
      nameOf(a.userId).localeCompare(nameOf(b.userId)) ||
      a.userId.localeCompare(b.userId),
  )
