import { openChanges } from '@/core/data/row-changes'
import { heldUnder, heldWhile } from '@/core/data/use-held'
import type { Todo } from '../todo-rules'
import { todoDraftKey } from '../todos-store'
import { editFrom, type TodoEdit } from './edit-rules'

/** It gets another day now: one that was chosen in its sheet before, and not saved, is over. Its words stay. */
export function forgetDay(uid: string, todo: Todo): Promise<void> {
  const key = todoDraftKey.edit(uid, todo.id)
  const stored = editFrom(todo)
  const form = heldUnder<ReturnType<typeof openChanges<TodoEdit>>>(key) ?? openChanges(key, stored)
  return heldWhile(key, form, async () => {
    await form.open()
    const { dueOn, dueTime, remind } = stored
    form.settle({ dueOn, dueTime, remind })
    await form.keep()
  })
}
