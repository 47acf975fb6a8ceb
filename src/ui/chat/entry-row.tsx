import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Tag } from '@/ui/notebook/tag'
import { Pressable } from '@/ui/pressable'

type Props = {
  icon: IconName
  /** What a screen reader says before the words. */
  label: string
  title: string
  tag?: string
  words?: string | null
  /** Of words that others wrote, only so many lines. */
  lines?: number
  /** Something in it hasn't been seen. */
  isNew?: boolean
  isMuted?: boolean
  leads?: boolean
  onPress: () => void
}

/** A row among one's chats that is no chat with people: a bot, the archive. */
export function EntryRow({
  icon,
  label,
  title,
  tag,
  words,
  lines,
  isNew = false,
  isMuted = false,
  leads = false,
  onPress,
}: Props) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={words ? `${label}. ${words}` : label}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: look.raised }]}
    >
      <View style={[styles.icon, { backgroundColor: look.sheet, borderColor: look.line }]}>
        <Icon name={icon} size={20} color={look.amberText} />
      </View>
      <View style={styles.words}>
        <View style={styles.title}>
          <Text
            numberOfLines={lines && 1}
            style={face(look, isNew ? 'heavy' : 'semibold', 15.5, { flexShrink: 1, lineHeight: 21 })}
          >
            {title}
          </Text>
          {tag && <Tag text={tag} />}
          {isMuted && <Icon name="notifications-off" size={13} color={look.inkFaint} />}
        </View>
        {!!words && (
          <Text
            numberOfLines={lines}
            style={face(look, 'regular', 13, { lineHeight: 18, color: isNew ? look.ink : look.inkSoft })}
          >
            {words}
          </Text>
        )}
      </View>
      {isNew && <View style={[styles.ring, { borderColor: look.amber }]} />}
      {leads && <Icon name="chevron-forward" size={18} color={look.inkFaint} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginHorizontal: -10,
    paddingHorizontal: 10,
    paddingVertical: 7,
    borderRadius: 14,
  },
  // As wide as the pictures of people's chats.
  icon: { width: 54, height: 40, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 14 },
  words: { flex: 1, minWidth: 0 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  ring: { width: 11, height: 11, marginRight: 4, borderWidth: 2.5, borderRadius: 6 },
})
