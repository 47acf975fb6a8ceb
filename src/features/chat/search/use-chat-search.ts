import { type RefObject, useState } from 'react'
import type { TalkListRef } from '@/ui/chat/talk-list'
import { tap } from '@/ui/haptics'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { standsIn } from '../thread/thread-live'
import { besides, matchesOf, placeOf } from './matches'

export type ChatSearch = {
  isOpen: boolean
  text: string
  /** How many messages hold the words, and which of them is lit: the first is 1. */
  found: number
  at: number
  /** The message that is lit. */
  current: string | null
  toggle: () => void
  write: (text: string) => void
  step: (by: 1 | -1) => void
}

/** Finds words in the messages that the phone holds of a thread, and leads the list from one to the next. */
export function useChatSearch(
  thread: ThreadKey,
  messages: readonly ChatMessage[],
  list: RefObject<TalkListRef | null>,
): ChatSearch {
  const [isOpen, setIsOpen] = useState(false)
  const [text, setText] = useState('')
  const [chosen, setChosen] = useState<ChatMessage | null>(null)
  const matches = isOpen ? matchesOf(messages, text) : []
  // What is lit stays so while older pages bring more matches above it.
  // One of another channel says nothing about this one.
  const place = placeOf(messages, matches, chosen && standsIn(thread, chosen.row) ? chosen : null)

  const lead = (id: string | null) => {
    setChosen(messages.find((message) => message.id === id) ?? null)
    if (id) list.current?.toRow(id)
  }
  return {
    isOpen,
    text,
    found: matches.length,
    ...place,
    toggle: () => {
      tap()
      setText('')
      setChosen(null)
      setIsOpen(!isOpen)
    },
    write: (words) => {
      setText(words)
      lead(matchesOf(messages, words)[0] ?? null)
    },
    step: (by) => {
      if (matches.length === 0) return
      tap()
      lead(besides(matches, place, by))
    },
  }
}
