import { oneLine } from '@/core/cut-text'
import { amountText } from './amounts'
import { categoryFor, type MoneyCategory, paidWithLabel } from './categories'
import type { MoneyEntryRecord } from './records'

const cell = (text: string) => (/[",\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text)

/** A month's entries as a table that other programs read, the oldest first. */
export function monthCsv(entries: readonly MoneyEntryRecord[], own: readonly MoneyCategory[] = []): string {
  const moment = ({ localDate, createdAt }: MoneyEntryRecord) => `${localDate}|${createdAt}`
  const order = (a: string, b: string) => (a === b ? 0 : a < b ? -1 : 1)
  const lines = [...entries]
    .sort((a, b) => order(moment(a), moment(b)))
    .map((entry) => [
      entry.localDate,
      entry.kind,
      amountText(entry.amountMinor, entry.currency),
      entry.currency,
      categoryFor(entry.category, own).label,
      paidWithLabel(entry.paidWith) ?? '',
      oneLine(entry.note ?? ''),
    ])
  return [['date', 'kind', 'amount', 'currency', 'category', 'paid_with', 'note'], ...lines]
    .map((cells) => `${cells.map(cell).join()}\n`)
    .join('')
}
