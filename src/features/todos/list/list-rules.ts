import { dayNear } from '@/core/days'
import type { RoutineTime } from '../reminder-rules'
import { routineCovering } from '../reminder-rules'
import {
  dayLong,
  doneWords,
  dueWords,
  EARLIER_SHOWN,
  groupTodos,
  type Todo,
  type TodoGroup,
  timeWords,
} from '../todo-rules'
import { COPY } from '../todo-texts'

/** Groups that are opened and closed. */
export type Fold = 'earlier' | 'done'

/** Where a row stands on its group's card, which is drawn in pieces so that only those in view are there. */
export type Piece = { first: boolean; last: boolean }

export type TodoLine = Piece & {
  kind: 'todo'
  id: string
  todo: Todo
  group: TodoGroup
  words: string | null
  /** The time of the routine's reminder that comes in place of this one's. */
  covered: string | null
  /** Parted from the row above. */
  ruled: boolean
}

export type ListRow =
  | { kind: 'label'; id: string; text: string; fold?: Fold; open?: boolean }
  | (Piece & { kind: 'day'; id: string; text: string })
  | (Piece & { kind: 'nothing today' | 'older'; id: string })
  | TodoLine

export type ListView = {
  today: string
  now: Date
  pins: ReadonlyMap<string, TodoGroup>
  routines: readonly RoutineTime[] | null
  /** Old ones show only on a day that is known not to be heavy. */
  showsEarlier: boolean
  open: ReadonlySet<Fold>
  /** Also those from earlier past the first few. */
  allEarlier: boolean
}

const LABEL: Record<TodoGroup, string> = {
  today: COPY.groupToday,
  anytime: COPY.groupAnytime,
  earlier: COPY.groupEarlier,
  upcoming: COPY.groupUpcoming,
  later: COPY.groupLater,
  done: COPY.groupDone,
}

function wordsOf(todo: Todo, group: TodoGroup, today: string): string | null {
  if (todo.status === 'done') return doneWords(todo.doneAt, today)
  if (group === 'anytime') return null
  if (group === 'earlier') return todo.dueOn && dayNear(todo.dueOn, today)
  return group === 'today' || group === 'upcoming' ? timeWords(todo.dueTime) : dueWords(todo, today)
}

/** The list from top to bottom; empty when nothing stands on it. */
export function rowsOf(todos: readonly Todo[], view: ListView): ListRow[] {
  const { today, now, pins, routines, showsEarlier, open, allEarlier } = view
  const groups = groupTodos(todos, today, pins)
  if (Object.values(groups).every((group) => group.length === 0)) return []

  const rows: ListRow[] = []
  const label = (group: TodoGroup, fold?: Fold) =>
    rows.push({ kind: 'label', id: `label:${group}`, text: LABEL[group], ...(fold && { fold, open: open.has(fold) }) })
  const line = (todo: Todo, group: TodoGroup, first: boolean, last: boolean, ruled = !first): ListRow => ({
    kind: 'todo',
    id: todo.id,
    todo,
    group,
    words: wordsOf(todo, group, today),
    covered: routineCovering(todo, routines, now)?.time ?? null,
    first,
    last,
    ruled,
  })
  const card = (group: TodoGroup, list: readonly Todo[], goesOn = false) =>
    rows.push(...list.map((todo, at) => line(todo, group, at === 0, at === list.length - 1 && !goesOn)))

  label('today')
  if (groups.today.length > 0) card('today', groups.today)
  else rows.push({ kind: 'nothing today', id: 'nothing today', first: true, last: true })

  if (groups.anytime.length > 0) {
    label('anytime')
    card('anytime', groups.anytime)
  }

  if (showsEarlier && groups.earlier.length > 0) {
    label('earlier', 'earlier')
    if (open.has('earlier')) {
      const shown = allEarlier ? groups.earlier : groups.earlier.slice(0, EARLIER_SHOWN)
      const goesOn = shown.length < groups.earlier.length
      card('earlier', shown, goesOn)
      if (goesOn) rows.push({ kind: 'older', id: 'older', first: false, last: true })
    }
  }

  if (groups.upcoming.length > 0) {
    label('upcoming')
    groups.upcoming.forEach((todo, at) => {
      const isNewDay = todo.dueOn !== groups.upcoming[at - 1]?.dueOn
      if (isNewDay) {
        const day = todo.dueOn ?? ''
        rows.push({ kind: 'day', id: `day:${day}`, text: dayLong(day, today), first: at === 0, last: false })
      }
      rows.push(line(todo, 'upcoming', false, at === groups.upcoming.length - 1, !isNewDay))
    })
  }

  if (groups.later.length > 0) {
    label('later')
    card('later', groups.later)
  }

  if (groups.done.length > 0) {
    label('done', 'done')
    if (open.has('done')) card('done', groups.done)
  }
  return rows
}
