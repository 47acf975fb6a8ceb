import { useRef, useState } from 'react'
import { View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AboutBar } from '@/ui/chat/about-bar'
import { Bubble, Quote } from '@/ui/chat/bubble'
import { ChatHeader } from '@/ui/chat/chat-header'
import { EntryRow } from '@/ui/chat/entry-row'
import { SwipeToReply } from '@/ui/chat/swipe-to-reply'
import { TalkList, type TalkListRef } from '@/ui/chat/talk-list'
import { TypingBubble } from '@/ui/chat/typing-bubble'
import { toast } from '@/ui/motion/toast'
import { HeaderAction } from '@/ui/notebook-kit'
import { Composer, ComposerButton } from '@/ui/screen-kit'
import { LONG } from './frame'

type Row = { id: string; text: string; own: boolean; quote?: string }

const say = (place: number): Row => ({
  id: `row-${place}`,
  text: place % 7 === 0 ? `${place}: ${LONG}` : `${place}: ${'well '.repeat(place % 11)}`,
  own: place % 3 === 0,
  quote: place % 10 === 0 ? LONG : undefined,
})
const between = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => say(from + at))

/** A talk that goes on: what is written answers itself, and older rows come as one reads back. Digits alone lead to a row. */
export function ChatGallery() {
  const look = useNotebook()
  const list = useRef<TalkListRef>(null)
  const [rows, setRows] = useState(() => between(5000, 5030))
  const [text, setText] = useState('')
  const [typing, setTyping] = useState(false)
  const [lit, setLit] = useState('')

  const older = () => {
    const first = Number(rows[0]?.id.slice(4))
    setTimeout(
      () => setRows((now) => (now[0]?.id === `row-${first}` ? [...between(first - 50, first), ...now] : now)),
      200,
    )
  }
  const send = () => {
    setText('')
    if (/^\d+$/.test(text)) {
      setLit(`row-${text}`)
      return list.current?.toRow(`row-${text}`)
    }
    const id = `own-${Date.now()}`
    setRows((now) => [...now, { id, text, own: true }])
    setTyping(true)
    setTimeout(() => {
      setTyping(false)
      setRows((now) => [...now, { id: `${id}-answer`, text: `You say: ${text}`, own: false }])
    }, 1500)
  }
  return (
    <View style={{ flex: 1 }}>
      <ChatHeader title={LONG} tag="BOT" picture={null} status={LONG} isMuted>
        <HeaderAction icon="ellipsis-vertical" label="Chat menu" onPress={older} />
      </ChatHeader>
      <TalkList
        ref={list}
        rows={rows}
        onOlder={older}
        above={
          <EntryRow
            icon="archive-outline"
            label="Older"
            title={LONG}
            tag="BOT"
            words={LONG}
            lines={1}
            isNew
            onPress={older}
          />
        }
        below={typing ? <TypingBubble label="River is typing…" /> : null}
        renderRow={(row) => (
          <SwipeToReply
            own={row.own}
            onReply={() => toast.show({ text: `Answer ${row.id}` })}
            onLongPress={() => toast.show({ text: `Menu of ${row.id}` })}
            onDoubleTap={() => toast.show({ text: `Heart for ${row.id}` })}
          >
            <Bubble own={row.own} lit={row.id === lit}>
              {row.quote && <Quote name="River" text={row.quote} by="You" />}
              <Text style={[face(look, 'regular', 15), { lineHeight: 21 }]}>{row.text}</Text>
            </Bubble>
          </SwipeToReply>
        )}
      />
      <Composer
        above={<AboutBar title="Replying to River" line={LONG} close="Don't reply" onClose={() => {}} />}
        start={<ComposerButton sign="/" label="Commands" onPress={() => {}} />}
        value={text}
        onChangeText={setText}
        placeholder="Say something"
        onSend={send}
      />
    </View>
  )
}
