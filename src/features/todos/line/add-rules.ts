import { parseDay } from '@/core/days'
import { normalizeDue, type TodoDue } from '../todo-rules'
import { type ParsedTodo, parseTodo, type Skips, type TodoChip } from './parse-todo'

/** What is typed into the add line, with what was chosen beside it. Absent choices follow the words. */
export type TodoAddLine = Required<Skips> & {
  title: string
  /** "Keep it here" was the answer to the hint about a bill. */
  billKept: boolean
  /** Null: no day. */
  dueOn?: string | null
  /** Null: no time. */
  dueTime?: string | null
  remind?: boolean
}

export const EMPTY_LINE: TodoAddLine = { title: '', skipDate: false, skipTime: false, billKept: false }

export type AddReading = TodoDue & {
  words: ParsedTodo
  /** The chips of what the words alone decide. */
  dayChip: TodoChip | null
  timeChip: TodoChip | null
}

/** What would be added now. */
export function readAdd(line: TodoAddLine, now: Date, today: string): AddReading {
  const words = parseTodo(line.title, now, line)
  // One that was chosen yesterday and never added is for today.
  const chosen = parseDay(line.dueOn)
  const dueOn = line.dueOn === undefined ? words.dueDate : chosen && chosen < today ? today : chosen
  const dueTime = line.dueTime === undefined ? words.dueTime : line.dueTime
  const remind = line.remind ?? (line.dueTime === undefined && words.remind)
  const due = normalizeDue({ dueOn, dueTime, remind })
  const chip = (kind: TodoChip['kind'], follows: boolean) =>
    (follows && words.chips.find((one) => one.kind === kind)) || null
  return {
    ...due,
    words,
    dayChip: chip('date', line.dueOn === undefined),
    timeChip: chip('time', due.dueOn !== null && line.dueTime === undefined),
  }
}

/** A change of the line. Flags about words go with the last of them, and without a day the line is as new. */
export function changed(line: TodoAddLine, part: Partial<TodoAddLine>): Partial<TodoAddLine> {
  const next = { ...line, ...part }
  if (next.title.trim()) return part
  const bare = { ...part, skipDate: false, skipTime: false, billKept: false }
  return next.dueOn ? bare : { ...bare, dueOn: undefined, dueTime: undefined, remind: undefined }
}

/** New words. A day or time that they name anew is theirs again, whatever was chosen. */
export function typed(line: TodoAddLine, title: string, now: Date): Partial<TodoAddLine> {
  const [before, after] = [parseTodo(line.title, now, line), parseTodo(title, now, line)]
  const isNewDay = after.daySaid && after.dueDate !== before.dueDate
  const isNewTime = after.dueTime !== null && after.dueTime !== before.dueTime
  return changed(line, {
    title,
    ...(isNewDay && line.dueOn !== undefined && { dueOn: undefined }),
    ...(isNewTime && line.dueTime !== undefined && { dueTime: undefined, remind: undefined }),
  })
}
