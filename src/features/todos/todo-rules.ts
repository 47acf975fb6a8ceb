import { cutSigns, oneLine } from '@/core/cut-text'
import { createdDay, dayNear, hourLabel, parseDay, parseTime, shiftDay, shortDay, storedTime } from '@/core/days'
import { COPY } from './todo-texts'

export const TITLE_MAX = 200
export const NOTE_MAX = 1000
/** An open to-do that is due in so many days is "upcoming", one after that "later". */
export const UPCOMING_DAYS = 14
/** So many days what is done stands on the list, today among them. */
export const DONE_DAYS = 7
export const EARLIER_SHOWN = 3
export const CARD_MAX = 5

export const TIME_PRESETS = [
  { label: 'Morning 9 am', value: '09:00' },
  { label: 'Afternoon 2 pm', value: '14:00' },
  { label: 'Evening 7 pm', value: '19:00' },
] as const

export type TodoStatus = 'open' | 'done' | 'let_go'
export const LINK_KINDS = ['habit', 'week_step', 'routine', 'money_rule'] as const
export type TodoLink = { kind: (typeof LINK_KINDS)[number]; id: string }

export type TodoDue = {
  dueOn: string | null
  /** "07:30", and only with a day. */
  dueTime: string | null
  /** Only with a time. */
  remind: boolean
}

export type Todo = TodoDue & {
  id: string
  title: string
  note: string | null
  status: TodoStatus
  doneAt: string | null
  /** The local day of the tick. */
  doneOn: string | null
  letGoOn: string | null
  /** How often it was moved to today. */
  movedCount: number
  linkKind: TodoLink['kind'] | null
  linkId: string | null
  sortOrder: number
  createdAt: string
}

// Days and times -----------------------------------------------------------------------------------------------------

/** "9 am", "9:30 pm"; null for what is no time. */
export function timeWords(time: string | null | undefined): string | null {
  const at = parseTime(time)
  return at && hourLabel(at.hour, at.minute)
}

/** The instant at which a day has come to a time, by the phone's clock. */
export function atLocal(day: string | null, time: string | null): Date | null {
  const at = parseTime(time)
  return parseDay(day) && at ? new Date(`${day}T${storedTime(at.hour, at.minute)}:00`) : null
}

const DAY_MINUTES = 1440

