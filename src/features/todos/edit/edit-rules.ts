import { normalizeDue, type Todo, type TodoDue } from '../todo-rules'

/** A to-do in its sheet. */
export type TodoEdit = TodoDue & { title: string; note: string }

export const editFrom = ({ title, note, dueOn, dueTime, remind }: Todo): TodoEdit => ({
  title,
  note: note ?? '',
  dueOn,
  dueTime,
  remind,
})

/** Without a day there is no time, and without a time no reminder. */
export const edited = (edit: TodoEdit, part: Partial<TodoEdit>): TodoEdit => {
  const next = { ...edit, ...part }
  return { ...next, ...normalizeDue(next) }
}
