import { StyleSheet, useWindowDimensions, View } from 'react-native'
import type { ChatFacts } from '@/core/chat-places'
import { useNow } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { isMuted } from '@/features/circles/circle-mutes'
import { useFontScale } from '@/platform/text-size'
import { Avatar } from '@/ui/avatar'
import { ChatHeader } from '@/ui/chat/chat-header'
import { Icon } from '@/ui/icon'
import { HeaderAction } from '@/ui/notebook-kit'
import type { ChatTools } from '../composer/use-chat-tools'
import type { ChatSearch } from '../search/use-chat-search'
import type { Opening } from '../thread/opening'
import type { RoomNow } from '../thread/room'
import { circleStatus, peerStatus } from './status'

/** So wide is a phone, at the usual text size, where beside the buttons there is room for: */
const ROOM_FOR = { mark: 430, picture: 340, tools: 260 }

type Props = {
  chat: ChatFacts
  opening: Opening | null
  /** As the link told it. */
  username: string | undefined
  room: RoomNow
  /** The name of who is typing. */
  typist: string | null
  /** How many have done the circle's habit today; null where that isn't known. */
  done: number | null
  /** There is no connection: what is shown may be old. */
  isCutOff: boolean
  tools: ChatTools
  search: ChatSearch
  onMembers: () => void
  onMenu: () => void
}

/** The chat's header, filled. */
export function ChatTop({
  chat,
  opening,
  username,
  room,
  typist,
  done,
  isCutOff,
  tools,
  search,
  onMembers,
  onMenu,
}: Props) {
  const now = useNow()
  const width = useWindowDimensions().width / useFontScale()
  const inCircle = chat.chat.kind === 'circle'
  const { isPeerHere, peerLeftAt } = room
  const two = { isTyping: typist !== null, isHere: isPeerHere, leftAt: peerLeftAt }
  const { peer, members = [], mutedUntil } = opening ?? {}
  const hasPeer = chat.chat.kind === 'dm' && chat.chat.peerId !== null
  const canCall = inCircle || (chat.chat.kind === 'dm' && hasPeer && !chat.chat.isBlocked)
  const status = isCutOff
    ? 'No connection'
    : inCircle
      ? circleStatus(typist, members.length, done)
      : hasPeer
        ? peerStatus({ ...two, username: peer?.username ?? username }, now)
        : ''
  return (
    <ChatHeader
      title={chat.title}
      picture={
        width < (inCircle ? ROOM_FOR.mark : ROOM_FOR.picture) ? null : inCircle ? (
          <CircleMark />
        ) : (
          <Avatar url={peer?.avatarUrl} mark={peer?.avatarMark} name={chat.title} size={38} />
        )
      }
      status={status}
      tone={isCutOff ? undefined : typist !== null ? 'typing' : isPeerHere ? 'online' : undefined}
      isMuted={inCircle && isMuted(mutedUntil)}
      onTitle={inCircle ? onMembers : undefined}
    >
      {/* The tray has them, too. */}
      {canCall &&
        width >= ROOM_FOR.tools &&
        tools.header.map(({ key, icon, label, onPress }) => (
          <HeaderAction key={key} icon={icon} label={label} onPress={onPress} />
        ))}
      <HeaderAction icon="search" label="Search this chat" isOn={search.isOpen} onPress={search.toggle} />
      <HeaderAction icon="ellipsis-vertical" label="Chat menu" onPress={onMenu} />
    </ChatHeader>
  )
}

function CircleMark() {
  const look = useNotebook()
  return (
    <View style={[styles.mark, { backgroundColor: look.raised }]}>
      <Icon name="people" size={19} color={look.inkSoft} />
    </View>
  )
}

const styles = StyleSheet.create({
  mark: { width: 38, height: 38, alignItems: 'center', justifyContent: 'center', borderRadius: 19 },
})
