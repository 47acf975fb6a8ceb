import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Card, CardHead, ProgressBar } from '@/ui/notebook-kit'
import { go } from '@/ui/screen/navigation'
import { LoadError } from '@/ui/states'
import { Strip } from '../frame/strip'
import { clamp01, formatMinutes, grouped, WEEKLY_ACTIVE_MINUTES } from '../health-rules'
import type { CardProps } from './number-cards'
import { bigFace, Head, Line, TapCard } from './pieces'

const TITLE = 'Active minutes'

export function ActiveCard({ hub, onRetry }: CardProps) {
  const look = useNotebook()
  const days = hub.exercise
  if (hub.partial.includes('sessions') && days.every(({ value }) => value === null)) {
    return (
      <Card>
        <CardHead title={TITLE} />
        <LoadError compact title="Couldn't load your active minutes" onRetry={onRetry} />
      </Card>
    )
  }
  const today = days.at(-1)?.value ?? 0
  const week = days.slice(-7).reduce((sum, { value }) => sum + (value ?? 0), 0)
  const leads = hasPath('/activity')
  return (
    <TapCard
      onPress={leads ? () => go('/activity') : undefined}
      below={
        <Strip series={days} today={hub.today} format={formatMinutes} short={(minutes) => `${Math.round(minutes)}m`} />
      }
    >
      <Head title={TITLE} icon={leads ? 'chevron-forward' : 'pulse-outline'} />
      <View style={styles.number}>
        <Text style={bigFace(look)}>{today > 0 ? formatMinutes(today) : 'None yet'}</Text>
        {today > 0 && <Text style={face(look, 'medium', 14, { color: look.inkSoft })}> today</Text>}
      </View>
      <Line
        text={`${grouped(week)} of ${WEEKLY_ACTIVE_MINUTES} minutes in the last seven days, the weekly amount the WHO suggests.`}
      />
      <ProgressBar
        pct={Math.round(100 * clamp01(week / WEEKLY_ACTIVE_MINUTES))}
        color={look.green}
        style={styles.bar}
      />
    </TapCard>
  )
}

const styles = StyleSheet.create({
  number: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline' },
  bar: { marginTop: 10 },
})
