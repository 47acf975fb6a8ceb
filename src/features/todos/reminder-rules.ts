import { cutSigns } from '@/core/cut-text'
import { DAY_MS, isoDay } from '@/core/days'
import { atLocal, cleanTitle, type Todo, type TodoDue, timeWords } from './todo-rules'
import { COPY } from './todo-texts'

/** So many days ahead reminders are laid. */
export const REMIND_DAYS = 14
/** So many are laid at most, and with so many waiting no new one is offered. */
export const MAX_REMINDERS = 20
/** A routine's reminder this near stands for the to-do's own. */
const ROUTINE_GAP_MIN = 60
const REMINDER_BODY_MAX = 100
export const REMINDER_PREFIX = 'todo:'

/** When a routine reminds: the instant in milliseconds, and the time that it is set to. */
export type RoutineTime = { at: number; time: string }
export type DueReminder = { todo: Todo; at: Date }

const momentOf = (todo: Todo): Date | null =>
  todo.status === 'open' && todo.remind ? atLocal(todo.dueOn, todo.dueTime) : null

/** The routine's reminder that is nearest to an instant, where one that is still to come is near enough. */
export function routineNear(at: Date, routines: readonly RoutineTime[] | null, now: Date): RoutineTime | null {
  const away = (routine: RoutineTime) => Math.abs(routine.at - at.getTime())
  return (routines ?? [])
    .filter((routine) => routine.at > now.getTime() && away(routine) <= ROUTINE_GAP_MIN * 60_000)
    .reduce<RoutineTime | null>((best, next) => (best && away(best) <= away(next) ? best : next), null)
}

/** The routine's reminder that comes instead of the to-do's own. */
export function routineCovering(todo: Todo, routines: readonly RoutineTime[] | null, now: Date): RoutineTime | null {
  const at = momentOf(todo)
  return at && routineNear(at, routines, now)
}

/** The reminders that are to be laid, earliest first. */
export function reminderInstants(
  todos: readonly Todo[],
  now: Date,
  routines: readonly RoutineTime[] | null,
): DueReminder[] {
  const until = now.getTime() + REMIND_DAYS * DAY_MS
  return todos
    .flatMap((todo) => {
      const at = momentOf(todo)
      return at && at > now && at.getTime() <= until && !routineNear(at, routines, now) ? [{ todo, at }] : []
    })
    .sort((a, b) => a.at.getTime() - b.at.getTime())
    .slice(0, MAX_REMINDERS)
}

/** How many reminders are still to come, however far off, without that of the to-do which is being edited. */
export const remindersWaiting = (todos: readonly Todo[], now: Date, exceptId?: string): number =>
  todos.filter((todo) => todo.id !== exceptId && (momentOf(todo) ?? now) > now).length

/** Why a new reminder would never come; null where it can. */
export function remindRefusal({ dueOn, dueTime }: Pick<TodoDue, 'dueOn' | 'dueTime'>, now: Date, isFull: boolean) {
  const at = atLocal(dueOn, dueTime)
  if (at && at <= now) return dueOn === isoDay(now) ? COPY.passedToday : COPY.passed
  return at && isFull ? COPY.twentyWaiting : null
}

export const reminderBody = (title: string): string => cutSigns(cleanTitle(title), REMINDER_BODY_MAX)

export function remindAround(time: string | null): string {
  const words = timeWords(time)
  return words ? `Remind me around ${words}` : COPY.remindMe
}

export const routineLine = (time: string): string => `Your routine already reminds you at ${timeWords(time) ?? time}.`
