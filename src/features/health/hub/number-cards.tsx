import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { MoodValence } from '@/features/moods/mood-rules'
import { CountUp } from '@/ui/motion-kit'
import { ProgressBar } from '@/ui/notebook-kit'
import { LoadError } from '@/ui/states'
import { Strip } from '../frame/strip'
import { dayName, nightName } from '../frame/words'
import { averageOf, clamp01, formatKg, formatMinutes, grouped, oneDecimal, shortSteps } from '../health-rules'
import type { HubData, SeriesPoint } from '../series/types'
import { stepsLine } from '../week-rules'
import { timesOf } from '../zone-rules'
import { bigFace, Head, Line, SourceLine, TapCard } from './pieces'

export type CardProps = {
  hub: HubData
  onRetry: () => unknown
}
type NumberProps = CardProps & { onPress: () => void }

/** Says what is missing: a number, or only the connection. */
const Nothing = ({ hub, onRetry, text }: CardProps & { text: string }) =>
  hub.partial.includes('stored') ? <LoadError compact onRetry={onRetry} /> : <Line text={text} />

const newest = (series: SeriesPoint[]) => series.findLast(({ value }) => value !== null)

export function StepsCard({
  hub,
  valence,
  hour,
  onPress,
  onRetry,
}: NumberProps & { valence: MoodValence | null; hour: number }) {
  const look = useNotebook()
  const { value = null, source = null } = hub.steps.at(-1) ?? {}
  const goal = hub.goals?.steps
  const line = goal ? stepsLine(value, goal, valence, hour) : null
  return (
    <TapCard onPress={onPress} below={<Strip series={hub.steps} today={hub.today} short={shortSteps} />}>
      <Head title="Steps today" icon="footsteps-outline" />
      {value === null ? (
        <Nothing hub={hub} onRetry={onRetry} text="Not counted yet. Tap to type it in." />
      ) : (
        <View style={styles.number}>
          <CountUp value={value} format={grouped} style={bigFace(look)} />
          {goal && <Text style={face(look, 'medium', 14, { color: look.inkSoft })}> of {grouped(goal)}</Text>}
        </View>
      )}
      <SourceLine source={source} />
      {value !== null && goal && <ProgressBar pct={Math.round(100 * clamp01(value / goal))} style={styles.bar} />}
      {line && <Line text={line} />}
    </TapCard>
  )
}

export function SleepCard({ hub, onPress, onRetry }: NumberProps) {
  const look = useNotebook()
  const night = hub.lastNight
  const name = nightName(night?.date ?? hub.today, hub.today)
  const spoken = name === 'Last night' ? "Last night's sleep" : 'Sleep the night before'
  const average = averageOf(hub.sleep.slice(-7).map(({ value }) => value))
  const goal = hub.goals ? `, against your ${formatMinutes(hub.goals.sleepMin)}` : ''
  return (
    <TapCard
      onPress={onPress}
      below={
        <Strip
          series={hub.sleep}
          today={hub.today}
          format={formatMinutes}
          short={(minutes) => `${oneDecimal(minutes / 60)}h`}
        />
      }
    >
      <Head title={name} spoken={spoken} icon="moon-outline" />
      {night ? (
        <CountUp value={night.minutes} format={formatMinutes} style={bigFace(look)} />
      ) : (
        <Nothing hub={hub} onRetry={onRetry} text="No sleep recorded. Tap to type it in." />
      )}
      <SourceLine source={night?.source ?? null} extra={night?.span && timesOf(night.span)} />
      {average !== null && <Line text={`${formatMinutes(average)} a night on average this week${goal}.`} />}
    </TapCard>
  )
}

export function HeartCard({ hub, onPress, onRetry }: NumberProps) {
  const look = useNotebook()
  const point = newest(hub.restingHr)
  return (
    <TapCard onPress={onPress} style={styles.half}>
      <Head title="Heart" icon="heart-outline" />
      {point ? (
        <>
          <View style={styles.number}>
            <CountUp value={Math.round(point.value ?? 0)} style={bigFace(look, 26)} />
            <Text style={face(look, 'medium', 13, { color: look.inkSoft })}> resting</Text>
          </View>
          <SourceLine source={point.source} extra={point.date === hub.today ? null : dayName(point.date, hub.today)} />
        </>
      ) : (
        <Nothing hub={hub} onRetry={onRetry} text="Tap to add your resting rate." />
      )}
      {hub.heartToday && <Line text={`${hub.heartToday.min} to ${hub.heartToday.max} today`} />}
    </TapCard>
  )
}

export function WeightCard({ hub, onPress, onRetry }: NumberProps) {
  const look = useNotebook()
  const point = newest(hub.weight)
  return (
    <TapCard onPress={onPress} style={styles.half}>
      <Head title="Weight" icon="scale-outline" />
      {point ? (
        <>
          <CountUp value={point.value ?? 0} format={formatKg} style={bigFace(look, 26)} />
          <SourceLine source={point.source} extra={dayName(point.date, hub.today)} />
        </>
      ) : (
        <Nothing hub={hub} onRetry={onRetry} text="Tap to add it, only if you want to." />
      )}
    </TapCard>
  )
}

const styles = StyleSheet.create({
  number: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline' },
  bar: { marginTop: 10 },
  half: { flex: 1 },
})
