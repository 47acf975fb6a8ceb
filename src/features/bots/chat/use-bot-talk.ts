import { useCallback, useEffect, useRef, useState } from 'react'
import { isShutOut, withValue } from '@/core/data/answer'
import { changed } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { useVisit } from '@/core/use-visit'
import type { BotChat } from '../records'
import { loadBotChats, markBotChatRead } from './bot-chats-store'
import { keepLooking } from './poll'
import { type Live, loadLive, loadNews, loadTalk } from './talk-store'

const BOT_CHATS = ['bot_chats'] as const

/** Told what the bot whose name it is answers to a button, once. */
type OnAnswer = (answer: Live['answers'][number], name: string) => void

/** A chat with a bot and its messages, new as long as somebody looks. */
export function useBotTalk(uid: string, chatId: string, onAnswer: OnAnswer) {
  const chats = useLoad(uid && chatId ? `bot-chats:${uid}` : null, loadBotChats, BOT_CHATS, 'bot-chats')
  const talk = useLoad(
    uid && chatId ? `bot-talk:${uid}:${chatId}` : null,
    () => loadTalk(chatId),
    [],
    `bot-talk:${chatId}`,
  )
  const [busy, setBusy] = useState<string | null>(null)
  const chat = chats.data?.state === 'ready' ? chats.data.value.find((one) => one.chatId === chatId) : undefined
  const said = talk.data?.state === 'ready' ? talk.data.value : null

  /** As of the newest drawing, for what runs beside it. */
  const now = useRef({ until: null as string | null, newest: '', failed: false, marked: '', name: '', onAnswer })
  useEffect(() => {
    now.current = {
      ...now.current,
      until: said?.until ?? null,
      newest: said?.messages.findLast(({ fromBot }) => fromBot)?.createdAt ?? '',
      failed: talk.failed || chats.failed,
      name: chat?.name ?? '',
      onAnswer,
    }
  })

  const { change, reload } = talk
  const { reload: reloadChats } = chats
  const refresh = useCallback(async () => {
    const news = await loadNews(chatId, now.current.until)
    if (news.state === 'ready' && news.value) {
      const lay = news.value
      change((shown) => withValue(shown, lay))
    }
    return news
  }, [chatId, change])

  const isOpen = !!chat && !!said
  const isGone = chats.fresh && !chat
  useVisit(
    useCallback(() => {
      if (!isOpen) return
      let wasBusy = false
      let left = false
      const markRead = async () => {
        const { newest, marked } = now.current
        if (newest <= marked) return false
        // One that fails is tried again at the next look.
        const isMarked = (await markBotChatRead(chatId, newest)).state === 'ready'
        if (isMarked) now.current.marked = newest
        return isMarked
      }
      const stop = keepLooking(async (isDue) => {
        const live = await loadLive(chatId)
        if (left) return
        if (isShutOut(live)) return reloadChats()
        let isNews = isDue
        if (live.state === 'ready') {
          const { busy, answers } = live.value
          for (const answer of answers) now.current.onAnswer(answer, now.current.name)
          isNews = isNews || answers.length > 0 || (wasBusy && !busy)
          wasBusy = busy !== null
          setBusy(busy)
        }
        // What couldn't be loaded at first is there again.
        if (live.state === 'ready' && now.current.failed) await Promise.all([reload(), reloadChats()])
        else if (isNews) await refresh()
        if (!left) await markRead()
      })
      return () => {
        left = true
        stop()
        setBusy(null)
        // What was seen since the last look. The list of chats, which is in view by now, still shows it as new.
        void markRead().then((isMarked) => isMarked && changed('bot_chats'))
      }
    }, [chatId, isOpen, refresh, reload, reloadChats]),
  )

  return {
    chat,
    messages: said?.messages ?? null,
    /** What the bot is doing, in words. */
    busy,
    isMissing: chats.data?.state === 'missing' || talk.data?.state === 'missing',
    /** It isn't among the person's chats, or no longer. */
    isGone,
    /** Nothing can be shown. */
    isLost: isGone || (!isOpen && (chats.failed || talk.failed)),
    /** What is shown comes from the phone. */
    isOffline: chats.savedAt !== null || talk.savedAt !== null,
    refresh,
    /** Shows ahead of the server what was changed of the chat. */
    changeChat: (changes: Partial<BotChat>) =>
      chats.change((shown) =>
        withValue(shown, (all) => all.map((one) => (one.chatId === chatId ? { ...one, ...changes } : one))),
      ),
    reloadChat: () => void reloadChats(),
    reload: () => Promise.all([chats.reload(), talk.reload()]),
  }
}
