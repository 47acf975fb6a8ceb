import { tried } from '@/core/data/write-trials'
import { addTodo, saveTodo } from './todos-store'

const noDay = { dueOn: null, dueTime: null, remind: false }

export default [
  tried('todos.title', {
    make: ({ uid, id, words }) => addTodo(uid, { id, title: words }),
    change: ({ row, words }) => saveTodo({ ...row, ...noDay }, { title: words, note: row.note, ...noDay }),
    beside: { note: 'The red one' },
  }),
]
