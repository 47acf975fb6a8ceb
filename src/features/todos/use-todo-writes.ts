import { useNavigation } from 'expo-router'
import { useRef } from 'react'
import { isoDay } from '@/core/days'
import { success, tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { askLinkedKept } from './linked-kept'
import type { Todo } from './todo-rules'
import { setTodoDone, type TodoWriteResult } from './todos-store'

type Press = { todo: Todo; save: () => Promise<TodoWriteResult> }

/**
 * What presses on to-dos write, one at a time for each: of several the last one counts. Until the answer `shown` tells how a
 * to-do looks on the screen, and `errorOf` why its own last write failed. Each place that shows to-dos is told what was `written`.
 */
export function useTodoWrites(uid: string, written: (todo: Todo) => void) {
  const rows = useLastPress<Press | null>('todos', { stored: (_id, press) => press && written(press.todo) })
  const screen = useNavigation()
  /** Ticked here, and not opened again since. */
  const ticked = useRef(new Set<string>())

  /** Answers what was stored last; `todo` is how it looks until then. */
  function press(todo: Todo, save: Press['save']) {
    tap()
    const pressed: Press = { todo, save }
    return rows.press(todo.id, null, pressed, async (next) => {
      const one = next ?? pressed
      const answer = await one.save()
      if (!answer.ok) return answer.message
      one.todo = answer.todo
      return true
    })
  }

  /** Answers whether it was written. */
  const write = async (todo: Todo, save: Press['save']): Promise<boolean> => (await press(todo, save))?.save === save

  /** Ticks one, or opens it again. Answers whether that is how it stands in the end. */
  async function tick(todo: Todo): Promise<boolean> {
    const now = new Date()
    const done = todo.status !== 'done'
    if (done) ticked.current.add(todo.id)
    else ticked.current.delete(todo.id)
    const looks: Todo = done
      ? { ...todo, status: 'done', doneAt: now.toISOString(), doneOn: isoDay(now) }
      : { ...todo, status: 'open', doneAt: null, doneOn: null }
    const stored = await press(looks, () => setTodoDone(todo.id, done))
    if (stored?.todo.status !== looks.status) return false
    if (!done) return true
    success()
    const { linkKind: kind, linkId: id } = todo
    const isStill = () => screen.isFocused() && ticked.current.has(todo.id)
    if (id && (kind === 'habit' || kind === 'week_step')) {
      void askLinkedKept(uid, { kind, id, date: isoDay(now), isStill })
    }
    return true
  }

  return {
    shown: (todo: Todo): Todo => rows.shown(todo.id, null)?.todo ?? todo,
    isWriting: (id: string): boolean => rows.shown(id, null) !== null,
    errorOf: rows.errorOf,
    write,
    tick,
    /** Its tick is being taken back from elsewhere. */
    untick: (id: string) => ticked.current.delete(id),
  }
}
