import { tried } from '@/core/data/write-trials'
import { addAvoid, changeAvoidNote } from './avoid-store'
import { saveAround, saveFeel } from './checkins-store'
import { addProduct, changeProduct, type ProductWords } from './products-store'

const serum: ProductWords = {
  name: 'Serum',
  brand: null,
  category: 'serum',
  actives: [],
  openedOn: null,
  paoMonths: null,
  expiresOn: null,
  patchStartedOn: null,
  patchStatus: null,
  note: null,
  toTry: false,
  ingredients: null,
}

export default [
  tried('skin_products.name', {
    make: ({ uid, id, words }) => addProduct(uid, id, { ...serum, name: words }),
    change: ({ row, words }) => changeProduct(row.id, { name: words }),
    beside: { ingredients: 'Aqua' },
  }),
  tried('skin_products.note', {
    again: 'same',
    make: ({ uid, id, words }) => addProduct(uid, id, { ...serum, note: words }),
  }),
  tried('skin_avoid.word', {
    make: ({ uid, id, words }) => addAvoid(uid, { id, word: words, note: null }),
  }),
  tried('skin_avoid.note', {
    again: 'same',
    make: ({ uid, id, words }) => addAvoid(uid, { id, word: 'parfum', note: words }),
    change: ({ row, words }) => changeAvoidNote(row.id, words),
  }),
  tried('skin_checkins.note', {
    again: 'same',
    make: async ({ uid, today, words }) => {
      const begun = await saveFeel(uid, today, 4)
      return begun.state === 'ready' ? saveAround(uid, today, { note: words }) : begun
    },
    change: ({ row, words }) => saveAround(row.user_id, row.local_date, { note: words }),
    beside: { tags: ['Dry'], feel: 2 },
  }),
]
