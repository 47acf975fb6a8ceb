import { isoDay, storedTime } from '@/core/days'
import { plainDigits } from '@/core/numbers'
import { readClock } from '@/core/read-clock'
import { askForReminders } from '@/features/notifications/nudges'
import { MAX_REMINDERS, remindersWaiting, remindRefusal, routineLine, routineNear } from './reminder-rules'
import { syncTodoReminders } from './reminders'
import { loadRoutineTimes } from './routine-times'
import { atLocal, type TodoLink } from './todo-rules'
import { COPY } from './todo-texts'
import { addTodo, loadOpenTodos } from './todos-store'

/** A typed "7:30" or "7 pm" as it is stored. Of "7" nobody knows which one it is. */
export function cleanTime(text: string): string | null {
  const at = /^\d+$/.test(plainDigits(text).trim()) ? null : readClock(text)
  return at && storedTime(at.hour, at.minute)
}

type Wish = { id: string; title: string; link: TodoLink; dueOn: string; dueTime: string | null }

/** Sets a reminder that will come; else answers why there is none, and leaves nothing behind. */
export async function setReminder(uid: string, wish: Wish): Promise<string | null> {
  const at = atLocal(wish.dueOn, wish.dueTime)
  const passed = remindRefusal(wish, new Date(), false)
  if (!at || passed) return passed ?? COPY.notSaved
  if (!(await askForReminders())) return COPY.notifOff
  const now = new Date()
  const [open, routines] = await Promise.all([loadOpenTodos(uid), loadRoutineTimes(uid, isoDay(now))])
  const routine = routineNear(at, routines, now)
  if (routine) return `${routineLine(routine.time)} Pick a time more than an hour before or after it.`
  // One whose answer got lost is this one.
  if (open.state === 'ready' && remindersWaiting(open.value, now, wish.id) >= MAX_REMINDERS) return COPY.twentyWaiting
  const added = await addTodo(uid, { ...wish, remind: true })
  if (!added.ok) return added.message
  await syncTodoReminders(uid)
  return null
}
