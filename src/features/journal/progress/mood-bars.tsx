/*
 * Draws one row for each mood group, with a bar and a share, from counts that are already made.
 * The bars are measured against the fullest group and the percentages against the total, so the
 * two differ on purpose. With a total of zero a hint takes the place of the rows, which also keeps
 * the percentage from dividing by zero.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { VALENCE_COLOR, VALENCE_LABEL } from '@/features/moods/mood-rules'
import { useFontScale } from '@/platform/text-size'
import { Card, CardHead, ProgressBar } from '@/ui/notebook-kit'
import { type ProgressStats, VALENCE_ORDER } from './progress-rules'

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

/** How many pages of the last year were written in which mood. */
export function MoodBars({ stats: { valenceCounts, valenceTotal } }: { stats: ProgressStats }) {
  const look = useNotebook()
  // The name column is 48 wide at normal text size and grows with the text, so the bars of all
  // rows begin at the same edge.
  const fontScale = useFontScale()
  // With counts of 6, 3 and 1 the bars fill 100, 50 and about 17 percent, while the texts say 60%,
  // 30% and 10%. The 1 keeps the divisor above zero when all counts are zero.
  const most = Math.max(1, ...Object.values(valenceCounts))
  const soft = face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })
  return (
    <Card>
      <CardHead title="This year in mood" />
      {valenceTotal === 0 ? (
        <Text style={soft}>No moods logged yet. Add a mood when you write to see your year take shape.</Text>
      ) : (
        <>
          {VALENCE_ORDER.map((valence, at) => {
            // Each share is rounded by itself, so they need not add up to 100: three groups with
            // one page each show 33% three times.
            const count = valenceCounts[valence]
            return (
              <View key={valence} style={[styles.row, at > 0 && styles.next]}>
                <View style={[styles.dot, { backgroundColor: VALENCE_COLOR[valence] }]} />
                <Text numberOfLines={1} style={face(look, 'medium', 14, { ...styles.name, width: 48 * fontScale })}>
                  {capital(VALENCE_LABEL[valence])}
                </Text>
                <ProgressBar pct={(count / most) * 100} height={8} color={VALENCE_COLOR[valence]} style={styles.bar} />
                <Text style={face(look, 'medium', 12.5, { ...styles.count, color: look.inkSoft })}>
                  {`${count}  ${Math.round((count / valenceTotal) * 100)}%`}
                </Text>
              </View>
            )
          })}
          <Text style={[soft, styles.foot]}>
            {valenceTotal} {valenceTotal === 1 ? 'mood' : 'moods'} logged in the last year.
          </Text>
        </>
      )}
      {/* Check-ins are counted elsewhere: whoever has made many would take the sentence for wrong. */}
      <Text style={soft}>Counted from your pages.</Text>
    </Card>
  )
}

/**
 * The bar takes the width that name and count leave. The least width and the even digits of the
 * count keep the bars' right ends in line.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  next: { marginTop: 12 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  name: { lineHeight: 19 },
  bar: { flex: 1 },
  count: { minWidth: 62, lineHeight: 17, textAlign: 'right', fontVariant: ['tabular-nums'] },
  foot: { marginTop: 12 },
})
