import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { MoodFamily } from '@/features/moods/mood-rules'
import { streakLine } from '@/features/moods/mood-signal-rules'
import { CountUp } from '@/ui/motion/count-up'
import { Gliding } from '@/ui/motion/gliding'
import { Seal } from '@/ui/motion/seal'
import { rise } from '@/ui/motion/tokens'
import { Card, CardHead } from '@/ui/notebook/card'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { LinkText } from '@/ui/screen/words'
import { pagesText, type WeekDay } from './today-rules'

type Props = {
  streak: number
  best: number
  /** All pages there are. */
  count: number
  family: MoodFamily | null
  /** Yesterday's date while its page would join two runs. */
  openDay: string | null
  week: WeekDay[]
}

/** Days in a row with a page, and the last seven of them. */
export function StreakCard({ streak, best, count, family, openDay, week }: Props) {
  const look = useNotebook()
  const isBack = streak === 0 && count > 0
  const big = face(look, 'bold', 22, { lineHeight: 27, letterSpacing: -0.5 })
  return (
    <Gliding entering={rise(0)}>
      <Card>
        <CardHead title="Your streak" right={best > 0 ? `Best ${best}` : undefined} />
        <View style={styles.row}>
          <View style={styles.words}>
            <View style={styles.line}>
              {isBack ? (
                <Text style={big}>Welcome back</Text>
              ) : (
                <View style={styles.run}>
                  <CountUp value={streak} style={big} />
                  <Text style={big}>{streak === 1 ? 'day' : 'days'}</Text>
                </View>
              )}
              <Text style={face(look, 'regular', 13.5, { ...styles.says, color: look.inkSoft })}>
                {isBack ? `${pagesText(count)} kept so far. Pick up wherever you are.` : lineOf(streak, best, family)}
              </Text>
            </View>
            {openDay && (
              <LinkText label="Yesterday is still open ›" onPress={() => opening(`/diary?date=${openDay}`)?.()} />
            )}
            <View style={styles.week}>
              {week.map((day) => (
                <DayBar key={day.day} {...day} />
              ))}
            </View>
          </View>
          {streak > 0 && <Seal value={streak} label="in a row" />}
        </View>
      </Card>
    </Gliding>
  )
}

function lineOf(streak: number, best: number, family: MoodFamily | null): string {
  if (streak === 0) return 'Write today to start a streak'
  return best > streak ? streakLine(family, `${best - streak} more to beat your best`) : 'Your best ever'
}

function DayBar({ day, letter, isToday, written, color }: WeekDay) {
  const look = useNotebook()
  const filled = color ?? (written ? look.inkFaint : isToday ? 'transparent' : look.line)
  return (
    <Pressable
      role="button"
      aria-label={`Open the page for ${dateWords(day, 'longDay')}, ${written ? 'written' : 'nothing written'}`}
      onPress={opening(`/diary?date=${day}`)}
      style={styles.day}
    >
      <View style={[styles.bar, { backgroundColor: filled, borderColor: look.ink, borderWidth: isToday ? 1.5 : 0 }]} />
      <Text
        style={face(look, isToday ? 'bold' : 'medium', 11, {
          lineHeight: 15,
          textAlign: 'center',
          color: isToday ? look.ink : look.inkSoft,
        })}
      >
        {letter}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
  says: { flexShrink: 1, lineHeight: 19 },
  words: { flex: 1 },
  run: { flexDirection: 'row', gap: 6 },
  week: { flexDirection: 'row', gap: 6, marginBottom: -6 },
  day: { flex: 1, gap: 3, paddingVertical: 6, borderRadius: 8 },
  bar: { height: 10, borderRadius: 5 },
})
