import type { DaySource } from '@/core/day/day-source'
import { dayLine, timeWords } from './todo-rules'

type DoneTodo = { id: string; title: string; due_time: string | null; done_at: string | null }

/** The to-dos that were done on a day. */
export default {
  key: 'todo',
  kind: 'todo',
  page: '/todo',
  rows: {
    todos: {
      columns: 'id, title, due_time, done_at',
      where: (day) => [
        ['status', 'eq', 'done'],
        ['done_on', 'eq', day],
      ],
      order: 'done_at',
    },
  },
  lines: ({ todos = [] }: { todos?: DoneTodo[] }) =>
    todos.flatMap(({ id, title, due_time, done_at }) => {
      const text = dayLine(title)
      if (!text) return []
      const detail = timeWords(due_time)
      return {
        id: `todo:${id}`,
        kind: 'todo' as const,
        at: done_at,
        emoji: '✅',
        text,
        detail,
        href: '/todo',
        uncounted: true,
      }
    }),
} satisfies DaySource
