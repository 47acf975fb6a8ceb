import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { moodColor, moodEmoji } from '@/features/moods/mood-rules'
import { Card, CardHead } from '@/ui/notebook-kit'
import type { ProgressPage } from './progress-rules'

/** The newest pages by their moods. */
export function RecentMoods({ pages }: { pages: ProgressPage[] }) {
  const look = useNotebook()
  // Whoever comes back after a year has older pages alone.
  if (pages.length === 0) return null
  return (
    <Card>
      <CardHead title="Recent" />
      {pages.map(({ date, mood }, at) => (
        <View key={date} style={[styles.row, at > 0 && styles.next]}>
          <View style={[styles.square, { backgroundColor: moodColor(mood) ?? look.inkFaint }]} />
          <Text style={face(look, 'medium', 14, styles.date)}>{dateWords(date, 'date')}</Text>
          <Text style={styles.mood}>{moodEmoji(mood)}</Text>
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  next: { marginTop: 10 },
  square: { width: 12, height: 12, borderRadius: 3 },
  date: { flex: 1, lineHeight: 20 },
  mood: { fontSize: 16, lineHeight: 21 },
})
