import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce, deleteOne } from '@/core/data/writes'
import type { NoteMood } from '../item-rules'

/** A thought on a thing, of the day that it is about. */
export type LibraryNote = {
  id: string
  item_id: string
  local_date: string
  mood: NoteMood | null
  body: string
  created_at: string
}

export const NOTE_MAX = 4000

const COLUMNS = ['id', 'item_id', 'local_date', 'mood', 'body', 'created_at'] as const

const notes = () => backend.from('library_notes').select(COLUMNS.join())

/** The latest day first. */
export const loadItemNotes = (itemId: string): Promise<Answer<LibraryNote[]>> =>
  ask(
    notes()
      .eq('item_id', itemId)
      .order('local_date', { ascending: false })
      .order('created_at', { ascending: false })
      .overrideTypes<LibraryNote[], { merge: false }>(),
  )

/** Those written last, on all shelves. */
export const loadMyNotes = (uid: string, limit = 30): Promise<Answer<LibraryNote[]>> =>
  ask(
    notes()
      .eq('user_id', uid)
      .order('created_at', { ascending: false })
      .limit(limit)
      .overrideTypes<LibraryNote[], { merge: false }>(),
  )

/** Its id is kept with the form: after a lost answer it is still one thought. */
export async function addNote(uid: string, note: Omit<LibraryNote, 'created_at'>): Promise<Answer<LibraryNote>> {
  const row = { ...note, user_id: uid, body: cutText(note.body.trim(), NOTE_MAX) }
  const added = await addOnce('library_notes', row, {
    tells: ['item_id', 'local_date', 'mood', 'body'],
    back: COLUMNS,
  })
  return mapAnswer(added, (stored) => stored as LibraryNote)
}

export const deleteNote = (id: string): Promise<Answer<boolean>> => deleteOne('library_notes', id)
