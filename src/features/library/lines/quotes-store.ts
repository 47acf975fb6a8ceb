import { cutText, oneLine } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { addOnce, deleteOne } from '@/core/data/writes'
import type { NoteMood } from '../item-rules'

/** A line kept word for word from a thing on one's shelves. */
export type LibraryQuote = {
  id: string
  item_id: string
  body: string
  /** A page, a chapter or a time. */
  location: string | null
  local_date: string
  mood: NoteMood | null
  created_at: string
}

export const QUOTE_MAX = 1000
export const QUOTE_PLACE_MAX = 80

const COLUMNS = ['id', 'item_id', 'body', 'location', 'local_date', 'mood', 'created_at'] as const

const newestFirst = () =>
  backend.from('library_quotes').select(COLUMNS.join()).order('created_at', { ascending: false })

export const loadItemQuotes = (itemId: string): Promise<Answer<LibraryQuote[]>> =>
  ask(newestFirst().eq('item_id', itemId).overrideTypes<LibraryQuote[], { merge: false }>())

/** All of them, the newest first: a search that knew only some would deny the others. */
export const loadMyQuotes = (uid: string): Promise<Answer<LibraryQuote[]>> =>
  askAll((from, to) =>
    newestFirst().eq('user_id', uid).order('id').range(from, to).overrideTypes<LibraryQuote[], { merge: false }>(),
  )

type NewQuote = Pick<LibraryQuote, 'id' | 'item_id' | 'body' | 'location' | 'mood' | 'local_date'>

/** Its id is kept with the form: after a lost answer it is still one line. */
export async function addQuote(uid: string, quote: NewQuote): Promise<Answer<LibraryQuote>> {
  const row = {
    ...quote,
    user_id: uid,
    body: cutText(quote.body.trim(), QUOTE_MAX),
    location: cutText(quote.location?.trim() ?? '', QUOTE_PLACE_MAX) || null,
  }
  const added = await addOnce('library_quotes', row, {
    tells: ['item_id', 'body', 'location', 'mood'],
    back: COLUMNS,
  })
  return mapAnswer(added, (stored) => stored as LibraryQuote)
}

export const deleteQuote = (id: string): Promise<Answer<boolean>> => deleteOne('library_quotes', id)

/** Its beginning, on one line. */
export const quotePreview = (text: string, length = 90): string => cutText(oneLine(text), length)
