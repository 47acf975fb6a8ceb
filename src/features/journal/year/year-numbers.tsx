/*
 * Draws three tiles about a year: how many days have a page, the longest run of them, and a third
 * that follows the chosen lens. The third is either the share of days covered or the average of
 * the lens's values. The figures are worked out by the year rules on each render, and a shared
 * tile draws them or a dash.
 */
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Icon, type IconName } from '@/ui/icon'
import { CountUp } from '@/ui/motion-kit'
import { Card } from '@/ui/notebook-kit'
import { averageOf, coverageOf, type Lens, longestRun, type YearDays } from './year-rules'

/** What is coloured may be more than the days that have a page. */
type Props = { year: number; days: YearDays; coloured: YearDays; lens: Lens; today: string }

/** The year in three numbers, the last by what colours the squares. */
export function YearNumbers({ year, days, coloured, lens, today }: Props) {
  // Mood and prayed have no amounts to average, as lensValue gives null for both, so they show
  // coverage instead. Coverage counts the days that have a page, while the average also takes in
  // coloured days without one.
  const isCoverage = lens.key === 'mood' || lens.key === 'prayed'
  return (
    <View style={styles.row}>
      <Figure icon="book-outline" label="Days logged" value={days.size} />
      <Figure icon="flame-outline" label="Longest run" value={longestRun(days) || null} unit="d" />
      {isCoverage ? (
        <Figure icon="calendar-outline" label="Coverage" value={coverageOf(year, days, today)} unit="%" />
      ) : (
        <Figure
          icon={lens.icon}
          label={`Avg ${lens.label.toLowerCase()}`}
          value={averageOf(lens, coloured)}
          unit={lens.unit}
        />
      )}
    </View>
  )
}

/** With less room its label would break within a word. */
const NARROWEST = 86

/** Null: there is nothing to tell. */
type FigureProps = { icon: IconName; label: string; value: number | null; unit?: string }

/**
 * Null draws a dash and 0 is counted up to as a number. A longest run of 0 is therefore turned
 * into null by the caller, while 0 days logged shows as 0.
 */
function Figure({ icon, label, value, unit = '' }: FigureProps) {
  const look = useNotebook()
  const number = face(look, 'bold', 20, { lineHeight: 26 })
  return (
    <Card accessible style={[styles.tile, { minWidth: NARROWEST * useFontScale() }]}>
      <View style={[styles.badge, { backgroundColor: look.raised }]}>
        <Icon name={icon} size={15} color={look.ink} />
      </View>
      {value === null ? (
        <Text style={number}>—</Text>
      ) : (
        <CountUp value={value} format={(n) => `${n}${unit}`} numberOfLines={1} style={number} />
      )}
      <Text style={[kicker(look), styles.label]}>{label}</Text>
    </Card>
  )
}

/**
 * The tiles share the row evenly and wrap once their minimum widths, which grow with the font
 * scale, no longer fit.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  tile: { flex: 1, padding: 12, gap: 4 },
  badge: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  label: { fontSize: 10, letterSpacing: 0.6 },
})
