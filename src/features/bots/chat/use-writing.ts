import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react'
import type { Answer } from '@/core/data/answer'
import { draftsKept } from '@/core/data/drafts'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { uuidv4 } from '@/core/ids'
import type { TalkComposer } from '@/ui/chat/composer-store'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import type { BotMessage } from '../records'
import { BOT_REFUSALS } from '../refusals'
import type { AtWork } from './at-work'
import { changeMyWords, type Outgoing, sendToBot } from './talk-store'

const NOT_SENT = { ...BOT_REFUSALS, otherwise: 'Not sent. Your words are still here; try again.' }
const NOT_GIVEN = { ...BOT_REFUSALS, otherwise: 'Not sent. Try again.' }
const NOT_CHANGED = {
  ...BOT_REFUSALS,
  newer:
    'Not changed yet. Another phone has changed it, as you see here. Save once more to put your words there instead.',
  otherwise: 'Not changed. Try again.',
}

/**
 * By chat, what was typed last, as often as it was sent, whichever of its screens did: words under its id that are none of
 * these come from another phone.
 */
const tries = new Map<string, { id: string; words: string[] }>()

type Asked = {
  chatId: string
  atWork: AtWork
  messages: readonly BotMessage[]
  refresh: () => Promise<Answer<unknown>>
  composer: TalkComposer<BotMessage>
  /** What went wrong, above the field. */
  say: (problem: string | null) => void
  onRefused: () => void
}

