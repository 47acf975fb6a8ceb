import { backend } from '@/core/data/backend'
import type { DayItem } from '@/core/day/day-lines'
import { rowsOfDay } from '@/core/day/day-rows'
import type { DaySource } from '@/core/day/day-source'
import { type DayFast, type DayMetric, fastLines, metricLines, nightLines, waterLines } from './day-line-rules'
import { TYPED_SOURCES } from './metrics-store'
import { showCalories } from './show-calories'
import { loadSleepLogs, loadWater, weightOnDayChoice } from './tool-store'

/** What was drunk, slept and fasted, then the day's numbers. */
export async function loadDay(userId: string, day: string): Promise<DayItem[]> {
  const [water, sleep, fasts, metrics, showsWeight, showsCalories] = await Promise.all([
    loadWater(userId, day),
    loadSleepLogs(userId, day, day),
    rowsOfDay<DayFast>(
      (columns) =>
        backend
          .from('fasts')
          .select(columns)
          .eq('user_id', userId)
          .eq('local_date', day)
          .not('ended_at', 'is', null)
          .order('ended_at'),
      'id, started_at, ended_at',
    ),
    rowsOfDay<DayMetric>(
      (columns) =>
        backend
          .from('health_metrics')
          .select(columns)
          .eq('user_id', userId)
          .eq('date', day)
          .in('source', [...TYPED_SOURCES, 'health_connect'])
          .order('created_at', { ascending: false }),
      'id, metric_type, value, unit, custom_label, source',
    ),
    weightOnDayChoice(userId),
    showCalories(userId),
  ])
  if (water.failed || !sleep.ok) throw new Error("The day's water or sleep was not read")
  const nights = nightLines(sleep.logs)
  const leaveOut = [
    ...(nights.length > 0 ? ['sleep_hrs'] : []),
    ...(showsWeight ? [] : ['weight_kg']),
    ...(showsCalories ? [] : ['calories']),
  ]
  return [...waterLines(water.logs, day), ...nights, ...fastLines(fasts), ...metricLines(metrics, leaveOut)]
}

export default {
  key: 'health',
  kind: 'health',
  load: loadDay,
  tables: ['water_logs', 'sleep_logs', 'fasts', 'health_metrics'],
} satisfies DaySource
