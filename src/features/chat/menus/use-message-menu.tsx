import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import type { ChatFacts } from '@/core/chat-places'
import { useVisit } from '@/core/use-visit'
import { useTermsGate } from '@/features/safety/terms-gate'
import { useOpensFiles } from '@/ui/chat/open-file'
import { EmojiPicker } from '@/ui/emoji-kit'
import { success } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import type { Photo } from '../message/message-photo'
import { PhotoViewer } from '../message/photo-viewer'
import type { Doors } from '../message/presses'
import { reactTo } from '../message/react-to'
import { holdOpened } from '../message/view-once'
import { stopGone, stopVoice } from '../message/voice'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { hide, unsend } from '../thread/message-actions'
import { discard, tryAgain } from '../thread/sending'
import { say, wasDone } from '../told'
import { EditHistorySheet } from './edit-history-sheet'
import { ForwardSheet } from './forward-sheet'
import type { MessageChoice } from './menu-rules'
import { MessageMenu } from './message-menu'
import { pinWords, saveToDay, setPinned } from './message-store'

type Asked = {
  thread: ThreadKey
  chat: ChatFacts
  /** Those that are shown: nothing is opened of one that was taken back. */
  messages: readonly ChatMessage[]
  /** Takes a message into the composer, to answer it or to change it. */
  reply: (message: ChatMessage) => void
  edit: (message: ChatMessage, words: string) => void
  /** Brings a message into view. */
  jumpTo: (id: string) => void
}

/** A voice ends with the visit to its chat. */
const heardHere = () => stopVoice

/** The sheet over the chat, and the message that it is about. A report of it is written on a sheet above the menu. */
type Open = { sheet: 'menu' | 'emoji' | 'forward' | 'history'; message: ChatMessage; isReporting?: true }

/**
 * What a press on a message of a chat leads to. The chat gives the `doors` to its rows, and draws the `sheets`, whichever of
 * them is open.
 */
export function useMessageMenu({ thread, chat, messages, reply, edit, jumpTo }: Asked) {
  const [open, setOpen] = useState<Open | null>(null)
  const [large, setLarge] = useState<{ photo: Photo; of: string } | null>(null)
  const gate = useTermsGate(thread.uid)
  useVisit(heardHere)
  useOpensFiles()
  useEffect(() => holdOpened(chat.chat.id), [chat.chat.id])
  useEffect(() => stopGone((id) => messages.some((message) => message.id === id)), [messages])
  const close = () => setOpen(null)
  const isThere = (id: string) => messages.some((message) => message.id === id)
  if (large && !isThere(large.of)) setLarge(null)
  const at = (sheet: Open['sheet']) => (open?.sheet === sheet ? open.message : null)
  // It is passed on as it reads by then, or not at all.
  const passed = messages.find(({ id }) => id === at('forward')?.id) ?? null
  // A report goes on: what it is about is hidden as soon as it is filed.
  if (open && !open.isReporting && !isThere(open.message.id)) close()
  const menu = at('menu')
  const picking = at('emoji')

  const doors: Doors = {
    menu: (message) => setOpen({ sheet: 'menu', message }),
    reply,
    photo: (photo, { id }) => setLarge({ photo, of: id }),
    jumpTo,
  }
  const choose = (message: ChatMessage, choice: Exclude<MessageChoice, 'report' | 'react'>) => {
    if (choice === 'forward' || choice === 'history') return setOpen({ sheet: choice, message })
    close()
    if (choice === 'reply') return reply(message)
    if (choice === 'edit') return edit(message, message.content)
    if (choice === 'again') void gate.send(() => tryAgain(thread, message.id)).then((sent) => wasDone(sent, NOT_SENT))
    else void act(thread, message, choice)
  }
  const react = (message: ChatMessage, emoji: string) => {
    close()
    void reactTo(thread, message, emoji)
  }

  const sheets = (
    <>
      <Sheet visible={menu !== null} onClose={close} label="Message">
        {menu && (
          <MessageMenu
            message={menu}
            chat={chat}
            onChoose={(choice) => choose(menu, choice)}
            onReact={(emoji) => react(menu, emoji)}
            onMoreEmoji={() => setOpen({ sheet: 'emoji', message: menu })}
            onReport={() => setOpen({ sheet: 'menu', message: menu, isReporting: true })}
            onReported={() => void hide(thread, menu.id)}
            onClose={close}
          />
        )}
      </Sheet>
      <Sheet visible={picking !== null} onClose={close} label="Every emoji" style={styles.emoji}>
        {picking && <EmojiPicker initialCategory="people" onPick={(emoji) => react(picking, emoji)} />}
      </Sheet>
      <ForwardSheet message={passed} from={thread.id} send={gate.send} onClose={close} />
      <EditHistorySheet message={at('history')} onClose={close} />
      <PhotoViewer photo={large?.photo ?? null} onClose={() => setLarge(null)} />
      {gate.termsSheet}
    </>
  )
  return { doors, sheets }
}

const NOT_SENT = 'Not sent. Try again.'

type Act = 'discard' | 'hide' | 'unsend' | 'save' | 'pin'

/** What is done at once. Its failure is said over the chat, where the message then stands as before. */
async function act(thread: ThreadKey, message: ChatMessage, choice: Act) {
  const { id, pinnedAt } = message
  if (choice === 'discard') return discard(thread, id)
  if (choice === 'hide') return wasDone(await hide(thread, id), HIDE_WORDS)
  if (choice === 'unsend') return wasDone(await unsend(thread, id), "Couldn't delete that message")
  if (choice === 'save') {
    if (wasDone(await saveToDay(id), SAVE_WORDS)) tell("Saved to today's page")
    return
  }
  if (wasDone(await setPinned(id, !pinnedAt), pinWords(!pinnedAt))) tell(pinnedAt ? 'Unpinned' : 'Pinned for everyone')
}

const HIDE_WORDS = { missing: 'Could not delete. Try again.', otherwise: "Couldn't hide that message" }

const SAVE_WORDS = {
  'save:not_found': "That message can't be saved any more.",
  missing: "Saving to your day isn't available yet.",
  offline: "Couldn't save that. Check your connection and try again.",
  otherwise: "Couldn't save that message.",
}

function tell(text: string) {
  success()
  say(text)
}

const styles = StyleSheet.create({ emoji: { paddingHorizontal: 0 } })
