import { parseWhole } from '@/core/numbers'
import { formatKg, formatMinutes, grouped, type MetricKey, parseDuration, parseNumber } from '../health-rules'
import type { HubData, SeriesPoint } from '../series/types'

type Metric = {
  title: string
  series: (hub: HubData) => SeriesPoint[]
  keyboard: 'number-pad' | 'decimal-pad' | 'numbers-and-punctuation'
  example: string
  hint: string
  read: (text: string) => number | null
  write: (value: number) => string
}

/** How each number is typed and written. */
export const METRICS: Record<MetricKey, Metric> = {
  steps: {
    title: 'Steps',
    series: (hub) => hub.steps,
    keyboard: 'number-pad',
    example: '8420',
    hint: "The whole day's steps.",
    read: parseWhole,
    write: grouped,
  },
  sleep: {
    title: 'Sleep',
    series: (hub) => hub.sleep,
    keyboard: 'numbers-and-punctuation',
    example: '7:30',
    hint: 'Hours and minutes, like 7:30.',
    read: parseDuration,
    write: formatMinutes,
  },
  restingHr: {
    title: 'Resting heart rate',
    series: (hub) => hub.restingHr,
    keyboard: 'number-pad',
    example: '62',
    hint: 'Beats a minute, at rest.',
    read: parseWhole,
    write: (value) => String(Math.round(value)),
  },
  weight: {
    title: 'Weight',
    series: (hub) => hub.weight,
    keyboard: 'decimal-pad',
    example: '72.5',
    hint: 'In kilograms.',
    read: parseNumber,
    write: formatKg,
  },
}
