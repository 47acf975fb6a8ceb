import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { dateNear, dayLabel, monthAndYear, shortMonth } from '@/core/date-words'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { moodEmoji } from '@/features/moods/mood-rules'
import { Icon } from '@/ui/icon'
import { WillSyncTag } from '@/ui/offline-notices'
import { Pressable } from '@/ui/pressable'
import { JournalImage } from '../photos/private-image'
import type { JournalDay } from './journal-rules'

export function MonthHeading({ month }: { month: string }) {
  const look = useNotebook()
  return (
    <Text role="heading" aria-level={2} style={[kicker(look), styles.month]}>
      {monthAndYear(month)}
    </Text>
  )
}

type Props = {
  day: JournalDay
  today: string
  waiting: boolean
  /** Without them there is nowhere to go. */
  onPage?: (date: string) => void
  onDay?: (date: string) => void
}

/** On a narrower phone the arrow would push the link to the day into a line of its own. */
const ROOM_FOR_ARROW = 350

/**
 * A diary page in the list: it opens the page, and its link the whole day. Somebody scrolls through years of them, so a
 * row holds nothing that moves by itself.
 */
export function PageRow({ day, today, waiting, onPage, onDay }: Props) {
  const look = useNotebook()
  const { width } = useWindowDimensions()
  const { date, thumb, photoCount, content } = day
  const number = Number(date.slice(8))
  const feeling = moodEmoji(day.mood)
  const words = (
    <>
      <View style={styles.line}>
        <Text
          numberOfLines={1}
          style={face(look, 'semibold', 15, { ...styles.label, color: thumb ? look.amberText : look.ink })}
        >
          {dayLabel(date, today)}
        </Text>
        {thumb && (
          <Text numberOfLines={1} style={face(look, 'semibold', 11, { ...styles.numbered, color: look.inkSoft })}>
            {`${shortMonth(date)} ${number}`}
          </Text>
        )}
        {feeling && <Text style={styles.mood}>{feeling}</Text>}
        {waiting && <WillSyncTag />}
        {onDay && <DayLink date={dateNear(date, today)} onPress={() => onDay(date)} />}
      </View>
      <Text numberOfLines={2} style={face(look, 'regular', 14.5, { lineHeight: 21, color: look.inkSoft })}>
        {content || 'No words this day.'}
      </Text>
    </>
  )
  const card = [styles.card, look.shadow, { backgroundColor: look.sheet, borderColor: look.line }]
  const press = { role: 'link', disabled: !onPage, onPress: () => onPage?.(date) } as const
  if (thumb) {
    return (
      <Pressable {...press} style={({ pressed }) => [card, pressed && styles.held]}>
        <View style={styles.picture}>
          <JournalImage path={thumb} style={styles.photo} />
          {photoCount > 1 && <PhotoCount count={photoCount} />}
        </View>
        <View style={styles.below}>{words}</View>
      </Pressable>
    )
  }
  return (
    <Pressable {...press} style={({ pressed }) => [card, styles.plain, pressed && styles.held]}>
      <View style={styles.date}>
        <Text style={face(look, 'bold', 24, { lineHeight: 28, fontVariant: ['tabular-nums'] })}>{number}</Text>
        <Text style={face(look, 'semibold', 11, { ...styles.shortMonth, color: look.inkSoft })}>
          {shortMonth(date)}
        </Text>
      </View>
      <View style={styles.words}>{words}</View>
      {width >= ROOM_FOR_ARROW && <Icon name="chevron-forward" size={16} color={look.inkFaint} />}
    </Pressable>
  )
}

function DayLink({ date, onPress }: { date: string; onPress: () => void }) {
  const look = useNotebook()
  return (
    <Pressable
      role="link"
      aria-label={`See the day: ${date}`}
      hitSlop={{ top: 12, bottom: 12, left: 10, right: 6 }}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressed]}
    >
      <Text style={face(look, 'semibold', 12.5, { lineHeight: 18, color: look.inkSoft })}>See the day</Text>
    </Pressable>
  )
}

function PhotoCount({ count }: { count: number }) {
  return (
    <View accessible aria-label={`${count} photos`} style={styles.count}>
      <Icon name="images" size={12} color="#FFFFFF" />
      <Text style={styles.countText}>{count}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  month: { marginTop: 8, marginBottom: 10, lineHeight: 16 },
  card: { borderWidth: 1, borderRadius: 18, marginBottom: 14 },
  plain: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16, paddingVertical: 14 },
  date: { minWidth: 40, alignItems: 'center' },
  shortMonth: { letterSpacing: 0.8, lineHeight: 14 },
  words: { flex: 1, gap: 3 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 7, minHeight: 22 },
  label: { flexShrink: 1, lineHeight: 20 },
  numbered: { flexShrink: 0, lineHeight: 20, letterSpacing: 0.8 },
  link: { marginLeft: 'auto' },
  mood: { fontSize: 16, lineHeight: 20 },
  pressed: { opacity: 0.6 },
  held: { opacity: 0.85, transform: [{ scale: 0.985 }] },
  picture: { borderTopLeftRadius: 17, borderTopRightRadius: 17, overflow: 'hidden' },
  photo: { width: '100%', height: 190 },
  below: { gap: 3, paddingHorizontal: 16, paddingTop: 11, paddingBottom: 14 },
  count: {
    position: 'absolute',
    top: 10,
    right: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: 999,
    // Over a photo, in both looks.
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
  countText: { color: '#FFFFFF', fontSize: 12, lineHeight: 16, fontWeight: '600' },
})
