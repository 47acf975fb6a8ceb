import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CountUp } from '@/ui/motion/count-up'
import { Card } from './card'

type Props = {
  label: string
  value: number
  /** Stands before the number: "🔥". */
  mark?: string
  /** Stands right after it: "%". */
  unit?: string
  /** What is counted, in small words below. */
  sub?: string
}

/** One number with its name. A few stand side by side, in a row with a gap of 10. */
export function StatTile({ label, value, mark, unit, sub }: Props) {
  const look = useNotebook()
  const number = face(look, 'bold', 24, { lineHeight: 30, letterSpacing: -0.5 })
  return (
    <Card style={styles.tile}>
      <View style={styles.number}>
        {mark && (
          <Text aria-hidden style={styles.mark}>
            {mark}
          </Text>
        )}
        <CountUp value={value} numberOfLines={1} adjustsFontSizeToFit style={number} />
        {unit && <Text style={number}>{unit}</Text>}
      </View>
      <Text numberOfLines={2} style={face(look, 'semibold', 12.5, { lineHeight: 17 })}>
        {label}
      </Text>
      {sub && <Text style={face(look, 'regular', 12, { lineHeight: 16, color: look.inkFaint })}>{sub}</Text>}
    </Card>
  )
}

const styles = StyleSheet.create({
  tile: { flex: 1, paddingVertical: 12, paddingHorizontal: 12 },
  number: { flexDirection: 'row', alignItems: 'center' },
  mark: { fontSize: 17, lineHeight: 30, marginRight: 4 },
})
