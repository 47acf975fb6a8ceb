import { StyleSheet, View } from 'react-native'
import { dateWords, shortMonth } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { moodEmoji } from '@/features/moods/mood-rules'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Card } from '@/ui/notebook/card'
import { opening } from '@/ui/screen/open-path'
import { SectionLabel } from '@/ui/screen/words'
import type { PageLine } from './today-rules'

/** The pages before today's, newest first. */
export function RecentPages({ pages }: { pages: PageLine[] }) {
  return (
    <>
      <SectionLabel text="Recent" label="Open the Journal" onPress={opening('/journal')} />
      {pages.map((page) => (
        <PageRow key={page.date} {...page} />
      ))}
    </>
  )
}

function PageRow({ date, mood, preview }: PageLine) {
  const look = useNotebook()
  const emoji = moodEmoji(mood)
  return (
    <PressableScale onPress={opening(`/diary?date=${date}`)}>
      <Card style={styles.card}>
        <View style={styles.date}>
          <Text style={face(look, 'bold', 19, { lineHeight: 23, textAlign: 'center' })}>{Number(date.slice(8))}</Text>
          <Text style={face(look, 'semibold', 10.5, { ...styles.month, color: look.inkSoft })}>{shortMonth(date)}</Text>
        </View>
        <View style={styles.words}>
          <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
            {dateWords(date, 'weekday')}
            {emoji && `  ${emoji}`}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 14.5, { lineHeight: 21, color: look.inkSoft })}>
            {preview || 'No words this day.'}
          </Text>
        </View>
        <Icon name="chevron-forward" size={16} color={look.inkFaint} />
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 6, marginBottom: 6 },
  date: { minWidth: 40 },
  month: { lineHeight: 14, letterSpacing: 0.8, textAlign: 'center' },
  words: { flex: 1 },
})
