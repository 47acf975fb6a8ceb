import { tried } from '@/core/data/write-trials'
import { addAvoid, changeAvoidNote } from './avoid-store'
import { saveFeel, saveLine } from './checkins-store'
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

const notesOf = (seen: { note?: string | null }[]) => seen.map(({ note = null }) => note)

export default [
  tried('skin_products.name', {
    make: ({ uid, id, words }) => addProduct(uid, id, { ...serum, name: words }),
    change: ({ row, words, seen }) => changeProduct(row.id, { name: words }, seen),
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
    change: ({ row, words, seen }) => changeAvoidNote(row.id, words, seen),
  }),
  tried('skin_checkins.note', {
    again: 'same',
    make: async ({ uid, today, words, seen }) => {
      const begun = await saveFeel(uid, today, 4)
      return begun.state === 'ready' ? saveLine(uid, today, words, notesOf(seen)) : begun
    },
    change: ({ row, words, seen }) => saveLine(row.user_id, row.local_date, words, notesOf(seen)),
    meanwhile: 'both',
    beside: { tags: ['Dry'], feel: 2 },
  }),
]
