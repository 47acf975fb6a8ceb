import type { DaySource } from '@/core/day/day-source'
import { shiftDay } from '@/core/days'
import { type DayFast, type DayMetric, fastLines, metricLines, nightLines, waterLines } from './day-line-rules'
import { loadDayNumbersOn } from './day-numbers-store'
import { METRIC_TYPE, numberOf, TYPED_SOURCES } from './metrics-store'
import { type LogRow, loggedByDay, type Night, pageNight } from './night-rules'
import { knownPhoneId } from './phone-id'
import { nightOn } from './series/day-values'
import { sleepMeasured } from './series/load-series'
import { knownStays } from './zones'

type Rows = {
  water_logs?: { ml: number }[]
  sleep_logs?: LogRow[]
  fasts?: DayFast[]
  health_metrics?: DayMetric[]
  journal_entries?: { id: string }[]
  body_profile?: { weight_on_day: boolean } | null
  body_prefs?: { show_calories: boolean } | null
}

const NIGHT = 'id, local_date, bed_at, wake_at, quality'
const METRIC = 'id, metric_type, value, unit, custom_label, source'

async function besideRows(day: string, userId: string) {
  const [live, stays, phone, page] = await Promise.all([
    sleepMeasured(day, day),
    knownStays(),
    knownPhoneId(userId),
    loadDayNumbersOn(userId, day),
  ])
  return { live, stays, phone, page }
}
type Beside = Awaited<ReturnType<typeof besideRows>>

function nightIn(rows: Rows, day: string, { live, stays, phone, page }: Beside): Night {
  if (page.error && rows.journal_entries?.length) throw new Error(page.error.message)
  const metrics = (rows.health_metrics ?? []).filter(({ metric_type }) => metric_type === METRIC_TYPE.sleep)
  return nightOn(day, {
    live,
    stored: new Map([[day, { sleep: numberOf('sleep', metrics, phone) }]]),
    diary: new Map([[day, { night: pageNight(page.row), weight: null, mood: null }]]),
    sessions: [],
    logged: loggedByDay(rows.sleep_logs ?? [], stays),
  })
}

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
    // Its numbers come beside the rows. Whoever writes them is followed by this.
    journal_entries: { columns: 'id', where: (day) => [['date', 'eq', day]] },
    body_profile: { columns: 'weight_on_day' },
    body_prefs: { columns: 'show_calories' },
  },
  beside: besideRows,
  lines: (rows: Rows, day, _userId, beside: Beside) => {
    const leaveOut = [
      METRIC_TYPE.sleep,
      ...(rows.body_profile?.weight_on_day === false ? ['weight_kg'] : []),
      ...(rows.body_prefs?.show_calories === false ? ['calories'] : []),
    ]
    return [
      ...waterLines(rows.water_logs ?? [], day),
      ...nightLines(nightIn(rows, day, beside), day),
      ...fastLines(rows.fasts ?? []),
      ...metricLines(rows.health_metrics ?? [], leaveOut),
    ]
  },
} satisfies DaySource