/** A time so many minutes later, or earlier, around midnight both ways. */
export function shiftTime(time: string, minutes: number): string | null {
  const at = parseTime(time)
  if (!at) return null
  const shifted = (((at.hour * 60 + at.minute + minutes) % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
  return storedTime(Math.floor(shifted / 60), shifted % 60)
}

// What is stored -----------------------------------------------------------------------------------------------------

export const cleanTitle = (title: string | null | undefined): string => cutSigns(oneLine(title ?? ''), TITLE_MAX).trim()

/** Its line breaks stay. */
export const cleanNote = (note: string | null | undefined): string | null =>
  cutSigns((note ?? '').trim(), NOTE_MAX).trim() || null

export function normalizeDue({ dueOn, dueTime, remind }: Partial<TodoDue>): TodoDue {
  const day = parseDay(dueOn)
  const at = day && parseTime(dueTime)
  return { dueOn: day, dueTime: at ? storedTime(at.hour, at.minute) : null, remind: at !== null && remind === true }
}

/** What a day's page tells of one that was done; null without a title. */
export function dayLine(title: string | null): string | null {
  const clean = cleanTitle(title)
  return clean ? `Did: ${clean}` : null
}

// Groups -------------------------------------------------------------------------------------------------------------

export type TodoGroup = 'today' | 'anytime' | 'earlier' | 'upcoming' | 'later' | 'done'
export type TodoGroups = Record<TodoGroup, Todo[]>

/** Where a to-do stands on the list; null for what isn't on it. */
export function groupOf(todo: Todo, today: string): TodoGroup | null {
  const { status, dueOn, doneOn, doneAt } = todo
  // A week step has its own place; its to-do only reminds.
  if (todo.linkKind === 'week_step' || status === 'let_go') return null
  if (status === 'done') {
    const day = parseDay(doneOn) ?? (doneAt && parseDay(createdDay(doneAt)))
    return !day || day > shiftDay(today, -DONE_DAYS) ? 'done' : null
  }
  if (!dueOn) return 'anytime'
  if (dueOn <= today) return dueOn === today ? 'today' : 'earlier'
  return dueOn <= shiftDay(today, UPCOMING_DAYS) ? 'upcoming' : 'later'
}

type Order = (a: Todo, b: Todo) => number

const asText = (a: string | null, b: string | null) => ((a ?? '') < (b ?? '') ? -1 : (a ?? '') > (b ?? '') ? 1 : 0)
/** Stored times are texts of one length; those without one come last. */
const byTime: Order = (a, b) => asText(a.dueTime ?? '~', b.dueTime ?? '~')
const byCreated: Order = (a, b) => asText(a.createdAt, b.createdAt) || asText(a.id, b.id)
const byTimeThenCreated: Order = (a, b) => byTime(a, b) || byCreated(a, b)
const byDayThenTime: Order = (a, b) => asText(a.dueOn, b.dueOn) || byTimeThenCreated(a, b)

const ORDERS: Record<TodoGroup, Order> = {
  today: byTimeThenCreated,
  anytime: byCreated,
  earlier: (a, b) => asText(b.dueOn, a.dueOn) || byTimeThenCreated(a, b),
  upcoming: byDayThenTime,
  later: byDayThenTime,
  done: (a, b) => asText(b.doneAt, a.doneAt) || byCreated(a, b),
}

/** `pins` keeps to-dos in a group by their id: one that was just ticked stays where it is. */
export function groupTodos(
  todos: readonly Todo[],
  today: string,
  pins: ReadonlyMap<string, TodoGroup> = new Map(),
): TodoGroups {
  const groups: TodoGroups = { today: [], anytime: [], earlier: [], upcoming: [], later: [], done: [] }
  for (const todo of todos) {
    const group = pins.get(todo.id) ?? groupOf(todo, today)
    if (group) groups[group].push(todo)
  }
  for (const group of Object.keys(ORDERS) as TodoGroup[]) groups[group].sort(ORDERS[group])
  return groups
}

export type TodoCardPick = { mode: 'today' | 'coming'; items: Todo[] }

/** What Today shows: what is due today, else what comes next. */
export function cardPick(todos: readonly Todo[], today: string, max = CARD_MAX): TodoCardPick | null {
  const groups = groupTodos(todos, today)
  if (groups.today.length > 0) return { mode: 'today', items: groups.today.slice(0, max) }
  const coming = [...groups.upcoming, ...groups.later]
  return coming.length > 0 ? { mode: 'coming', items: coming.slice(0, max) } : null
}

// Words --------------------------------------------------------------------------------------------------------------

const nearWord = (day: string, today: string): string | null => {
  if (day === today) return COPY.today
  return day === shiftDay(today, 1) ? COPY.tomorrow : null
}

/** "Fri 7 Mar", with its year where that isn't the next 7 March. */
export const dayAhead = (day: string, today: string): string =>
  day < `${Number(today.slice(0, 4)) + 1}${today.slice(4)}` ? shortDay(day) : `${shortDay(day)} ${day.slice(0, 4)}`

/** "Tomorrow, 6 pm", "Fri 7 Mar", "From Mon 3 Mar"; null without a day. */
export function dueWords({ dueOn, dueTime }: Pick<Todo, 'dueOn' | 'dueTime'>, today: string): string | null {
  if (!dueOn) return null
  if (dueOn < today) return `From ${dayNear(dueOn, today)}`
  const time = timeWords(dueTime)
  return `${nearWord(dueOn, today) ?? dayAhead(dueOn, today)}${time ? `, ${time}` : ''}`
}

/** "Done today", "Done yesterday", "Done Mon 3 Mar"; null for no instant. */
export function doneWords(doneAt: string | null, today: string): string | null {
  const day = doneAt && parseDay(createdDay(doneAt))
  if (!day) return null
  if (day === today) return 'Done today'
  return day === shiftDay(today, -1) ? 'Done yesterday' : `Done ${dayNear(day, today)}`
}

/** "Tomorrow, Thu 6 Mar", and else "Fri 7 Mar". */
export function dayLong(day: string, today: string): string {
  const near = nearWord(day, today)
  return near ? `${near}, ${shortDay(day)}` : dayAhead(day, today)
}
