import { normalizeDue, type Todo, type TodoDue } from '../todo-rules'

/** A to-do in its sheet, with what isn't saved yet. */
export type TodoEdit = TodoDue & {
  title: string
  note: string
  /** The to-do as it was saved: a draft made from other words is out of date. */
  base: string
}

export function editFrom({ title, note, dueOn, dueTime, remind }: Todo): TodoEdit {
  const words = { title, note: note ?? '', dueOn, dueTime, remind }
  return { ...words, base: JSON.stringify(Object.values(words)) }
}

/** Without a day there is no time, and without a time no reminder. */
export const edited = (edit: TodoEdit, part: Partial<TodoEdit>): TodoEdit => {
  const next = { ...edit, ...part }
  return { ...next, ...normalizeDue(next) }
}
