import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Card, CardHead, Chip } from '@/ui/notebook-kit'
import { ChipRow, go } from '@/ui/screen-kit'
import type { HubData, SeriesPoint } from '../series/types'
import { comparedSoFar, highlight, weekCompare, weightChange } from '../week-rules'
import { Line } from './pieces'

const PAGES = [
  ['Steps', '/health/steps'],
  ['Sleep', '/health/sleep'],
  ['Heart', '/health/heart'],
  ['Weight', '/health/weight'],
] as const

const valuesOf = (series: SeriesPoint[]) => series.map(({ value }) => value)

/** What can be said of this week without guessing. */
export function weekLines(hub: HubData): string[] {
  const moved = valuesOf(hub.exercise).map((minutes) => minutes ?? 0)
  const weights = hub.weight.flatMap(({ date, value }) => (value === null ? [] : [{ date, kg: value }]))
  return [
    highlight('steps', comparedSoFar(valuesOf(hub.steps))),
    highlight('sleep', weekCompare(valuesOf(hub.sleep))),
    highlight('exercise', comparedSoFar(moved, 1)),
    highlight('restingHr', weekCompare(valuesOf(hub.restingHr))),
    weightChange(weights),
  ].filter((line) => line !== null)
}

export function WeekCard({ hub }: { hub: HubData }) {
  const look = useNotebook()
  const lines = weekLines(hub)
  const pages = PAGES.filter(([, path]) => hasPath(path))
  return (
    <Card>
      <CardHead title="This week" />
      {lines.length === 0 && (
        <Line
          first
          text="A few plain lines about your week appear here once there are enough days of numbers to be sure of them."
        />
      )}
      {lines.map((line, at) => (
        <View key={line} style={[styles.line, at > 0 && styles.next]}>
          <View style={[styles.bullet, { backgroundColor: look.amber }]} />
          <Text style={face(look, 'regular', 14, { flex: 1, lineHeight: 20 })}>{line}</Text>
        </View>
      ))}
      {pages.length > 0 && (
        <ChipRow style={styles.pages}>
          {pages.map(([label, path]) => (
            <Chip key={path} small icon="chevron-forward" label={`${label}, 30 days`} onPress={() => go(path)} />
          ))}
        </ChipRow>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 10 },
  next: { marginTop: 10 },
  bullet: { width: 5, height: 5, borderRadius: 2.5, marginTop: 8 },
  pages: { marginTop: 16 },
})
