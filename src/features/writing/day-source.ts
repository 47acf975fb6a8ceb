import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'
import { type WritingRows, writingLines } from './day-line-rules'

/** What was written on a day, worked on and shared. */
export default {
  key: 'writing',
  kind: 'writing',
  page: '/writing',
  rows: {
    writing_pieces: {
      columns: [
        'id, title, word_count, created_at, mood, hard_day, unsent',
        'id, title, word_count, created_at, mood',
        'id, title, word_count, created_at',
      ],
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
    writing_piece_days: {
      columns:
        'piece_id, words_added, updated_at, piece:writing_pieces(title, local_date, mood, sealed, unsent, hard_day)',
      where: (day) => [['local_date', 'eq', day]],
      order: 'updated_at',
    },
    writing_piece_circles: {
      owner: 'author_id',
      columns:
        'piece_id, circle_id, shared_at, piece:writing_pieces(title), member:circle_members(circle:circles(name))',
      where: (day) => {
        const { from, to } = dayWindow(day)
        return [
          ['shared_at', 'gte', from],
          ['shared_at', 'lt', to],
        ]
      },
      order: 'shared_at',
    },
  },
  lines: (rows: WritingRows, day) => writingLines(day, rows),
} satisfies DaySource
