import { memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ChatFacts } from '@/core/chat-places'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { HOST_ID } from '@/features/circles/host/host-rules'
import { SwipeToReply } from '@/ui/chat/swipe-to-reply'
import { HeartPop, QUICK_REACTION } from '@/ui/emoji/heart-pop'
import { ReactionPill } from '@/ui/emoji/reactions'
import { bump } from '@/ui/haptics'
import { cardsAt, Placed } from '@/ui/placed-cards'
import { type ChatMessage, isSent, type ThreadKey } from '../thread/chat-message'
import { HostMessage } from './host-message'
import { MessageBubble } from './message-bubble'
import { reactionGroups } from './message-rules'
import { type Doors, pressOf } from './presses'
import { reactTo } from './react-to'
import { useShownAs } from './shown-as'

export type MessageRowProps = {
  message: ChatMessage
  thread: ThreadKey
  chat: ChatFacts
  /** The message that it answers, where it can be found. */
  quoted: ChatMessage | null
  /** Who wrote it, and who wrote that message; null while nobody knows it. */
  author: string | null
  quotedAuthor: string | null
  /** Found, or jumped to. */
  isLit: boolean
  /** The other one has read it. */
  isRead: boolean
  /** On the first message that the person hasn't seen: how many there are from here on. */
  newCount?: number
  /** When the chat was opened: what came since moves once. */
  openedAt: number
  today: string
  doors: Doors
}

/**
 * One message of a chat, with what belongs to it above and below. Whatever comes into the chat has all rows looked at: only
 * those are drawn anew for which something has changed.
 */
export const MessageRow = memo(function Row(props: MessageRowProps) {
  const { message, thread, chat, author, newCount = 0, doors } = props
  const look = useNotebook()
  const isOwn = message.userId === chat.uid
  const isHost = message.userId === HOST_ID
  const groups = isHost ? [] : reactionGroups(message.reactions, chat.uid)
  return (
    <>
      {newCount > 0 && <NewFromHere count={newCount} />}
      {chat.chat.kind === 'circle' && !isOwn && !isHost && (
        <Text numberOfLines={1} style={face(look, 'semibold', 12.5, { ...styles.author, color: look.inkSoft })}>
          {author ?? '…'}
        </Text>
      )}
      {isHost ? (
        <HostMessage key={message.id} message={message} thread={thread} chat={chat} />
      ) : (
        <Body {...props} isOwn={isOwn} />
      )}
      {groups.length > 0 && (
        <View style={[styles.reactions, isOwn && styles.own]}>
          {groups.map(({ emoji, count, mine }, index) => (
            <ReactionPill
              key={emoji}
              id={message.id}
              emoji={emoji}
              // Nobody sees how many liked what somebody else said.
              count={isOwn ? count : 0}
              mine={mine}
              index={index}
              onPress={() => reactTo(thread, message, emoji)}
              onLongPress={() => doors.menu(message)}
            />
          ))}
        </View>
      )}
    </>
  )
})

function Body({ isOwn, ...props }: MessageRowProps & { isOwn: boolean }) {
  const { message, thread, chat, isLit, doors } = props
  const [hearts, setHearts] = useState({ id: '', count: 0 })
  const facts = { ...chat, message, isLit }
  const inCircle = chat.chat.kind === 'circle'
  const isBlocked = chat.chat.kind === 'dm' && chat.chat.isBlocked
  const { media } = useShownAs(message)
  const card = inCircle && isSent(message) && Object.values(cardsAt('chat message')).find(({ when }) => when?.(facts))
  const menu = () => {
    bump()
    doors.menu(message)
  }
  const love = async () => {
    const { id } = message
    if (await reactTo(thread, message, QUICK_REACTION))
      setHearts((last) => ({ id, count: last.id === id ? last.count + 1 : 1 }))
  }
  return (
    <SwipeToReply
      own={isOwn}
      disabled={!isSent(message)}
      onReply={isBlocked ? undefined : () => doors.reply(message)}
      onLongPress={menu}
      onTap={card ? undefined : pressOf(message, media, doors)}
      onDoubleTap={card || isBlocked || !isSent(message) ? undefined : love}
    >
      {card ? <Placed key={message.id} card={card} facts={facts} /> : <MessageBubble {...props} isOwn={isOwn} />}
      <HeartPop
        // Beside a card with the same key, that card would stay when the row goes on to another message.
        key={`heart ${message.id}`}
        trigger={hearts.id === message.id ? hearts.count : 0}
        toward={isOwn ? 'end' : 'start'}
      />
    </SwipeToReply>
  )
}

function NewFromHere({ count }: { count: number }) {
  const look = useNotebook()
  return (
    <View style={styles.divider}>
      <View style={[styles.line, { backgroundColor: look.amber }]} />
      <Text style={face(look, 'semibold', 12, { color: look.amberText })}>
        {`${count} new ${count === 1 ? 'message' : 'messages'}`}
      </Text>
      <View style={[styles.line, { backgroundColor: look.amber }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  author: { marginLeft: 6, marginBottom: 3, lineHeight: 17 },
  reactions: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, marginTop: -8, marginBottom: 8, marginHorizontal: 8 },
  own: { justifyContent: 'flex-end' },
  divider: { flexDirection: 'row', alignItems: 'center', gap: 10, marginVertical: 12 },
  line: { flex: 1, height: 1 },
})
