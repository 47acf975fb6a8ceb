import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useToday } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { isMuted } from '@/features/circles/circle-mutes'
import { HISTORY_FROM_LINE } from '@/features/circles/joining/visibility-store'
import { MemberSheet } from '@/features/circles/members/member-sheet'
import { useCircleDay } from '@/features/circles/use-circle-day'
import { useMembership } from '@/features/circles/use-membership'
import { Arrivals } from '@/ui/chat/for-the-ear'
import type { TalkListRef } from '@/ui/chat/talk-list'
import { useComposer } from '@/ui/chat/use-composer'
import { Page } from '@/ui/page'
import { PlacedCards } from '@/ui/placed-cards'
import { Soft } from '@/ui/screen-kit'
import { CommitmentBar } from './circle/commitment-bar'
import { doneAmong } from './circle/day-words'
import { NewChannelSheet } from './circle/new-channel-sheet'
import { ChatComposer } from './composer/chat-composer'
import { useChatTools } from './composer/use-chat-tools'
import { composerKey } from './composer/use-composer'
import { PinnedBar } from './menus/pinned-bar'
import { useBlock } from './menus/use-block'
import { useChatMenu } from './menus/use-chat-menu'
import { useMessageMenu } from './menus/use-message-menu'
import { useWallpaper } from './menus/wallpaper'
import { MessageRow } from './message/message-row'
import { messageLine } from './message/message-rules'
import { ChannelBar } from './screen/channel-bar'
import { ChatTop } from './screen/chat-top'
import { useFacts, useNames } from './screen/facts'
import { ClosedChat, LeftWords, UnknownChat } from './screen/no-chat'
import { useReading } from './screen/use-reading'
import { WhenRoomy } from './screen/when-roomy'
import { SearchBar } from './search/search-bar'
import { useChatSearch } from './search/use-chat-search'
import type { ChatKind, ChatMessage } from './thread/chat-message'
import { MessageList } from './thread/message-list'
import { ReadMarks } from './thread/read-marks'
import { useRoom } from './thread/room'
import { quoteOf } from './thread/rows'
import { useThread } from './thread/thread'
import { standsIn } from './thread/thread-live'
import { isHidden } from './thread/thread-store'
import { useChat } from './thread/use-chat'

type Params = {
  id?: string
  kind?: string
  title?: string
  peerId?: string
  username?: string
  channel?: string
  focus?: string
  walkie?: string
}

export default function ChatScreen() {
  const uid = useUserId()
  const { id = '', kind, ...link } = useParams<Params>()
  const place = [uid, id, link.channel, link.focus].join()
  return <Chat key={place} uid={uid} id={id} kind={kind === 'circle' ? 'circle' : 'dm'} link={link} />
}

type Props = { uid: string; id: string; kind: ChatKind; link: Omit<Params, 'id' | 'kind'> }

