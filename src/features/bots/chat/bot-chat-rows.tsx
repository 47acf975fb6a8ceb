import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { EntryRow } from '@/ui/chat/entry-row'
import { go, LinkText } from '@/ui/screen-kit'
import { loadBotChats } from './bot-chats-store'

/** So many stand above one's chats with people until one asks for all. */
const FIRST = 5

/** One's chats with bots, above those with people. */
export function BotChatRows({ uid }: { uid: string }) {
  const { data } = useLoad(uid ? `bot-chats:${uid}` : null, loadBotChats, ['bot_chats', 'bot_messages'], 'bot-chats')
  const [showsAll, setShowsAll] = useState(false)
  const chats = data?.state === 'ready' ? data.value : []
  const shown = showsAll ? chats : chats.slice(0, FIRST)
  return (
    <>
      {shown.map(({ chatId, name, lastBody, lastFromBot, unread, muted }) => (
        <EntryRow
          key={chatId}
          icon="hardware-chip-outline"
          label={`${name}, a bot${unread ? ', new message' : ''}`}
          title={name}
          tag="BOT"
          words={lastBody && `${lastFromBot ? '' : 'You: '}${lastBody}`}
          lines={1}
          isNew={unread}
          isMuted={muted}
          onPress={() => go(`/bot/${chatId}`)}
        />
      ))}
      {chats.length > shown.length && (
        <LinkText
          label={`All ${chats.length} chats with bots`}
          onPress={() => setShowsAll(true)}
          style={{ marginLeft: 66, marginVertical: 8 }}
        />
      )}
    </>
  )
}
