import type { Database } from '@/core/data/schema.gen'
import { createdDay } from '@/core/days'
import type { RoutineAway } from './away-rules'
import type { Routine, RoutineRunRecord, RoutineStep, StepAnswer } from './routine-rules'

/** The columns that are asked for, and what is made of their rows. */

type Tables = Database['public']['Tables']
type Row<T extends keyof Tables, C extends keyof Tables[T]['Row']> = Pick<Tables[T]['Row'], C>

export const STEP =
  'id, routine_id, title, minutes, note, days, essential, product_id, habit_id, sort_order, habits(name, archived_at), skin_products(name, category, actives)' as const

/** To be asked with "routine_steps.archived_at" null. */
export const ROUTINE =
  `id, name, part, kind, emoji, anchor, days, remind_at, sort_order, archived_at, created_at, routine_steps(${STEP})` as const

export const ANSWER = 'step_id, status, at, ticked_habit_id, ticked_habit_log_id' as const

export const RUN =
  `id, routine_id, local_date, started_at, finished_at, lighter, note, routine_run_steps(${ANSWER})` as const

export const AWAY = 'id, routine_id, kind, reason, starts_on, ends_on' as const

type StepRow = Row<
  'routine_steps',
  'id' | 'routine_id' | 'title' | 'minutes' | 'note' | 'days' | 'essential' | 'product_id' | 'habit_id' | 'sort_order'
> & {
  habits: { name: string; archived_at: string | null } | null
  skin_products: { name: string; category: string; actives: string[] } | null
}

/** The habit that a step ticks. One that was put away is ticked by nothing any more. */
const linkOf = ({ habit_id, habits }: StepRow) =>
  habits?.archived_at ? { habitId: null, habitName: null } : { habitId: habit_id, habitName: habits?.name ?? null }

export const stepOf = (row: StepRow): RoutineStep => ({
  id: row.id,
  routineId: row.routine_id,
  title: row.title,
  minutes: row.minutes,
  note: row.note,
  days: row.days ?? [],
  essential: row.essential,
  productId: row.product_id,
  product: row.skin_products,
  ...linkOf(row),
  sortOrder: row.sort_order,
})

type RoutineRow = Row<
  'routines',
  | 'id'
  | 'name'
  | 'part'
  | 'kind'
  | 'emoji'
  | 'anchor'
  | 'days'
  | 'remind_at'
  | 'sort_order'
  | 'archived_at'
  | 'created_at'
> & { routine_steps: StepRow[] }

export const routineOf = (row: RoutineRow): Routine => ({
  id: row.id,
  name: row.name,
  part: row.part as Routine['part'],
  kind: row.kind as Routine['kind'],
  emoji: row.emoji,
  anchor: row.anchor,
  days: row.days ?? [],
  remindAt: row.remind_at,
  sortOrder: row.sort_order,
  archivedAt: row.archived_at,
  createdOn: createdDay(row.created_at),
  steps: row.routine_steps.map(stepOf).sort((a, b) => a.sortOrder - b.sortOrder),
})

type AnswerRow = Row<'routine_run_steps', 'step_id' | 'status' | 'at' | 'ticked_habit_id' | 'ticked_habit_log_id'>

const answerOf = (row: AnswerRow): StepAnswer => ({
  status: row.status as StepAnswer['status'],
  at: row.at,
  tickedHabitId: row.ticked_habit_id,
  tickedHabitLogId: row.ticked_habit_log_id,
})

type RunRow = Row<
  'routine_runs',
  'id' | 'routine_id' | 'local_date' | 'started_at' | 'finished_at' | 'lighter' | 'note'
> & { routine_run_steps: AnswerRow[] }

export const runOf = (row: RunRow): RoutineRunRecord => ({
  id: row.id,
  routineId: row.routine_id,
  localDate: row.local_date,
  startedAt: row.started_at,
  finishedAt: row.finished_at,
  lighter: row.lighter,
  note: row.note,
  steps: Object.fromEntries(row.routine_run_steps.map((answer) => [answer.step_id, answerOf(answer)])),
})

type AwayRow = Row<'routine_away', 'id' | 'routine_id' | 'kind' | 'reason' | 'starts_on' | 'ends_on'>

export const awayOf = (row: AwayRow): RoutineAway => ({
  id: row.id,
  routineId: row.routine_id,
  kind: row.kind as RoutineAway['kind'],
  reason: row.reason as RoutineAway['reason'],
  startsOn: row.starts_on,
  endsOn: row.ends_on,
})
