import { tried } from '@/core/data/write-trials'
import { addCategory } from './categories-store'
import { addEntry, changeEntry } from './entries-store'
import { saveRecurring } from './repeat-store'

const lunch = { amountMinor: 50000, currency: 'PKR', category: 'food' }

export default [
  tried('money_categories.name', {
    make: ({ uid, id, words }) => addCategory(uid, { id, name: words, emoji: '☕' }),
  }),
  tried('money_entries.note', {
    make: ({ uid, id, words, today }) => addEntry(uid, id, { ...lunch, localDate: today, note: words }),
    change: ({ row, words, seen }) => changeEntry(row.id, { note: words }, seen as { note: string | null }[]),
    beside: { paid_with: 'cash' },
  }),
  tried('money_recurring.note', {
    again: 'same',
    make: ({ uid, id, words, today }) =>
      saveRecurring(uid, id, { ...lunch, note: words, every: 'month', dayOfMonth: 1, weekday: null, startsOn: today }),
  }),
]
