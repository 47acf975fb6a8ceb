import type { DaySource } from '@/core/day/day-source'
import { shiftDay } from '@/core/days'
import { type DayFast, type DayMetric, fastLines, metricLines, nightLines, waterLines } from './day-line-rules'
import { TYPED_SOURCES } from './metrics-store'
import { withoutCorrected } from './sleep-rules'
import { loggedSleepMinutes } from './tool-rules'

type Night = {
  id: string
  local_date: string
  bed_at: string
  wake_at: string
  quality: number | null
  is_typed?: boolean
}

type Rows = {
  water_logs?: { ml: number }[]
  sleep_logs?: Night[]
  fasts?: DayFast[]
  health_metrics?: DayMetric[]
  body_profile?: { weight_on_day: boolean } | null
  body_prefs?: { show_calories: boolean } | null
}

const NIGHT = 'id, local_date, bed_at, wake_at, quality'
const METRIC = 'id, metric_type, value, unit, custom_label, source'

/** What was drunk, slept and fasted, then the day's numbers. */
export default {
  key: 'health',
  kind: 'health',
  rows: {
    water_logs: { columns: 'ml', where: (day) => [['local_date', 'eq', day]] },
    sleep_logs: {
      columns: [`${NIGHT}, is_typed`, NIGHT],
      // One of this day may have been typed over one of the next, or the other way round.
      where: (day) => [
        ['local_date', 'gte', shiftDay(day, -1)],
        ['local_date', 'lte', shiftDay(day, 1)],
        ['wake_at', 'not.is', null],
      ],
      order: 'bed_at',
    },
    fasts: {
      columns: 'id, started_at, ended_at',
      where: (day) => [
        ['local_date', 'eq', day],
        ['ended_at', 'not.is', null],
      ],
      order: 'ended_at',
    },
    health_metrics: {
      columns: [`${METRIC}, created_at, phone_id, measured_at`, `${METRIC}, created_at`],
      where: (day) => [
        ['date', 'eq', day],
        ['source', 'in', `(${[...TYPED_SOURCES, 'health_connect']})`],
      ],
      order: 'created_at.desc',
    },
    body_profile: { columns: 'weight_on_day' },
    body_prefs: { columns: 'show_calories' },
  },
  lines: (rows: Rows, day) => {
    const ofDay = withoutCorrected(rows.sleep_logs ?? []).filter(({ local_date }) => local_date === day)
    const nights = nightLines(
      ofDay.map((night) => ({
        ...night,
        minutes: loggedSleepMinutes(Date.parse(night.bed_at), Date.parse(night.wake_at)),
      })),
    )
    const leaveOut = [
      ...(nights.length > 0 ? ['sleep_hrs'] : []),
      ...(rows.body_profile?.weight_on_day === false ? ['weight_kg'] : []),
      ...(rows.body_prefs?.show_calories === false ? ['calories'] : []),
    ]
    return [
      ...waterLines(rows.water_logs ?? [], day),
      ...nights,
      ...fastLines(rows.fasts ?? []),
      ...metricLines(rows.health_metrics ?? [], leaveOut),
    ]
  },
} satisfies DaySource
