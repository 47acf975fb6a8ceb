import { useRef, useState } from 'react'
import { makeLastPress } from '@/core/data/last-press'
import { isoDay } from '@/core/days'
import { success, tap, warn } from '@/ui/haptics'
import { askLinkedKept } from './linked-kept'
import type { Todo } from './todo-rules'
import { setTodoDone, type TodoWriteResult } from './todos-store'

/**
 * What presses on to-dos write, one at a time for each: of several ticks the last one counts. Until the answer `shown` tells how a to-do looks on the screen, and
 * `refused` which one's write failed, for a word beside it.
 */
export function useTodoWrites(uid: string, written: (todo: Todo) => void) {
  const [ahead, setAhead] = useState<Readonly<Record<string, Todo>>>({})
  const [refused, setRefused] = useState<{ id: string; text: string } | null>(null)
  const running = useRef(new Map<string, 'tick' | 'write'>())
  const [press] = useState(() => makeLastPress<boolean>())

  const begin = (what: 'tick' | 'write', looks: Todo) => {
    running.current.set(looks.id, what)
    tap()
    setRefused(null)
    setAhead((now) => ({ ...now, [looks.id]: looks }))
  }
  const end = (id: string) => {
    setAhead((now) => Object.fromEntries(Object.entries(now).filter(([other]) => other !== id)))
    running.current.delete(id)
  }
  /** Answers whether it was written. */
  const take = (id: string, answer: TodoWriteResult): boolean => {
    if (answer.ok) written(answer.todo)
    else {
      setRefused({ id, text: answer.message })
      warn()
    }
    return answer.ok
  }

  /** Answers whether it was written. */
  async function write(todo: Todo, save: () => Promise<TodoWriteResult>): Promise<boolean> {
    if (running.current.has(todo.id)) return false
    begin('write', todo)
    const saved = take(todo.id, await save())
    end(todo.id)
    return saved
  }

  /** Ticks one, or opens it again. Answers whether that is how it stands in the end. */
  async function tick(todo: Todo): Promise<boolean> {
    if (running.current.get(todo.id) === 'write') return false
    const now = new Date()
    const done = todo.status !== 'done'
    const looks: Todo = done
      ? { ...todo, status: 'done', doneAt: now.toISOString(), doneOn: isoDay(now) }
      : { ...todo, status: 'open', doneAt: null, doneOn: null }
    begin('tick', looks)
    const stored = await press(todo.id, !done, done, async (next) => take(todo.id, await setTodoDone(todo.id, next)))
    if (stored === undefined) return false
    end(todo.id)
    if (stored !== done || !done) return stored === done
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
