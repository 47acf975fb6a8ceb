import type { DaySource } from '@/core/day/day-source'
import { type DayLog, habitLine } from './day-line-rules'

/** The habits that were kept, set aside or paused on a day. */
export default {
  key: 'habits',
  kind: 'habit',
  rows: {
    habit_logs: {
      columns: [
        'id, habit_id, status, completed_at, kept_small, paused, habits(name, icon, paused_from)',
        'id, habit_id, status, completed_at, habits(name, icon)',
      ],
      where: (day) => [
        ['date', 'eq', day],
        ['status', 'in', '(done,skipped)'],
      ],
      order: 'completed_at',
    },
  },
  lines: ({ habit_logs }: { habit_logs: DayLog[] }, day) => habit_logs.flatMap((log) => habitLine(log, day) ?? []),
} satisfies DaySource
