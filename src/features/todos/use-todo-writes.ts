import { useNavigation } from 'expo-router'
import { useRef, useState } from 'react'
import { isoDay } from '@/core/days'
import { success, tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { askLinkedKept } from './linked-kept'
import type { Todo } from './todo-rules'
import { setTodoDone, type TodoWriteResult } from './todos-store'

/**
 * What presses on to-dos write, one at a time for each: of several ticks the last one counts. Until the answer `shown` tells how
 * a to-do looks on the screen, and `errorOf` why its own last write failed.
 */
export function useTodoWrites(uid: string, written: (todo: Todo) => void) {
  const [ahead, setAhead] = useState<Readonly<Record<string, Todo>>>({})
  const running = useRef(new Map<string, 'tick' | 'write'>())
  const rows = useLastPress<boolean>('todos')
  const screen = useNavigation()
  /** Ticked here, and not opened again since. */
  const ticked = useRef(new Set<string>())

  const begin = (what: 'tick' | 'write', looks: Todo) => {
    running.current.set(looks.id, what)
    tap()
    setAhead((now) => ({ ...now, [looks.id]: looks }))
  }
  const end = (id: string) => {
    setAhead((now) => Object.fromEntries(Object.entries(now).filter(([other]) => other !== id)))
    running.current.delete(id)
  }
  /** Answers why it wasn't written. */
  const take = (answer: TodoWriteResult): true | string => {
    if (!answer.ok) return answer.message
    written(answer.todo)
    return true
  }

  /** Answers whether it was written. */
  async function write(todo: Todo, save: () => Promise<TodoWriteResult>): Promise<boolean> {
    if (running.current.has(todo.id)) return false
    begin('write', todo)
    rows.say(todo.id, null)
    const saved = take(await save())
    if (saved !== true) rows.say(todo.id, saved)
    end(todo.id)
    return saved === true
  }

  /** Ticks one, or opens it again. Answers whether that is how it stands in the end. */
  async function tick(todo: Todo): Promise<boolean> {
    if (running.current.get(todo.id) === 'write') return false
    const now = new Date()
    const done = todo.status !== 'done'
    if (done) ticked.current.add(todo.id)
    else ticked.current.delete(todo.id)
    const looks: Todo = done
      ? { ...todo, status: 'done', doneAt: now.toISOString(), doneOn: isoDay(now) }
      : { ...todo, status: 'open', doneAt: null, doneOn: null }
    begin('tick', looks)
    const stored = await rows.press(todo.id, !done, done, async (next) => take(await setTodoDone(todo.id, next)))
    if (stored === undefined) return false
    end(todo.id)
    if (stored !== done || !done) return stored === done
    success()
    const { linkKind: kind, linkId: id } = todo
    const isStill = () => screen.isFocused() && ticked.current.has(todo.id)
    if (id && (kind === 'habit' || kind === 'week_step')) {
      void askLinkedKept(uid, { kind, id, date: isoDay(now), isStill })
    }
    return true
  }

  return {
    shown: (todo: Todo): Todo => ahead[todo.id] ?? todo,
    isWriting: (id: string): boolean => id in ahead,
    errorOf: rows.errorOf,
    write,
    tick,
    /** Its tick is being taken back from elsewhere. */
    untick: (id: string) => ticked.current.delete(id),
  }
}
