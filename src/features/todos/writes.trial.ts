import { tried } from '@/core/data/write-trials'
import { addTodo, saveTodo } from './todos-store'

const noDay = { dueOn: null, dueTime: null, remind: false }

export default [
  tried('todos.title', {
    make: ({ uid, id, words }) => addTodo(uid, { id, title: words }),
    change: ({ row, words, seen }) => {
      const begun = { title: row.title, note: row.note, ...noDay }
      return saveTodo(row.id, { ...begun, title: words }, [begun, ...(seen as { title: string }[])])
    },
    beside: { note: 'The red one' },
  }),
]
