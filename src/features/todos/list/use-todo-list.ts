import { useCallback, useRef, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useNow, useToday } from '@/core/day/use-today'
import { isoDay } from '@/core/days'
import { useVisit } from '@/core/use-visit'
import { cancelNudgeKeys } from '@/features/notifications/nudges'
import { toast } from '@/ui/motion-kit'
import { forgetDay } from '../edit/kept-edit'
import { REMINDER_PREFIX } from '../reminder-rules'
import { layTodoReminder } from '../reminders'
import { loadRoutineTimes, ROUTINE_TABLES } from '../routine-times'
import { groupOf, type Todo, type TodoGroup } from '../todo-rules'
import { COPY } from '../todo-texts'
import { heavyToday, letGo, loadTodos, moveToToday, undoLetGo } from '../todos-store'
import { useTodoReminders } from '../use-todo-reminders'
import { useTodoWrites } from '../use-todo-writes'

/** Often enough to tell which routine's reminder has come. */
const FIVE_MINUTES = 300_000
const NO_PINS: ReadonlyMap<string, TodoGroup> = new Map()

/** What can't be told is a load that failed: what was told before stays. */
async function told<T>(answer: Promise<T | null>): Promise<T> {
  const value = await answer
  if (value === null) throw new Error('It could not be told')
  return value
}

/** The list with what it is shown by, and all that is done on it. */
export function useTodoList(uid: string) {
  const today = useToday()
  const now = useNow(FIVE_MINUTES)
  // Its key holds no day: at midnight the list stays, and its groups are the new day's.
  const load = useLoad(uid ? `todos:${uid}` : null, () => loadTodos(uid, isoDay(new Date())), ['todos'], 'todos')
  const heavy = useLoad(
    uid ? `todos-heavy:${uid}:${today}` : null,
    async () => ({ day: today, heavy: await told(heavyToday(uid, today)) }),
    ['journal_entries'],
    'todos-heavy',
  )
  const routines = useLoad(
    uid ? `todos-routines:${uid}:${today}` : null,
    () => told(loadRoutineTimes(uid, today)),
    ROUTINE_TABLES,
  )
  // One that was just ticked stays where it was, until the next visit or day.
  const [pinned, setPinned] = useState({ day: today, groups: NO_PINS })
  const pinsOf = ({ day, groups }: typeof pinned) => (day === today ? groups : NO_PINS)
  const pins = pinsOf(pinned)
  const changePins = (change: (groups: Map<string, TodoGroup>) => unknown) =>
    setPinned((now) => {
      const groups = new Map(pinsOf(now))
      change(groups)
      return { day: today, groups }
    })
  const unpin = (id: string) => changePins((groups) => groups.delete(id))
  useVisit(useCallback(() => setPinned((now) => ({ ...now, groups: NO_PINS })), []))

  const stored = load.data?.state === 'ready' ? load.data.value : []
  useTodoReminders(uid, load.fresh ? stored : null)
  const change = (update: (todos: Todo[]) => Todo[]) => load.change((now) => withValue(now, update))

  /** Shows a to-do as it is stored now, one that is new as well. Its reminder follows by itself. */
  const written = (todo: Todo) =>
    change((todos) =>
      todos.some(({ id }) => id === todo.id)
        ? todos.map((other) => (other.id === todo.id ? todo : other))
        : [...todos, todo],
    )
  const writes = useTodoWrites(uid, written)
  /** What the note of each tick takes back. */
  const undone = useRef(new Map<string, () => unknown>())

  const takeOut = (id: string) => change((todos) => todos.filter((todo) => todo.id !== id))

  /** What fails the note says, and not the row as well. */
  const takeBack = (id: string, press: () => Promise<boolean>) => async () => {
    if (await press()) return
    writes.say(id, null)
    throw new Error('It was not taken back')
  }

  return {
    uid,
    today,
    now,
    load: {
      ...load,
      refresh: () => {
        changePins((groups) => groups.clear())
        return load.refresh()
      },
    },
    /** The server has no to-dos yet. */
    missing: load.data?.state === 'missing',
    todos: stored.map((todo) => writes.shown(todo, load.readBefore)),
    pins,
    showsEarlier: heavy.data?.day === today && !heavy.data.heavy,
    routines: routines.data,
    errorOf: writes.errorOf,
    isWriting: writes.isWriting,
    written,
    /** After an edit: it stands where it belongs now, unless it was ticked meanwhile. */
    edited: (todo: Todo) => {
      if (!writes.isWriting(todo.id)) unpin(todo.id)
      written(todo)
      void layTodoReminder(todo)
    },
    deleted: (id: string) => {
      takeOut(id)
      void cancelNudgeKeys(`${REMINDER_PREFIX}${id}`)
    },

    tick(todo: Todo) {
      const group = pins.get(todo.id) ?? groupOf(todo, today)
      if (group) changePins((groups) => groups.set(todo.id, group))
      const before = undone.current.get(todo.id)
      if (before) toast.end(before)
      const undo = takeBack(todo.id, () => writes.tick({ ...todo, status: 'done' }))
      void writes.tick(todo, () => {
        undone.current.set(todo.id, undo)
        toast.show({ text: COPY.doneToast, undo })
      })
    },
    moveToToday(todo: Todo) {
      unpin(todo.id)
      void forgetDay(uid, todo)
      const moved = { ...todo, dueOn: today, dueTime: null, remind: false }
      void writes.write(moved, () => moveToToday(todo, today))
    },
    letGo(todo: Todo) {
      const undo = takeBack(todo.id, async () => {
        const open: Todo = { ...todo, status: 'open' }
        // The list has been read without it since.
        written(open)
        const isBack = await writes.write(open, () => undoLetGo(todo.id))
        if (!isBack) takeOut(todo.id)
        return isBack
      })
      void writes.write(
        todo,
        () => letGo(todo.id, today),
        () => {
          unpin(todo.id)
          toast.show({ text: COPY.letGoToast, undo })
        },
      )
    },
  }
}

export type TodoList = ReturnType<typeof useTodoList>
