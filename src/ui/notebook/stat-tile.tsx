import { Children, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { CountUp } from '@/ui/motion/count-up'
import { useWithinPress } from '@/ui/within-press'
import { Card } from './card'

type Props = {
  label: string
  /** A word, such as a month, stands still. A date is smaller. */
  value: number | string
  /** Stands before the number: "🔥". */
  mark?: string
  /** Stands right after it: "%". */
  unit?: string
  /** What is counted, in small words below. */
  sub?: string
}

/** With less room its words would break. */
const NARROWEST = 84
const GAP = 10

/** One number with its name. A few stand in a `StatRow`. */
export function StatTile({ label, value, mark, unit, sub }: Props) {
  const look = useNotebook()
  const isLong = typeof value === 'string' && value.length > 5
  const number = face(look, 'bold', isLong ? 17 : 24, { lineHeight: 30, letterSpacing: -0.5 })
  return (
    <Card accessible={!useWithinPress()} style={[styles.tile, { minWidth: NARROWEST * useFontScale() }]}>
      <View style={styles.number}>
        {mark && (
          <Text aria-hidden style={styles.mark}>
            {mark}
          </Text>
        )}
        {typeof value === 'number' ? (
          <CountUp value={value} numberOfLines={1} adjustsFontSizeToFit style={number} />
        ) : (
          <Text numberOfLines={1} adjustsFontSizeToFit style={number}>
            {value}
          </Text>
        )}
        {unit && <Text style={number}>{unit}</Text>}
      </View>
      <Text numberOfLines={2} style={face(look, 'semibold', 12.5, { lineHeight: 17 })}>
        {label}
      </Text>
      {sub && <Text style={face(look, 'regular', 12, { lineHeight: 16, color: look.inkSoft })}>{sub}</Text>}
    </Card>
  )
}

/** Side by side, and below each other where larger texts need the room: four of them two by two, never three and one. */
export function StatRow({ children }: { children: ReactNode }) {
  const pairWidth = 2 * NARROWEST * useFontScale() + GAP
  const tiles = Children.toArray(children)
  if (tiles.length !== 4) return <View style={styles.row}>{tiles}</View>
  const pair = [styles.row, styles.pair, { minWidth: pairWidth }]
  return (
    <View style={styles.row}>
      <View style={pair}>{tiles.slice(0, 2)}</View>
      <View style={pair}>{tiles.slice(2)}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: GAP },
  pair: { flex: 1 },
  tile: { flex: 1, paddingVertical: 12, paddingHorizontal: 10 },
  number: { flexDirection: 'row', alignItems: 'center' },
  mark: { fontSize: 17, lineHeight: 30, marginRight: 4 },
})
