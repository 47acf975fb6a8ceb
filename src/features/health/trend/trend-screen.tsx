import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { LoadError } from '@/ui/states'
import { Bars } from '../frame/bars'
import { HealthScreen } from '../frame/health-screen'
import { WeekBlocks } from '../frame/week-blocks'
import { dayName, sourceWord } from '../frame/words'
import { formatKg, grouped, type MetricKey, oneDecimal, shortSteps } from '../health-rules'
import { loadSeries } from '../series/load-series'
import type { MetricSeries, SeriesPoint } from '../series/types'
import { weightChange } from '../week-rules'
import { WeightOnDayCard } from './weight-on-day-card'

type Trend = {
  metric: MetricKey
  title: string
  /** Above a bar. */
  short: (value: number) => string
  /** On a day, and as the average of a week. */
  write: (value: number) => string
  average?: (value: number) => string
}

const beats = (value: number) => `${Math.round(value)} bpm`

const TRENDS: Record<string, Trend> = {
  steps: {
    metric: 'steps',
    title: 'Steps',
    short: shortSteps,
    write: grouped,
    average: (steps) => `${grouped(steps)} a day`,
  },
  heart: { metric: 'restingHr', title: 'Resting heart rate', short: (rate) => String(Math.round(rate)), write: beats },
  weight: { metric: 'weight', title: 'Weight', short: oneDecimal, write: formatKg },
}

/** One number over the last thirty days. */
export default function TrendScreen() {
  const { metric: name = '' } = useParams<{ metric?: string }>()
  const trend = Object.hasOwn(TRENDS, name) ? TRENDS[name] : undefined
  const look = useNotebook()
  if (trend) return <TrendPage key={name} trend={trend} />
  return (
    <HealthScreen title="Health">
      <Card>
        <Text style={face(look, 'regular', 14.5, { lineHeight: 21 })}>There is no page for that here.</Text>
      </Card>
    </HealthScreen>
  )
}

const FOLLOWS = ['health_metrics', 'activity_sessions', 'journal_entries'] as const

function TrendPage({ trend }: { trend: Trend }) {
  const uid = useUserId()
  const today = useToday()
  const { metric, title } = trend
  const load = useLoad(uid ? `trend:${uid}:${metric}:${today}` : null, () => loadSeries(uid, metric), FOLLOWS, {
    name: `trend:${metric}`,
    keeps: ({ partial }) => !partial || 'earlier',
  })
  return (
    <HealthScreen title={title} load={load} failed={`Couldn't load your ${title.toLowerCase()}`}>
      {(series) => (
        <>
          <Days trend={trend} series={series} onRetry={load.reload} />
          {metric === 'weight' && <WeightOnDayCard uid={uid} />}
        </>
      )}
    </HealthScreen>
  )
}

type DaysProps = { trend: Trend; series: MetricSeries; onRetry: () => unknown }

function Days({ trend, series, onRetry }: DaysProps) {
  const look = useNotebook()
  const { days, today, partial, measured } = series
  const known = days.filter(({ value }) => value !== null)
  const points = known.map(({ date, value }) => ({ date, kg: value ?? 0 }))
  const change = trend.metric === 'weight' ? weightChange(points) : null
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20, marginTop: 8 })
  const nothing = measured
    ? 'Health Connect has nothing for these days yet.'
    : 'Nothing here yet. Type a number on the Health page, or connect Health Connect there.'
  return (
    <>
      {partial && (
        <View style={styles.partial}>
          <LoadError compact onRetry={onRetry} />
        </View>
      )}
      <Card>
        <CardHead title="Last 30 days" />
        <Text style={[line, styles.first]}>
          {known.length === 0 ? nothing : 'Each bar is a day; a dot is a day with no number.'}
        </Text>
        {known.length > 0 && (
          <View style={styles.bars}>
            <Bars name="Your last 30 days as bars" values={days.map(({ value }) => value)} label={trend.short} />
          </View>
        )}
        {change && <Text style={line}>{change}</Text>}
      </Card>
      {known.length > 0 && (
        <>
          <WeekBlocks days={days} none="No numbers" unit="days" average={trend.average ?? trend.write} />
          <EveryDay points={known.reverse()} today={today} write={trend.write} />
        </>
      )}
    </>
  )
}

type EveryDayProps = { points: SeriesPoint[]; today: string; write: (value: number) => string }

function EveryDay({ points, today, write }: EveryDayProps) {
  const look = useNotebook()
  return (
    <Card>
      <CardHead title="Every day" />
      {points.map(({ date, value, source }, at) => (
        <View key={date}>
          {at > 0 && <Rule />}
          <View style={styles.row}>
            <Text style={face(look, 'regular', 14, styles.day)}>{dayName(date, today)}</Text>
            <Text style={face(look, 'semibold', 14.5)}>{write(value ?? 0)}</Text>
            <Text style={face(look, 'regular', 12.5, { ...styles.source, color: look.inkSoft })}>
              {sourceWord(source)}
            </Text>
          </View>
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  first: { marginTop: 0 },
  partial: { marginBottom: 14 },
  bars: { marginTop: 14 },
  // Large letters need a second line for where the number comes from.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10, paddingVertical: 1 },
  day: { flexGrow: 1 },
  source: { minWidth: 104, marginLeft: 'auto', textAlign: 'right' },
})