/** What goes to a bot: words that are typed, quick replies and commands, one after another. */
export function useWriting({ chatId, atWork, composer, messages, refresh, say, onRefused }: Asked) {
  const { work, now } = atWork
  const { isBusy, written } = now
  const entered = useSyncExternalStore(composer.subscribe, composer.entered, composer.entered)
  const going = useSyncExternalStore(composer.subscribe, composer.going, composer.going)
  /** The message that was changed last, with the words that may stand there though no answer came. */
  const changes = useRef<{ id: string; sent: string[] }>({ id: '', sent: [] })

  /** Another phone has changed what is being changed here: its words are to stand above those from here. */
  const isAsked = useRef(false)

  // Words whose answer was lost leave the field once they show among the others.
  const arrive = useEffectEvent(() => {
    const { editing, text, replyTo } = composer.state()
    // Words that were taken back don't stay above the field either.
    if (replyTo && messages.find(({ id }) => id === replyTo.id)?.deletedAt) composer.reply(null)
    const changed = editing && messages.find(({ id }) => id === editing.id)
    if (changed && changed.changedAt > editing.changedAt && changed.body === text.trim()) {
      composer.edit(null)
      say(null)
    } else if (changed && isAsked.current && changed.body !== editing.body) {
      isAsked.current = false
      composer.edit(changed, text)
    }
    const last = composer.last()
    const there = last && messages.find(({ id }) => id === last.id)
    const tried = tries.get(chatId)
    const isTheirs = !!there && tried?.id === there.id && !tried.words.includes(there.body)
    const isThere = !!last && (isTheirs || there?.body === last.text)
    const { unsure } = work.state()
    const isGivenThere = !!unsure && holds(messages, unsure.id, unsure.content)
    if (isThere) composer.arrived(last.id)
    if (isGivenThere) work.put({ unsure: null })
    if (isThere || isGivenThere) say(null)
  })
  useEffect(() => {
    work.show({ messages, refresh })
    arrive()
  }, [work, messages, refresh])

  /** One at a time, and what it brought about shows before the next. */
  const write = async (send: () => Promise<Answer<unknown>>, failed: OwnWords, elsewhere: string): Promise<boolean> => {
    say(null)
    // Already now: the second of two quick taps comes before the screen is drawn anew.
    work.put({ isBusy: true })
    const answer = await work.during(async () => {
      const answer = await send()
      isAsked.current = answer.state === 'failed' && answer.why === 'newer'
      if (answer.state === 'ready' || isAsked.current) await work.chat().refresh()
      return answer
    })
    work.put({ isBusy: false })
    if (answer.state === 'ready') return true
    warn()
    say(failureWords(answer, failed))
    // Whoever has left the chat by then hears of it where they are.
    if (!composer.isInView()) toast.show({ text: elsewhere })
    // It may have been blocked on another phone.
    if (answer.state === 'failed' && answer.why === 'refused') onRefused()
    return false
  }
  const deliver = async (outgoing: Outgoing, failed: OwnWords, elsewhere: string): Promise<boolean> => {
    work.put({ written: ownMessage(outgoing) })
    const send = async (): Promise<Answer<unknown>> => {
      await draftsKept()
      const answer = await sendToBot(chatId, outgoing)
      // The chat may have brought it while one still waited for the answer.
      const isThere = holds(work.chat().messages, outgoing.id, outgoing.content)
      return isThere ? { state: 'ready', value: null } : answer
    }
    const isSent = await write(send, failed, elsewhere)
    if (!isSent) work.put({ written: null })
    return isSent
  }
  const sendTyped = async () => {
    const last = composer.last()
    let words = composer.take('same')
    while (words) {
      const { id, content } = words
      const tried = tries.get(chatId)
      const before = tried?.id === id ? tried.words : last?.id === id ? [last.text] : []
      tries.set(chatId, { id, words: [...before, content] })
      words =
        composer.settle(await deliver(words, NOT_SENT, 'Not sent. It waits in its chat.')) ?? composer.takeEntered()
    }
  }
  const saveChange = async (message: BotMessage, typed: string) => {
    const words = typed.trim()
    const sent = changes.current.id === message.id ? changes.current.sent : []
    changes.current = { id: message.id, sent: [...sent, words] }
    const change = () => changeMyWords(message.id, words, [message.body, ...sent])
    const isSaved = await write(change, NOT_CHANGED, NOT_CHANGED.otherwise)
    // The chat may have brought the other phone's words before.
    const now = work.chat().messages.find(({ id }) => id === message.id)
    const { editing } = composer.state()
    if (editing?.id !== message.id) {
      isAsked.current = false
      if (editing && !isSaved) composer.editAgain(now ?? message, typed)
      return
    }
    if (isAsked.current && now && now.body !== message.body) {
      isAsked.current = false
      composer.edit(now, composer.text())
    }
    // What was typed since isn't saved yet.
    if (isSaved && composer.text() === typed) composer.edit(null)
  }

  return {
    composer,
    isBusy,
    /** With what was entered behind it. Whoever has left the chat meanwhile and is back finds it there, too. */
    written: [
      ...(written ? [written] : []),
      ...[...(going && going.id !== written?.id ? [going] : []), ...entered].map(({ id, text, to = null }) =>
        ownMessage({ id, content: text, replyToId: to }),
      ),
    ].filter((one) => !messages.some(({ id }) => id === one.id)),
    /** What stands in the field. */
    async send() {
      const { editing, text, isSaving } = composer.state()
      if (work.state().isBusy || isSaving || text.trim() === '') return
      await (editing ? composer.saveEdit(() => saveChange(editing, text), editing) : sendTyped())
    },
    /** A quick reply or a command, which leaves the field as it is. */
    async sendGiven(content: string) {
      const { isBusy, unsure } = work.state()
      if (isBusy) return
      const { replyTo } = composer.state()
      const replyToId = replyTo?.id ?? null
      const isSame = unsure?.content === content && unsure.replyToId === replyToId
      const outgoing = { id: isSame ? unsure.id : uuidv4(), content, replyToId }
      work.put({ unsure: outgoing })
      if (!(await deliver(outgoing, NOT_GIVEN, NOT_GIVEN.otherwise))) return
      work.put({ unsure: null })
      if (composer.state().replyTo === replyTo) composer.reply(null)
    },
  }
}

export type Writing = ReturnType<typeof useWriting>

/** Whether a message is there with these words: it may have been sent with others before. */
const holds = (messages: readonly BotMessage[], id: string, words: string) =>
  messages.some((message) => message.id === id && message.body === words)

const ownMessage = ({ id, content, replyToId }: Outgoing): BotMessage => ({
  id,
  fromBot: false,
  body: content,
  buttons: [],
  createdAt: new Date().toISOString(),
  changedAt: '',
  editedAt: null,
  deletedAt: null,
  replyTo: replyToId,
  keyboard: null,
  media: null,
})
