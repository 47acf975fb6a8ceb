import { useSyncExternalStore } from 'react'
import { heldWhile, useHeld } from '@/core/data/use-held'
import type { BotMessage } from '../records'
import type { Outgoing, Press } from './talk-store'

type State = {
  /** Words are on their way, or a change to some. */
  isBusy: boolean
  /** Stands in the chat from the press on, until the chat itself brings it. */
  written: BotMessage | null
  /** A quick reply that may have arrived: pressed again, it is the same message. */
  unsure: Outgoing | null
  /** The button that waits for the bot's answer. */
  pressed: Pick<Press, 'messageId' | 'data'> | null
  /** The last press on one that may have arrived: made again, it is the same one, until the bot has answered it. */
  lastPress: (Press & { at: number }) | null
}

type Shown = { messages: readonly BotMessage[]; refresh: () => Promise<unknown> }

function openWork(key: string) {
  let state: State = { isBusy: false, written: null, unsure: null, pressed: null, lastPress: null }
  let chat: Shown = { messages: [], refresh: async () => {} }
  const listeners = new Set<() => void>()
  const work = {
    state: () => state,
    put(part: Partial<State>) {
      state = { ...state, ...part }
      for (const listener of listeners) listener()
    },
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** The chat as it shows by now, on whichever of its screens. */
    chat: () => chat,
    show(now: Shown) {
      chat = now
    },
    /** Whoever comes back before this is done finds it all as it stands. */
    during: <T>(write: () => Promise<T>): Promise<T> => heldWhile(key, work, write),
  }
  return work
}

/** What is on its way to a bot, apart from the screen of its chat: whoever left and came back would send it twice. */
export function useAtWork(chatId: string) {
  const key = `bot chat at work ${chatId}`
  const work = useHeld(key, () => openWork(key))
  return { work, now: useSyncExternalStore(work.subscribe, work.state, work.state) }
}

export type AtWork = ReturnType<typeof useAtWork>
