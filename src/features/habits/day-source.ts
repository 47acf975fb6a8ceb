import { backend } from '@/core/data/backend'
import type { DayItem } from '@/core/day/day-lines'
import { rowsOfDay } from '@/core/day/day-rows'
import type { DaySource } from '@/core/day/day-source'
import { type DayLog, habitLine } from './day-line-rules'

/** The habits that were kept, set aside or paused on a day. */
export async function loadDay(userId: string, day: string): Promise<DayItem[]> {
  const logs = await rowsOfDay<DayLog>(
    (columns) =>
      backend
        .from('habit_logs')
        .select(columns)
        .eq('user_id', userId)
        .eq('date', day)
        .in('status', ['done', 'skipped'])
        .order('completed_at'),
    'id, habit_id, status, completed_at, kept_small, paused, habits(name, icon, paused_from)',
    'id, habit_id, status, completed_at, habits(name, icon)',
  )
  return logs.flatMap((log) => habitLine(log, day) ?? [])
}

export default {
  key: 'habits',
  kind: 'habit',
  load: loadDay,
  tables: ['habit_logs', 'habits'],
} satisfies DaySource
