/*
 * Names the rows of runs and breaks that a day needs and turns them into lines for that day. Runs
 * pass through runLine, which may leave one out, and the breaks follow after all runs.
 */
import type { DaySource } from '@/core/day/day-source'
import { type AwayRow, awayDayLine, type RunRoutine, type RunRow, runLine } from './run-line-rules'

/** The routines that were run on a day, and the breaks that began. */
export default {
  key: 'routine',
  kind: 'routine',
  rows: {
    routine_runs: {
      columns:
        'id, routine_id, started_at, finished_at, lighter, routine_run_steps(step_id, status, at), routines(name, emoji, part, routine_steps(id, days, archived_at))',
      // The day stored with the run decides, not the moment in started_at.
      where: (day) => [['local_date', 'eq', day]],
      order: 'started_at',
    },
    routine_away: {
      columns: 'id, kind, routine_id, created_at, routines(name, emoji)',
      // Matches the first day only: a break from the 4th to the 9th is told on the 4th alone.
      where: (day) => [['starts_on', 'eq', day]],
      order: 'created_at',
    },
  },
  lines: (
    {
      routine_runs = [],
      routine_away = [],
    }: { routine_runs?: (RunRow & { routines: RunRoutine })[]; routine_away?: AwayRow[] },
    day,
  ) => [
    ...routine_runs.flatMap((run) => {
      const line = runLine(run, run.routines, day)
      // An empty list makes flatMap drop the run.
      if (!line) return []
      const { emoji, text, at } = line
      // Leads to the routine and the day, so it carries routine_id, while the line's own id uses
      // the run's.
      const href = `/routine-run?id=${run.routine_id}&date=${day}`
      return { id: `routine:${run.id}`, kind: 'routine' as const, at, emoji, text, href }
    }),
    ...routine_away.map(awayDayLine),
  ],
} satisfies DaySource
