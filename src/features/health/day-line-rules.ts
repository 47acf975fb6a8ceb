import type { DayItem } from '@/core/day/day-lines'
import { grouped as groupedBy } from '@/core/grouped'
import { type CopyRow, countingCopy } from './copy-rules'
import { joinWords } from './frame/words'
import { formatMinutes, grouped, oneDecimal } from './health-rules'
import type { Night } from './night-rules'
import { formatLitres, QUALITY_WORDS } from './tool-rules'
import type { WaterLog } from './water-store'
import { type Placed, timesOf } from './zone-rules'

export type DayMetric = {
  id: string
  metric_type: string
  unit: string | null
  custom_label: string | null
  source: string
} & CopyRow

const EMOJI: Record<string, string> = {
  steps: '👣',
  resting_heart_rate: '❤️',
  weight_kg: '⚖️',
  water_litres: '💧',
  calories: '🔥',
  screen_time_min: '📱',
}

const line = (id: string, emoji: string, text: string, href: string, at: string | null = null): DayItem => ({
  id,
  kind: 'health',
  at,
  emoji,
  text,
  href,
})

/** Null for a number that nobody could make sense of. */
export function healthSentence(
  metric: Pick<DayMetric, 'metric_type' | 'value' | 'unit' | 'custom_label'>,
): string | null {
  const { custom_label: label, unit } = metric
  const value = Number(metric.value)
  if (!Number.isFinite(value)) return null
  switch (metric.metric_type) {
    case 'steps':
      return `${grouped(value)} steps`
    case 'resting_heart_rate':
      return `Resting heart rate ${Math.round(value)}`
    case 'weight_kg':
      return `Weighed ${oneDecimal(value)} kg`
    case 'water_litres':
      return `Drank ${oneDecimal(value)} L of water`
    case 'calories':
      return `${grouped(value)} kcal`
    case 'screen_time_min':
      return `${grouped(value)} min of screen time`
    default:
      return label ? `${label}: ${Math.round(value * 100) / 100}${unit ? ` ${unit}` : ''}` : null
  }
}

/** Lines that were read before somebody hid calories, without them: "Lunch: Egg · 80 kcal" and "1,800 kcal". */
export const withoutCalories = (items: DayItem[]): DayItem[] =>
  items.flatMap((item) => {
    if (item.kind !== 'meal' && item.kind !== 'health') return [item]
    const text = item.text.replace(/(^| · )[\d,]+ kcal( counted)?$/, '')
    return text ? [{ ...item, text }] : []
  })

/** One row a number, of its trusted source or else of the other one. */
export function chosenMetrics(newestFirst: DayMetric[]): DayMetric[] {
  const numbers = groupedBy(newestFirst, ({ metric_type, custom_label }) =>
    metric_type === 'custom' ? `custom:${custom_label}` : metric_type,
  )
  return [...numbers].flatMap(([type, rows]) => {
    const typed = rows.find(({ source }) => source !== 'health_connect')
    const copy = countingCopy(
      type,
      rows.filter(({ source }) => source === 'health_connect'),
    )
    // The phone counts steps better than a person does; everything else they know best.
    return (type === 'steps' ? (copy ?? typed) : (typed ?? copy)) ?? []
  })
}

/** Of the chosen numbers, without the kinds that are told otherwise or that the person doesn't want to see. */
export const metricLines = (newestFirst: DayMetric[], leaveOut: string[]): DayItem[] =>
  chosenMetrics(newestFirst).flatMap((metric) => {
    const text = leaveOut.includes(metric.metric_type) ? null : healthSentence(metric)
    return text ? line(`health:${metric.id}`, EMOJI[metric.metric_type] ?? '📈', text, '/health') : []
  })

export function waterLines(glasses: Pick<WaterLog, 'ml'>[], day: string): DayItem[] {
  const drunk = glasses.reduce((sum, { ml }) => sum + ml, 0)
  return drunk > 0 ? [line(`water:${day}`, '💧', `Drank ${formatLitres(drunk)} of water`, '/health/water')] : []
}

function sleepLine(id: string, emoji: string, text: string, span: Placed | null, quality: number | null): DayItem {
  const detail = joinWords(span && timesOf(span), quality !== null && QUALITY_WORDS[quality - 1])
  return { ...line(id, emoji, text, '/health/sleep', span && new Date(span.end).toISOString()), detail }
}

/** The night in one line, and one for each nap. */
export const nightLines = (night: Night, day: string): DayItem[] => [
  ...(night.minutes === null
    ? []
    : [sleepLine(`night:${day}`, '🌙', `Slept ${formatMinutes(night.minutes)}`, night.span, night.quality)]),
  ...night.naps.map((nap) => {
    const minutes = (nap.end - nap.start) / 60_000
    return sleepLine(`nap:${nap.id ?? nap.start}`, '😴', `Napped ${formatMinutes(minutes)}`, nap, nap.quality)
  }),
]

export type DayFast = { id: string; started_at: string; ended_at: string }

export function fastLines(fasts: DayFast[]): DayItem[] {
  return fasts.flatMap(({ id, started_at, ended_at }) => {
    const minutes = Math.round((Date.parse(ended_at) - Date.parse(started_at)) / 60_000)
    return minutes > 0 ? line(`fast:${id}`, '⏳', `Fasted ${formatMinutes(minutes)}`, '/health/fasting', ended_at) : []
  })
}
