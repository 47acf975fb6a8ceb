import { StyleSheet, View } from 'react-native'
import { WEEKDAYS } from '@/core/days'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { WeekCell } from '@/features/growth/streak-rules'

type Props = {
  days: WeekCell[]
  /** "#" and six digits. */
  hex: string
  labels?: boolean
}

/** A habit's week in its own colour, from Sunday. */
export function WeekTicks({ days, hex, labels = false }: Props) {
  const look = useNotebook()
  const kept = days.flatMap(({ status }, day) => (status === 'done' ? [WEEKDAYS[day]] : []))
  return (
    <View
      accessible
      role="img"
      aria-label={kept.length > 0 ? `Done on ${kept.join(', ')}` : 'No day done'}
      style={[styles.week, { gap: labels ? 9 : 5 }]}
    >
      {days.map((day, at) => (
        <View key={day.date} style={styles.day}>
          <View style={[styles.dot, dotLook(look, day, hex)]} />
          {labels && (
            <Text
              style={face(look, day.isToday ? 'bold' : 'medium', 9.5, {
                lineHeight: 12,
                color: day.isToday ? look.ink : look.inkFaint,
              })}
            >
              {WEEKDAYS[at]?.charAt(0)}
            </Text>
          )}
        </View>
      ))}
    </View>
  )
}

function dotLook(look: NotebookLook, { status, due, future, isToday }: WeekCell, hex: string) {
  if (status === 'done') return { backgroundColor: hex, borderColor: hex }
  if (status === 'skipped') return { backgroundColor: `${hex}40`, borderColor: `${hex}66` }
  if (!due) return { backgroundColor: look.line, borderColor: look.line, transform: [{ scale: 0.7 }] }
  return { borderColor: isToday ? look.inkSoft : future ? look.line : look.lineStrong }
}

const styles = StyleSheet.create({
  week: { flexDirection: 'row' },
  day: { alignItems: 'center', gap: 3 },
  dot: { width: 10, height: 10, borderWidth: 1.5, borderRadius: 5 },
})
