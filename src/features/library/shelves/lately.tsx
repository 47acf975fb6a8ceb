import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { moodEmoji } from '@/features/moods/mood-rules'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead } from '@/ui/notebook-kit'
import { LinkText } from '@/ui/screen-kit'
import { Cover } from '../cover'
import { eventSentence, friendlyDay, STATUS_META } from '../item-rules'
import { openThing } from './open-thing'
import type { LatelyEntry } from './shelf-rules'

const FEW = 6
const MANY = 30

/** What was moved and thought on one's shelves, day by day. */
export function Lately({ entries }: { entries: LatelyEntry[] }) {
  const look = useNotebook()
  const today = useToday()
  const [isLong, setLong] = useState(false)
  if (entries.length === 0) return null
  const shown = entries.slice(0, isLong ? MANY : FEW)
  return (
    <Animated.View entering={rise(2)}>
      <Card>
        <CardHead
          title="Lately"
          end={
            entries.length > FEW && (
              <LinkText label={isLong ? 'Show less' : 'Show more'} onPress={() => setLong(!isLong)} />
            )
          }
        />
        {shown.map((entry, place) => (
          <View key={entry.id}>
            {entry.date !== shown[place - 1]?.date && (
              <Text style={[kicker(look), styles.day, place > 0 && styles.next]}>{friendlyDay(entry.date, today)}</Text>
            )}
            <Entry {...entry} />
          </View>
        ))}
      </Card>
    </Animated.View>
  )
}

function Entry({ item, event, note }: LatelyEntry) {
  const look = useNotebook()
  const words = face(look, 'regular', 13.5, { flexShrink: 1, lineHeight: 19, color: look.inkSoft })
  const status = event && STATUS_META[event.to_status]
  return (
    <PressableScale role="link" onPress={() => openThing(item.id)} style={styles.entry}>
      <Cover url={item.cover_url} niche={item.niche} width={32} height={46} radius={5} iconSize={14} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
          {item.title}
        </Text>
        {event && status && (
          <View style={styles.move}>
            <Icon name={status.icon} size={14} color={status.color} />
            <Text style={words}>{eventSentence(item.niche, event.from_status, event.to_status)}</Text>
          </View>
        )}
        {note && (
          <Text numberOfLines={2} style={words}>
            {[moodEmoji(note.mood), note.body].filter(Boolean).join(' ')}
          </Text>
        )}
      </View>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  day: { marginBottom: 2 },
  next: { marginTop: 12 },
  entry: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 6 },
  words: { flex: 1 },
  move: { flexDirection: 'row', alignItems: 'center', gap: 5 },
})
