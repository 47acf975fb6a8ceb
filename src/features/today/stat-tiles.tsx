import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CountUp } from '@/ui/motion/count-up'
import { Card } from '@/ui/notebook/card'

type Props = { thisMonth: number; best: number; count: number }

/** The diary in three numbers. */
export function StatTiles({ thisMonth, best, count }: Props) {
  return (
    <View style={styles.row}>
      <StatTile label="This month" value={thisMonth} sub={thisMonth === 1 ? 'page' : 'pages'} />
      <StatTile label="Best streak" value={best} sub={best === 1 ? 'day' : 'days'} />
      <StatTile label="All time" value={count} sub={count === 1 ? 'page' : 'pages'} />
    </View>
  )
}

function StatTile({ label, value, sub }: { label: string; value: number; sub: string }) {
  const look = useNotebook()
  return (
    <Card style={styles.tile}>
      <CountUp
        value={value}
        numberOfLines={1}
        adjustsFontSizeToFit
        style={face(look, 'bold', 24, { lineHeight: 30, letterSpacing: -0.5 })}
      />
      <Text numberOfLines={2} style={face(look, 'semibold', 12.5, { lineHeight: 17 })}>
        {label}
      </Text>
      <Text style={face(look, 'regular', 12, { lineHeight: 16, color: look.inkFaint })}>{sub}</Text>
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  tile: { flex: 1, paddingVertical: 12, paddingHorizontal: 12 },
})
