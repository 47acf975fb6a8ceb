import { useEffect, useEffectEvent } from 'react'
import { whenAtRest } from '@/core/data/at-rest'
import { isLaidBy, marksOf, syncTodoReminders } from './reminders'
import type { Todo } from './todo-rules'

/** For a screen that has read all open to-dos: what came from another phone, or was done there, may remind otherwise by now. */
export function useTodoReminders(uid: string, todos: Todo[] | null) {
  const marks = todos && marksOf(todos)
  const sync = useEffectEvent(() => void (todos && syncTodoReminders(uid, todos)))
  useEffect(() => {
    if (marks !== null && !isLaidBy(marks)) return whenAtRest(() => sync())
  }, [marks])
}
