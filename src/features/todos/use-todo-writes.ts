import { useRef, useState } from 'react'
import { isoDay } from '@/core/days'
import { success, tap, warn } from '@/ui/haptics'
import { askLinkedKept } from './linked-kept'
import type { Todo } from './todo-rules'
import { setTodoDone, type TodoWriteResult } from './todos-store'

/**
 * What presses on to-dos write, one at a time for each. Until the answer `shown` tells how a to-do looks on the screen, and
 * `refused` which one's write failed, for a word beside it.
 */
export function useTodoWrites(uid: string, written: (todo: Todo) => void) {
  const [ahead, setAhead] = useState<Readonly<Record<string, Todo>>>({})
  const [refused, setRefused] = useState<{ id: string; text: string } | null>(null)
  const running = useRef(new Set<string>())

  /** Answers whether it was written. */
  async function write(todo: Todo, save: () => Promise<TodoWriteResult>, looks = todo): Promise<boolean> {
    const { id } = todo
    if (running.current.has(id)) return false
    running.current.add(id)
    tap()
    setRefused(null)
    setAhead((now) => ({ ...now, [id]: looks }))
    const answer = await save()
    if (answer.ok) written(answer.todo)
    else {
      setRefused({ id, text: answer.message })
      warn()
    }
    setAhead((now) => Object.fromEntries(Object.entries(now).filter(([other]) => other !== id)))
    running.current.delete(id)
    return answer.ok
  }

  /** Ticks one, or opens it again. */
  async function tick(todo: Todo): Promise<boolean> {
    const now = new Date()
    const done = todo.status !== 'done'
    const looks: Todo = done
      ? { ...todo, status: 'done', doneAt: now.toISOString(), doneOn: isoDay(now) }
      : { ...todo, status: 'open', doneAt: null, doneOn: null }
    const saved = await write(todo, () => setTodoDone(todo.id, done), looks)
    if (!saved || !done) return saved
    success()
    const { linkKind: kind, linkId: id } = todo
    if (id && (kind === 'habit' || kind === 'week_step')) void askLinkedKept(uid, { kind, id, date: isoDay(now) })
    return true
  }

  return {
    shown: (todo: Todo): Todo => ahead[todo.id] ?? todo,
    isWriting: (id: string): boolean => id in ahead,
    refused,
    write,
    tick,
  }
}
