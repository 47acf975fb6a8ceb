import type { DayItem } from '@/core/day/day-lines'
import { grouped } from '@/core/numbers'
import { wordsLabel } from './writing-rules'

export type WrittenPiece = {
  id: string
  title: string | null
  word_count: number
  created_at: string
  /** These are absent on an older server. */
  mood?: string | null
  hard_day?: boolean
  unsent?: boolean
}

type Worked = {
  piece_id: string
  words_added: number
  updated_at: string
  piece: {
    title: string | null
    local_date: string
    mood: string | null
    sealed: boolean
    unsent: boolean
    hard_day: boolean
  } | null
}

type SharedPiece = {
  piece_id: string
  circle_id: string
  shared_at: string
  piece: { title: string | null } | null
  member: { circle: { name: string | null } | null } | null
}

export type WritingRows = {
  writing_pieces?: WrittenPiece[]
  writing_piece_days?: Worked[]
  writing_piece_circles?: SharedPiece[]
}

const line = (id: string, piece: string, at: string, emoji: string, text: string): DayItem => ({
  id,
  kind: 'writing',
  at,
  emoji,
  text,
  href: `/write?id=${encodeURIComponent(piece)}`,
})

/** A piece as the day tells of it. What was written for nobody else keeps its title to itself. */
export function writtenLine({ id, title, word_count, created_at, mood, hard_day, unsent }: WrittenPiece): DayItem {
  const as = (emoji: string, text: string) => line(`writing:${id}`, id, created_at, emoji, text)
  if (unsent) return as('🕯️', 'Wrote a letter and kept it')
  if (hard_day) return { ...as('🌧️', 'Wrote it out'), mood }
  return {
    ...as('🖋️', title?.trim() ? `Wrote ${title.trim()}` : 'Wrote a new piece'),
    detail: word_count > 0 ? wordsLabel(word_count, grouped(word_count)) : null,
    mood,
  }
}

/** What was written on a day, then what was worked on, then what was shared. */
export function writingLines(day: string, rows: WritingRows): DayItem[] {
  const { writing_pieces: written = [], writing_piece_days: worked = [], writing_piece_circles: shared = [] } = rows
  return [
    ...written.map(writtenLine),
    ...worked.flatMap(({ piece_id, words_added, updated_at, piece }) => {
      if (!piece || piece.local_date === day || piece.sealed || piece.unsent || piece.hard_day) return []
      const text = `Worked on ${piece.title?.trim() || 'a piece'}`
      return {
        ...line(`writing_worked:${piece_id}:${day}`, piece_id, updated_at, '🖋️', text),
        detail: words_added > 0 ? `${wordsLabel(words_added, grouped(words_added))} that day` : null,
        mood: piece.mood,
      }
    }),
    ...shared.map(({ piece_id, circle_id, shared_at, piece, member }) => {
      const text = `Shared ${piece?.title?.trim() || 'a piece'} with ${member?.circle?.name || 'a circle'}`
      // No further piece: it counts on the day on which it was written.
      return {
        ...line(`writing_shared:${piece_id}:${circle_id}`, piece_id, shared_at, '🤝', text),
        uncounted: true as const,
      }
    }),
  ]
}
