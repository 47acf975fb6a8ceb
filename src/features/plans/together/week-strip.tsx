import { StyleSheet, View } from 'react-native'
import { WEEKDAYS, weekdayOf } from '@/core/days'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { BuddyDay } from './buddy-rules'

/** Seven days, the last of them today: on which something was done. */
export function WeekStrip({ days }: { days: BuddyDay[] }) {
  const look = useNotebook()
  const kept = days.filter(({ state }) => state === 'kept').length
  return (
    <View accessible role="img" aria-label={`${kept} of the last 7 days had something done`} style={styles.strip}>
      {days.map(({ date, state }, place) => {
        const isToday = place === days.length - 1
        return (
          <View key={date} style={styles.day}>
            <View style={styles.room}>
              <View style={markLook(look, state)} />
            </View>
            <Text
              style={face(look, isToday ? 'bold' : 'medium', 12, {
                lineHeight: 16,
                color: isToday ? look.ink : look.inkSoft,
              })}
            >
              {WEEKDAYS[weekdayOf(date)]?.charAt(0)}
            </Text>
          </View>
        )
      })}
    </View>
  )
}

function markLook(look: NotebookLook, state: BuddyDay['state']) {
  if (state === 'kept') return [styles.dot, { backgroundColor: look.amber }]
  if (state === 'rest') return [styles.dash, { backgroundColor: look.lineStrong }]
  if (state === 'off') return [styles.small, { backgroundColor: look.line }]
  return [styles.dot, styles.ring, { borderColor: state === 'today' ? look.ink : look.lineStrong }]
}

const styles = StyleSheet.create({
  // The first mark and the last stand on the edges of what is above them.
  strip: { flexDirection: 'row', justifyContent: 'space-between', marginHorizontal: -7 },
  day: { width: 30, alignItems: 'center', gap: 4 },
  room: { height: 18, justifyContent: 'center' },
  dot: { width: 16, height: 16, borderRadius: 8 },
  ring: { borderWidth: 1.5 },
  dash: { width: 12, height: 3, borderRadius: 2 },
  small: { width: 6, height: 6, borderRadius: 3 },
})
