/*
 * Draws a card with one row for each block that blocks() makes of the given days: the label on the
 * left, and on the right the average above how many of the block's days were counted. The caller
 * supplies the wording, so the card itself knows nothing of what is measured.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import type { SeriesPoint } from '../series/types'
import { blocks } from '../week-rules'

type Props = {
  days: SeriesPoint[]
  /** A week's average in words. */
  average: (value: number) => string
  /**
   * Takes the place of the average where a block's average is null; an average of 0 still goes
   * through average().
   */
  none: string
  /** What is counted: "days", "nights". */
  unit: string
}

/** The averages of the last weeks, newest first. */
export function WeekBlocks({ days, average, none, unit }: Props) {
  const look = useNotebook()
  return (
    <Card>
      <CardHead title="By week" />
      {blocks(days).map((block, at) => (
        <View key={block.label}>
          {at > 0 && <Rule />}
          <View style={styles.row}>
            <Text style={face(look, 'regular', 14, { ...styles.label, color: look.inkSoft })}>{block.label}</Text>
            <View style={styles.end}>
              <Text style={face(look, 'semibold', 14.5, { lineHeight: 19 })}>
                {block.average === null ? none : average(block.average)}
              </Text>
              <Text style={face(look, 'regular', 12, { color: look.inkSoft, lineHeight: 16 })}>
                {block.counted} of {block.days} {unit}
              </Text>
            </View>
          </View>
        </View>
      ))}
    </Card>
  )
}

/**
 * The auto margin of end keeps the figures at the right edge, also when they wrap onto a line of
 * their own.
 */
const styles = StyleSheet.create({
  // With large letters on a narrow phone the average stands below its week.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, paddingVertical: 1 },
  label: { flexGrow: 1, flexShrink: 1, lineHeight: 19 },
  end: { alignItems: 'flex-end', marginLeft: 'auto' },
})
