import { StyleSheet, useWindowDimensions, View } from 'react-native'
import type { DayItem } from '@/core/day/day-lines'
import { clockTime } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { moodEmoji } from '@/features/moods/mood-rules'
import { useFontScale } from '@/platform/text-size'
import { EmojiTile } from '@/ui/emoji/emoji-tile'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { useClose } from '@/ui/notebook/close'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen/navigation'

type Props = {
  item: DayItem
  /** The first row of a list has no rule above it. */
  first?: boolean
  showTime?: boolean
  /** Keeps the arrow's room where there is none, so that the times of a list stand below each other. */
  keepsRoom?: boolean
}

/** Whether a line can be followed to where it comes from. */
export const leadsOn = ({ href }: Pick<DayItem, 'href'>): boolean =>
  !!href && hasPath(typeof href === 'string' ? href : href.pathname)

/** How many points of words in their usual size fit beside each other. */
const NARROW = 300

/** One line of a day. */
export function DayRow({ item, first = false, showTime = true, keepsRoom = false }: Props) {
  const look = useNotebook()
  const { emoji, text, detail, mood, at, href } = item
  const leads = leadsOn(item)
  const time = showTime && at ? clockTime(at) : ''
  const feeling = moodEmoji(mood)
  // A time beside them would leave large words on a narrow phone no room.
  const narrow = useWindowDimensions().width / useFontScale() < NARROW
  const when = !!time && <Text style={face(look, 'medium', 12, { ...styles.time, color: look.inkSoft })}>{time}</Text>
  const isClose = useClose()
  const row = [styles.row, isClose && styles.close, !first && { borderTopWidth: 1, borderTopColor: look.line }]
  const content = (
    <>
      <EmojiTile emoji={emoji} size={34} />
      <View style={styles.words}>
        <Text numberOfLines={narrow ? 4 : 2} style={face(look, 'medium', 15, { lineHeight: 20 })}>
          {feeling ? `${text}  ${feeling}` : text}
        </Text>
        {!!detail && (
          <Text
            numberOfLines={isClose ? 1 : 2}
            style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}
          >
            {detail}
          </Text>
        )}
        {narrow && when}
      </View>
      {!narrow && when}
      {leads ? (
        <Icon name="chevron-forward" size={15} color={look.inkFaint} />
      ) : (
        keepsRoom && <View style={styles.room} />
      )}
    </>
  )
  if (!leads || !href) return <View style={row}>{content}</View>
  return (
    <Pressable
      role="link"
      onPress={() => {
        tap()
        go(href)
      }}
      style={({ pressed }) => [row, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52, paddingVertical: 9 },
  close: { minHeight: 44, paddingVertical: 4 },
  pressed: { opacity: 0.7 },
  words: { flex: 1, gap: 1 },
  room: { width: 15 },
  time: { lineHeight: 16, fontVariant: ['tabular-nums'] },
})