/** One chat, of a circle or of two people. */
function Chat({ uid, id, kind, link }: Props) {
  const look = useNotebook()
  const list = useRef<TalkListRef>(null)
  const [openedAt] = useState(Date.now)
  const today = useToday()
  const [sheet, setSheet] = useState<'members' | 'channel' | null>(null)
  const wanted = link.channel ?? (link.focus ? null : undefined)
  const { load, opening, isClosed, thread, channel, show, switchChannel, openNew, clear } = useChat(
    uid,
    kind,
    id,
    wanted,
  )
  const shown = useThread(thread)
  const { messages } = shown
  const key = thread ?? { uid, kind, id, channelId: null }

  const composer = useComposer<ChatMessage>(composerKey({ uid, kind, id }))
  const blocks = useBlock(uid, (isBlocked) => show(() => ({ isBlocked })))
  const isBlocked = !!opening && blocks.shown(opening.peer?.id ?? '', opening.isBlocked)
  const facts = useFacts({
    uid,
    kind,
    id,
    opening: opening && { ...opening, isBlocked },
    link,
    channelId: channel?.id ?? null,
    composer: composer.unsent,
  })
  const { chat, title } = facts
  const names = useNames(facts, messages, opening?.pins)
  const nameOf = (userId: string | null) => (userId === uid ? 'You' : (names.get(userId ?? '') ?? 'Someone'))
  const me = opening?.members.find((member) => member.id === uid)
  const { day } = useCircleDay(uid, kind === 'circle' ? id : null)
  const members = opening?.members ?? []
  const muted = isMuted(opening?.mutedUntil)
  const isShown = ({ id, createdAt }: ChatMessage) =>
    createdAt > shown.clearedUntil && !opening?.outOfSight.includes(id)
  const pins = (opening?.pins ?? []).filter((pin) => standsIn(key, pin.row) && isShown(pin))

  const tools = useChatTools(facts)
  // Whoever is called through a link has the panel before them.
  const isCalled = link.walkie === '1' && !!opening && tools.header.some((tool) => tool.key === 'walkie')
  const answerCall = useEffectEvent(() => tools.show('walkie', 'link'))
  useEffect(() => {
    if (isCalled) answerCall()
  }, [isCalled])
  // What stands around the messages wasn't loaded either.
  const reloadAll = useEffectEvent(() => load.failed && void load.reload())
  useEffect(() => {
    if (!shown.isCutOff) reloadAll()
  }, [shown.isCutOff])
  const room = useRoom(
    { uid, kind, id },
    {
      peerId: chat.kind === 'dm' ? chat.peerId : null,
      isOpen: !isClosed && (chat.kind === 'circle' || !chat.isBlocked),
      newest: messages.at(-1),
    },
  )
  useMembership(uid, kind === 'circle' && !isClosed ? id : null)
  const search = useChatSearch(key, messages, list)
  const readAt = (channel ? channel.readAt : opening?.readAt) ?? null
  // What the phone kept of it is from before one read on. It is asked for again once the line is back.
  const isKnown = load.fresh || (load.failed && load.savedAt === null)
  const reading = useReading({
    thread,
    shown,
    readAt: isKnown ? readAt : undefined,
    username: me?.username,
    list,
    focus: link.focus,
  })
  const { unread, lit, jumpTo } = reading
  const block = () => {
    if (chat.kind === 'dm' && chat.peerId) blocks.toggle(chat.peerId, chat.isBlocked)
  }
  const chatMenu = useChatMenu({
    chat: facts,
    pins,
    mutedUntil: opening?.mutedUntil,
    nameOf,
    jumpTo,
    openMembers: () => setSheet('members'),
    onRenamed: (name) => show(() => ({ title: name })),
    onMuted: (mutedUntil) => show(() => ({ mutedUntil })),
    clear: () => void clear(),
    toggleBlock: block,
  })
  const { reply, edit } = composer
  const menu = useMessageMenu({ thread: key, chat: facts, messages, reply, edit, jumpTo })
  const wallpaper = useWallpaper(uid, id)

  if (isClosed) return <ClosedChat kind={kind} title={title} composer={composer} />
  if (!opening && load.failed) return <UnknownChat title={title} onRetry={load.reload} />

  const byId = new Map(messages.map((message) => [message.id, message]))
  const quotedBy = (message: ChatMessage) => {
    const { replyToId } = message
    return replyToId && !isHidden(key, replyToId) ? (byId.get(replyToId) ?? quoteOf(message)) : null
  }
  const row = (message: ChatMessage) => {
    const quoted = quotedBy(message)
    return (
      <MessageRow
        message={message}
        thread={key}
        chat={facts}
        quoted={quoted}
        author={names.get(message.userId ?? '') ?? null}
        quotedAuthor={names.get(quoted?.userId ?? '') ?? null}
        isLit={message.id === lit || message.id === search.current}
        isRead={kind === 'dm' && message.createdAt <= (opening?.peerReadAt ?? '')}
        newCount={message.id === unread[0]?.id ? unread.length : 0}
        openedAt={openedAt}
        today={today}
        doors={menu.doors}
      />
    )
  }
  const others = messages.findLast(({ userId, sending }) => !sending && userId !== uid)
  const isGone = kind === 'dm' && !!opening && !opening.peer
  return (
    <>
      {thread && reading.isOpened && (
        <Arrivals
          key={`heard ${thread.channelId}`}
          newest={others?.createdAt ?? ''}
          say={() => (others ? `${nameOf(others.userId)}: ${messageLine(others)}` : '')}
        />
      )}
      <Page
        bare
        header={
          <>
            <ChatTop
              chat={facts}
              opening={opening}
              username={link.username}
              room={room}
              typist={room.typing && nameOf(room.typing)}
              done={day?.habit ? doneAmong(members, day).length : null}
              isCutOff={shown.isCutOff}
              tools={tools}
              search={search}
              onMembers={() => setSheet('members')}
              onMenu={chatMenu.openMenu}
            />
            {opening && opening.channels.length > 0 && (
              <ChannelBar
                channels={opening.channels}
                current={channel}
                isMuted={muted}
                onChoose={switchChannel}
                onAdd={() => setSheet('channel')}
              />
            )}
            <WhenRoomy>
              {kind === 'circle' ? (
                <CommitmentBar uid={uid} circleId={id} title={title} members={members} />
              ) : (
                <View style={styles.cards}>
                  {/* Only with a card there is a gap above it. */}
                  <View />
                  <PlacedCards place="direct chat" facts={{ conversationId: id }} order={[]} />
                </View>
              )}
              <PinnedBar pins={pins} nameOf={nameOf} onJump={jumpTo} onOpenList={chatMenu.openPins} />
            </WhenRoomy>
            {search.isOpen && <SearchBar search={search} />}
          </>
        }
        foot={
          isGone && (
            <>
              <Soft text="They have left Wendlow. Your chat stays here for you." />
              <LeftWords composer={composer} />
            </>
          )
        }
        composer={
          // What is written before the channel is known would stand in another one, or in none.
          thread &&
          !isGone && (
            <ChatComposer
              thread={thread}
              composer={composer}
              tools={tools}
              members={members}
              channel={channel?.name}
              nameOf={({ userId }) => nameOf(userId)}
              blocked={chat.kind === 'dm' && chat.isBlocked && chat.peerId ? { name: title, unblock: block } : null}
              isSearching={search.isOpen}
              onTyping={room.tellTyping}
            />
          )
        }
      >
        <View style={[styles.talk, look.isNight && wallpaper !== null && { backgroundColor: wallpaper }]}>
          <MessageList
            ref={list}
            thread={key}
            shown={shown}
            renderRow={row}
            historyLine={kind === 'circle' && opening?.historyFrom ? HISTORY_FROM_LINE : null}
            typing={room.typing ? { label: kind === 'circle' ? typingWords(names.get(room.typing)) : undefined } : null}
            mentions={reading.mentions}
            isOver={isGone}
          />
        </View>
      </Page>
      {thread && reading.isOpened && (
        <ReadMarks key={thread.channelId} thread={thread} messages={messages} readAt={readAt} />
      )}
      {menu.sheets}
      {chatMenu.sheets}
      {kind === 'circle' && (
        <>
          <NewChannelSheet
            circleId={id}
            channels={opening?.channels ?? []}
            visible={sheet === 'channel'}
            onClose={() => setSheet(null)}
            onMade={openNew}
          />
          <MemberSheet
            circleId={id}
            visible={sheet === 'members'}
            onClose={() => setSheet(null)}
            onMention={({ username }) => {
              setSheet(null)
              composer.append(`@${username}`)
            }}
          />
        </>
      )}
      {tools.panel}
    </>
  )
}

const typingWords = (name?: string) => (name ? `${within(name)} is typing…` : 'typing…')

const styles = StyleSheet.create({ talk: { flex: 1 }, cards: { gap: 10, marginHorizontal: 12 } })
