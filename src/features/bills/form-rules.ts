import { plainDigits } from '@/core/numbers'
import type { CircleMember } from '@/features/circles/members/members-store'
import { amountProblem, formatMoney, parseAmount } from '@/features/money/amounts'
import { equalSplit, LONGEST_TITLE, MOST_PEOPLE } from './bill-rules'

/** A new bill as it is typed. */
export type BillForm = {
  title: string
  amount: string
  /** Null: the one of the person's own money. */
  currency: string | null
  /** Null: oneself. */
  paidBy: string | null
  split: 'equal' | 'custom'
  /** Who shares it equally. Null: everybody. */
  picked: string[] | null
  /** What is typed as somebody's part, by their id. */
  typed: Record<string, string>
}

export const EMPTY_FORM: BillForm = {
  title: '',
  amount: '',
  currency: null,
  paidBy: null,
  split: 'equal',
  picked: null,
  typed: {},
}

/** Only words make a draft: choices alone would come back with the next bill. */
export const isBlank = ({ title, amount, typed }: BillForm): boolean =>
  [title, amount, ...Object.values(typed)].join('').trim() === ''

/** Oneself, then the others by name. Whoever comes first also takes what can't be divided. */
export const inFormOrder = (members: readonly CircleMember[], uid: string): CircleMember[] =>
  [...members].sort((a, b) => Number(b.id === uid) - Number(a.id === uid) || a.displayName.localeCompare(b.displayName))

/** 0 for an empty field or a typed nothing, null for what is no amount. */
function typedPart(text: string, currency: string | null): number | null {
  if (/^[\s0.,]*$/.test(plainDigits(text))) return 0
  return currency === null ? null : parseAmount(text, currency)
}

type Known = { uid: string; members: readonly CircleMember[]; currency: string | null }

/** What a form comes to. `members` stand in its order, and `currency` is the one of the person's own money. */
export function readForm(form: BillForm, { uid, members, ...own }: Known) {
  const currency = form.currency ?? own.currency
  const total = currency === null ? null : parseAmount(form.amount, currency)
  const payer = members.find(({ id }) => id === form.paidBy)?.id ?? uid
  const picked = members.map(({ id }) => id).filter((id) => form.picked?.includes(id) ?? true)
  const typed = members.map(({ id }) => ({ userId: id, shareMinor: typedPart(form.typed[id] ?? '', currency) }))

  const isCustom = form.split === 'custom'
  const isUnclear = isCustom && typed.some(({ shareMinor }) => shareMinor === null)
  const parts = isCustom
    ? typed.flatMap(({ userId, shareMinor }) => (shareMinor ? { userId, shareMinor } : []))
    : equalSplit(total ?? 0, picked)
  const sum = parts.reduce((all, { shareMinor }) => all + shareMinor, 0)
  const isOwed = parts.some(({ userId, shareMinor }) => userId !== payer && shareMinor > 0)

  const problem = currency === null ? null : amountProblem(form.amount, currency)
  const hint = () => {
    if (currency === null) return 'Choose a currency.'
    if (problem === 'too_large') return "That's more than one bill can hold."
    if (problem === 'invalid') return 'Type the amount, like 1200 or 12.50.'
    if (!isCustom && picked.length === 0) return 'Choose who is splitting it.'
    if (isUnclear) return "One of the amounts isn't a number. Check it."
    if (parts.length > MOST_PEOPLE) return `A bill can be split between up to ${MOST_PEOPLE} people.`
    if (total !== null && parts.length > 0 && !isOwed) return 'Add at least one other person to split it with.'
    return null
  }
  const title = form.title.trim()
  const isWhole = total !== null && !isUnclear && sum === total && isOwed && parts.length <= MOST_PEOPLE
  return {
    currency,
    payer,
    picked,
    parts,
    hint: hint(),
    /** How far the typed parts have come. */
    sumLine: isCustom && !isUnclear && currency && total ? sumWords(sum, total, currency) : null,
    /** What can be saved; null while something is missing. */
    bill:
      currency && isWhole && title && title.length <= LONGEST_TITLE
        ? { title, currency: currency.toUpperCase(), totalMinor: total, paidBy: payer, parts }
        : null,
  }
}

function sumWords(sum: number, total: number, currency: string): string {
  const words = (minor: number) => formatMoney(minor, currency)
  if (sum === total) return `Adds up to ${words(total)}.`
  if (sum > total) return `That's ${words(sum - total)} more than the bill.`
  return `${words(sum)} of ${words(total)} so far. ${words(total - sum)} to go.`
}
