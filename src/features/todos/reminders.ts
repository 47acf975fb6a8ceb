import { justLoaded } from '@/core/data/loads'
import { isoDay } from '@/core/days'
import { endNudge, layNudges, type NudgeWish } from '@/features/notifications/nudges'
import { type DueReminder, REMINDER_PREFIX, reminderBody, reminderInstants } from './reminder-rules'
import { loadRoutineTimes } from './routine-times'
import type { Todo } from './todo-rules'
import { COPY } from './todo-texts'
import { loadOpenTodos, openTodosKey } from './todos-store'

/** What the reminders were last laid by. */
let laidBy = '[]'
export const isLaidBy = (marks: string) => marks === laidBy
export const marksOf = (todos: readonly Todo[]) =>
  JSON.stringify(
    todos.flatMap((todo) =>
      todo.remind && todo.status === 'open' ? [[todo.id, todo.title, todo.dueOn, todo.dueTime]] : [],
    ),
  )

const wishOf = ({ todo, at }: DueReminder): NudgeWish => ({
  kind: 'todo',
  own: true,
  key: `${REMINDER_PREFIX}${todo.id}`,
  at,
  content: {
    title: COPY.reminderTitle,
    body: reminderBody(todo.title),
    // A week step stands on Today, never on the list.
    data: { url: todo.linkKind === 'week_step' ? '/' : '/todo' },
  },
})

/** Of one that was just stored, at once: the phone may be put away before all others are laid anew. */
export function layTodoReminder(todo: Todo): Promise<number> {
  const key = `${REMINDER_PREFIX}${todo.id}`
  if (todo.status !== 'open' && todo.dueOn) void endNudge(key, todo.dueOn)
  return layNudges(key, reminderInstants([todo], new Date(), null).map(wishOf))
}

/**
 * Lays the reminders of a person's to-dos as these are stored now, and takes back all others. It follows every write to
 * them by itself. While they can't be read, what is laid stays. For nobody it takes them all away.
 */
export const syncTodoReminders = (uid: string, read?: Todo[]): Promise<number> =>
  layNudges(REMINDER_PREFIX, async () => {
    if (!uid) return []
    const todos = read
      ? { state: 'ready' as const, value: read }
      : await justLoaded(openTodosKey(uid), () => loadOpenTodos(uid, false))
    if (todos.state !== 'ready') return todos.state === 'missing' ? [] : null
    laidBy = marksOf(todos.value)
    const now = new Date()
    // Most people's lists remind of nothing, and nothing need be known of their routines.
    if (reminderInstants(todos.value, now, null).length === 0) return []
    const routines = await loadRoutineTimes(uid, isoDay(now))
    return reminderInstants(todos.value, now, routines).map(wishOf)
  })
