import { StyleSheet, View } from 'react-native'
import { chatPath } from '@/core/chat-path'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { UnreadBadge } from '@/features/circles/chat/unread-badge'
import { Avatar } from '@/ui/avatar'
import { select, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen-kit'
import { type Chat, callsFor } from './inbox-rules'

const AVATAR = 54

/** A chat in the list: who, what was said last, when, and how much of it is new. */
export function ChatRow({ chat, onHold }: { chat: Chat; onHold: () => void }) {
  const look = useNotebook()
  const now = useNow()
  const { id, kind, title, subtitle, peerId, username, last, lastAt, unread, mentions, muted, pinnedAt } = chat
  const isCalling = callsFor(chat)
  return (
    <Pressable
      role="link"
      accessibilityHint="Long press to pin or archive"
      onPress={() => {
        tap()
        go(chatPath({ id, kind, title, peerId, username }))
      }}
      onLongPress={() => {
        select()
        onHold()
      }}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: look.raised }]}
    >
      {kind === 'circle' ? (
        <View style={[styles.circle, { backgroundColor: look.raised }]}>
          <Icon name="people" size={24} color={look.ink} />
        </View>
      ) : (
        <Avatar url={chat.avatarUrl} mark={chat.avatarMark} name={title} size={AVATAR} />
      )}
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={face(look, isCalling ? 'heavy' : 'semibold', 16, { flex: 1, lineHeight: 22 })}>
            {title}
          </Text>
          {pinnedAt && (
            <View role="img" aria-label="Pinned">
              <Icon name="pin" size={13} color={look.inkFaint} />
            </View>
          )}
          {muted && (
            <View role="img" aria-label="Muted">
              <Icon name="notifications-off" size={13} color={look.inkFaint} />
            </View>
          )}
          {lastAt && (
            <Text style={face(look, 'medium', 12.5, { color: isCalling ? look.amberText : look.inkSoft })}>
              {ago(lastAt, new Date(now))}
            </Text>
          )}
        </View>
        <View style={styles.line}>
          <Text
            numberOfLines={1}
            style={face(look, isCalling ? 'semibold' : 'regular', 14.5, {
              flex: 1,
              lineHeight: 20,
              color: isCalling ? look.ink : look.inkSoft,
            })}
          >
            {last ?? subtitle}
          </Text>
          <UnreadBadge count={unread} mentions={mentions} muted={muted} />
        </View>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginHorizontal: -10,
    paddingHorizontal: 10,
    paddingVertical: 9,
    borderRadius: 14,
  },
  circle: { width: AVATAR, height: AVATAR, alignItems: 'center', justifyContent: 'center', borderRadius: AVATAR / 2 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  line: { minHeight: 22, flexDirection: 'row', alignItems: 'center', gap: 6 },
})
