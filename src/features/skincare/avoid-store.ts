import { cutText, wordsOrNull } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne } from '@/core/data/writes'
import type { SkinAvoidWord } from './records'

export const AVOID_MAX = 50
export const AVOID_WORD_MAX = 60
export const AVOID_NOTE_MAX = 200

const COLUMNS = ['id', 'word', 'note'] as const

// Asked with options, `localeCompare()` makes one for each two words: a phone takes seconds for a list.
const letters = new Intl.Collator(undefined, { sensitivity: 'base' })

/** By their letters, whatever their case. */
export const sorted = (words: readonly SkinAvoidWord[]): SkinAvoidWord[] =>
  [...words].sort((a, b) => letters.compare(a.word, b.word))

const cleaned = (text: string | null, length: number) => cutText((text ?? '').trim(), length).trim()

export async function loadAvoid(uid: string): Promise<Answer<SkinAvoidWord[]>> {
  const rows = await ask(
    backend.from('skin_avoid').select('id, word, note').eq('user_id', uid).order('word').limit(200),
  )
  return mapAnswer(rows, sorted)
}

/** The list as all screens share it. */
export const useAvoid = (uid: string) =>
  useLoad(`skin-avoid:${uid}`, () => loadAvoid(uid), ['skin_avoid'], 'skin-avoid')

export function addAvoid(uid: string, { id, word, note }: SkinAvoidWord): Promise<Answer<SkinAvoidWord>> {
  const row = { id, user_id: uid, word: cleaned(word, AVOID_WORD_MAX), note: cleaned(note, AVOID_NOTE_MAX) || null }
  return addOnce('skin_avoid', row, {
    tells: ['word', 'note'],
    back: COLUMNS,
  })
}

type Noted = { note?: string | null }
const noteOf = ({ note }: Noted) => ({ note: wordsOrNull(note, AVOID_NOTE_MAX) })

/** Changes the note over the one that was `seen`. */
export const changeAvoidNote = (id: string, note: string, seen: Noted[]): Promise<Answer<SkinAvoidWord>> =>
  writeOver('skin_avoid', id, noteOf({ note }), { seen: seen.map(noteOf), back: COLUMNS })

export const removeAvoid = (id: string): Promise<Answer<boolean>> => deleteOne('skin_avoid', id)
