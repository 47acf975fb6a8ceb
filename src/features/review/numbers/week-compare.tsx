import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead } from '@/ui/notebook-kit'
import { LoadError } from '@/ui/states'
import { type CompareRow, compareWeeks } from './pattern-rules'
import { usePatternDays } from './use-pattern-days'

/** The last seven days beside the seven before. */
export function WeekCompare({ uid }: { uid: string }) {
  const today = useToday()
  const load = usePatternDays(uid, today)
  const rows = load.data ? compareWeeks(load.data.days, today) : []
  const failed = load.failed && !load.data
  if (!failed && rows.length === 0) return null
  return (
    <Card>
      <CardHead title="This week and last" />
      {failed ? (
        <LoadError compact title="Couldn't compare your weeks" onRetry={load.reload} />
      ) : (
        <>
          <Row head label="" now="Last 7 days" before="The 7 before" />
          {rows.map((row) => (
            <Row key={row.label} {...row} />
          ))}
        </>
      )}
    </Card>
  )
}

function Row({ label, now, before, head = false }: CompareRow & { head?: boolean }) {
  const look = useNotebook()
  const small = face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })
  const value = face(look, 'regular', 14.5, { lineHeight: 20, color: look.inkSoft })
  return (
    <View style={[styles.row, head ? styles.head : [styles.ruled, { borderTopColor: look.line }]]}>
      <Text style={[face(look, 'regular', 14.5, { lineHeight: 20 }), styles.label]}>{label}</Text>
      <Text style={[head ? small : face(look, 'semibold', 14.5, { lineHeight: 20 }), styles.value]}>{now}</Text>
      <Text style={[head ? small : value, styles.value]}>{before}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingVertical: 9 },
  head: { paddingTop: 0 },
  ruled: { borderTopWidth: 1 },
  label: { flex: 1.75 },
  value: { flex: 1, textAlign: 'right', fontVariant: ['tabular-nums'] },
})
