import { useNavigation } from 'expo-router'
import { useRef } from 'react'
import { isoDay } from '@/core/days'
import { fieldInUse } from '@/platform/keyboard'
import { success, tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { askLinkedKept } from './linked-kept'
import { layTodoReminder } from './reminders'
import type { Todo } from './todo-rules'
import { setTodoDone, type TodoWriteResult } from './todos-store'

type Press = {
  /** How it looks, and once it is stored how it is. */
  todo: Todo
  save: () => Promise<TodoWriteResult>
  /** Follows where this is what is stored in the end. */
  after: (() => void) | undefined
}

/**
 * What presses on to-dos write, one at a time for each: of several the last one counts. Until the answer `shown` tells how a
 * to-do looks on the screen, and `errorOf` why its own last write failed. Each place that shows to-dos is told what was `written`.
 */
export function useTodoWrites(uid: string, written: (todo: Todo) => void) {
  const rows = useLastPress<Press | null>('todos', { stored: (_id, press) => press && written(press.todo) })
  const screen = useNavigation()
  /** Ticked here, and not opened again since. */
  const ticked = useRef(new Set<string>())

  /** `todo` is how it looks until the answer. Answers false where nothing was stored. */
  async function write(todo: Todo, save: Press['save'], after?: () => void): Promise<boolean> {
    tap()
    const pressed: Press = { todo, save, after }
    const stored = await rows.press(todo.id, null, pressed, async (next) => {
      const one = next ?? pressed
      const answer = await one.save()
      if (!answer.ok) return answer.message
      one.todo = answer.todo
      if (answer.todo.remind) void layTodoReminder(answer.todo)
      return true
    })
    // Whoever hears the end runs it for the last press, and two places may hear it.
    const follow = stored?.after
    if (stored) stored.after = undefined
    follow?.()
    return stored !== null
  }

  /** Ticks one, or opens it again. `after` follows a tick that stands in the end. Answers false where nothing was stored. */
  function tick(todo: Todo, after?: () => void): Promise<boolean> {
    const now = new Date()
    const done = todo.status !== 'done'
    if (done) ticked.current.add(todo.id)
    else ticked.current.delete(todo.id)
    const looks: Todo = done
      ? { ...todo, status: 'done', doneAt: now.toISOString(), doneOn: isoDay(now) }
      : { ...todo, status: 'open', doneAt: null, doneOn: null }
    const field = fieldInUse()
    const follow = () => {
      success()
      after?.()
      const { linkKind: kind, linkId: id } = todo
      const isStill = () => screen.isFocused() && ticked.current.has(todo.id)
      const isWriting = () => ![null, field].includes(fieldInUse() ?? null)
      if (id && (kind === 'habit' || kind === 'week_step')) {
        void askLinkedKept(uid, { kind, id, date: isoDay(now), isStill, isWriting })
      }
    }
    return write(looks, () => setTodoDone(todo.id, done), done ? follow : undefined)
  }

  return {
    /** A list that was read on an earlier visit (`load.readBefore`) doesn't know what was ticked elsewhere since. */
    shown: (todo: Todo, readBefore: string | null = null): Todo => {
      const waiting = rows.shown(todo.id, null)?.todo
      if (waiting) return waiting
      const { status, doneAt, doneOn } = rows.shown(todo.id, null, readBefore)?.todo ?? todo
      return { ...todo, status, doneAt, doneOn }
    },
    isWriting: (id: string): boolean => rows.shown(id, null) !== null,
    errorOf: rows.errorOf,
    say: rows.say,
    write,
    tick,
  }
}
