import { type People, tried } from '@/core/data/write-trials'
import { uuidv4 } from '@/core/ids'
import { addItem, changeNote } from './items-store'
import { addNote } from './lines/notes-store'
import { addQuote } from './lines/quotes-store'

async function aBook({ me }: People) {
  const id = uuidv4()
  await me.client.from('library_items').insert({ id, niche: 'books', title: 'Dune' })
  return id
}

export default [
  tried('library_items.note', {
    make: ({ uid, id, words, today }) =>
      addItem(uid, { niche: 'books', title: 'Dune', status: 'planned', note: words }, { id, today }),
    change: ({ row, words, seen }) => changeNote(row.id, words, seen as { note: string | null }[]),
    meanwhile: 'both',
    beside: { rating: 4 },
  }),
  tried('library_quotes.body', {
    before: aBook,
    make: ({ at, uid, id, words, today }) =>
      addQuote(uid, { id, item_id: at, body: words, location: 'p. 12', mood: null, local_date: today }),
  }),
  tried('library_notes.body', {
    before: aBook,
    make: ({ at, uid, id, words, today }) =>
      addNote(uid, { id, item_id: at, body: words, mood: 'calm', local_date: today }),
  }),
]
