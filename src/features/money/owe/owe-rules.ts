import { grouped } from '@/core/grouped'

/** Something lent to somebody, or borrowed from them. Whom it names is told nothing. */
export type OweRecord = {
  id: string
  person: string
  direction: 'lent' | 'borrowed'
  amountMinor: number
  currency: string
  note: string | null
  localDate: string
  /** Null while it is open. */
  settledOn: string | null
}

const isOpen = ({ settledOn }: OweRecord) => settledOn === null
const sumOf = (list: readonly OweRecord[], direction: OweRecord['direction']) =>
  list.reduce((minor, one) => minor + (one.direction === direction ? one.amountMinor : 0), 0)

export type OpenTotal = { currency: string; lent: number; borrowed: number }

/** What is open in each currency. Two are never added. */
export const openTotals = (list: readonly OweRecord[]): OpenTotal[] =>
  [...grouped(list.filter(isOpen), ({ currency }) => currency)].map(([currency, own]) => ({
    currency,
    lent: sumOf(own, 'lent'),
    borrowed: sumOf(own, 'borrowed'),
  }))

/** Above zero the person owes, below they are owed. */
export type Balance = { person: string; currency: string; netMinor: number }

/** What is open with each person, the largest first. However their name was written, they are one. */
export const byPerson = (list: readonly OweRecord[]): Balance[] =>
  [...grouped(list.filter(isOpen), ({ person, currency }) => `${person.trim().toLowerCase()}|${currency}`).values()]
    .flatMap((own) => {
      const netMinor = sumOf(own, 'lent') - sumOf(own, 'borrowed')
      return own[0] && netMinor !== 0 ? [{ person: own[0].person.trim(), currency: own[0].currency, netMinor }] : []
    })
    .sort((a, b) => Math.abs(b.netMinor) - Math.abs(a.netMinor))
