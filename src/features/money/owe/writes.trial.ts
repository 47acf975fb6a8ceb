import { tried } from '@/core/data/write-trials'
import { addOwe } from './owe-store'

const words = { direction: 'lent', currency: 'PKR', note: null } as const

export default [
  tried('money_owe.person', {
    again: 'same',
    make: ({ uid, id, words: person, today }) =>
      addOwe(uid, id, { ...words, person, amountMinor: 50000, localDate: today }),
  }),
  tried('money_owe.amount_minor', {
    again: 'same',
    make: ({ uid, id, amount, today }) =>
      addOwe(uid, id, { ...words, person: 'Ali', amountMinor: amount, localDate: today }),
  }),
]
