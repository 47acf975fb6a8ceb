import { useSyncExternalStore } from 'react'
import { draftsKept } from '@/core/data/drafts'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { keepFileForLater, keepPhotoForLater, keepRecording } from '@/core/files/kept-photos'
import { uuidv4 } from '@/core/ids'
import { useTermsGate } from '@/features/safety/terms-gate'
import { pickDocument } from '@/platform/documents'
import { klipyShared } from '@/ui/emoji/klipy'
import { encodeRich, type RichMedia } from '@/ui/emoji/rich-media'
import { success, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { edit } from '../thread/message-actions'
import type { Outgoing } from '../thread/outgoing'
import { keepForLater, NOT_UPLOADED, send, showSending, waitsIn } from '../thread/sending'
import { drop, homeOf, threadOf } from '../thread/thread-store'
import { MAX_FILE_BYTES } from './composer-rules'
import type { ChatTools } from './use-chat-tools'
import { type ChatComposer, useGoneOut } from './use-composer'

const NOT_EDITED: OwnWords = {
  'edit:window': 'Messages can be edited for 24 hours after sending.',
  'edit:limit': 'This message has been edited as many times as it can be.',
  newer:
    'Not saved yet. It was changed on another phone, as you see here. Send once more to put your words there instead.',
  otherwise: 'Edit did not save. Try again.',
}

const NOT_GONE: OwnWords = { [NOT_UPLOADED]: 'Upload failed', otherwise: 'Not sent. Try again.' }
const WAIT_FOR_LAST = 'The last one is still on its way. Send this in a moment.'

const upTo = (end: string, text: string) => text.slice(0, text.length - end.length).trim()

const WAITS = 'Not sent. It waits in its chat.'

/** What goes out of the composer. `problem` says above the field why something didn't. */
export function useSending(thread: ThreadKey, composer: ChatComposer, tools: ChatTools) {
  const gate = useTermsGate(thread.uid)
  const told = () => composer.state().problem
  const problem = useSyncExternalStore(composer.subscribe, told, told)
  const say = (text: string | null, unsent?: string) => composer.say(text === null ? null : { text, unsent })
  useGoneOut(thread, problem?.unsent, () => say(null))
  /** Whoever has left the chat by then hears of it where they are. */
  const fail = (text: string, elsewhere = text, unsent?: string) => {
    warn()
    say(text, unsent)
    if (!composer.isInView()) toast.show({ text: elsewhere })
  }

  /** Words that waited and are back in the field leave the chat. */
  const takeOut = (entered: ReturnType<ChatComposer['entered']>) => {
    for (const { id } of entered) drop(waitsIn(thread, id), id)
  }
  const sendWords = async (first: ReturnType<ChatComposer['take']>) => {
    let words = first
    while (words) {
      const going = words
      // All channels of a circle share the field, and another one may be in view since.
      const answer = await gate.send(() => send(waitsIn(thread, going.id), going))
      const entered = composer.entered()
      words = composer.settle(answer.state === 'ready') ?? composer.takeEntered()
      if (!words) takeOut(entered)
      if (answer.state !== 'ready') fail(failureWords(answer, 'Not sent. Your message is back in the box.'), WAITS)
      else if (composer.state().problem?.text === WAIT_FOR_LAST) say(null)
    }
  }
  /** Sent while others are on their way. A line for a tool waits for a press of its own. */
  const enter = () => {
    if (tools.read(composer.text().trim())) return say(WAIT_FOR_LAST)
    const words = composer.enter()
    if (words) showSending(thread, words)
  }
  const saveEdit = async (message: ChatMessage, typed: string) => {
    const words = typed.trim()
    if (words === '') return
    composer.edit(null)
    if (words === message.content) return
    const home = homeOf(thread, message.id)
    await composer.saveEdit(async () => {
      const answer = await gate.send(() => edit(home, message.id, words, [message.content]))
      if (answer.state === 'ready') return
      fail(failureWords(answer, NOT_EDITED))
      // Beside the words from here stand those that are there by now.
      composer.editAgain(threadOf(home).held.find(({ id }) => id === message.id) ?? message, typed)
    })
  }
  /**
   * Words that came back stand above those typed since. A line for a tool among them goes by itself, or others would read it, or
   * it would take their words along: what stands below waits in the field for another press.
   */
  const waitingBelow = (text: string): string => {
    const back = composer.last()?.text
    if (!back) return ''
    const lines = text.split(/(?=\n)/)
    const { length } = back.split('\n')
    // Those that came back may have been corrected, and then any other line may be a new one.
    const from = text.startsWith(back) ? length : 1
    const isForTool = tools.read(lines.slice(0, length).join('').trim()) !== null
    const at = isForTool ? length : lines.findIndex((line, place) => place >= from && tools.read(line.trim()))
    return at < 0 ? '' : lines.slice(at).join('')
  }
  const letTool = async (line: string, reading: NonNullable<ReturnType<ChatTools['read']>>) => {
    const taken = await reading.catch(() => 'Not saved. Try again.')
    if (typeof taken === 'string') return fail(taken)
    const { replyTo, text } = composer.state()
    const left = waitingBelow(text)
    const words = upTo(left, text) === line ? composer.take('whole', left) : null
    if (!words) return
    await draftsKept()
    const answer = await gate.send(() => taken.write(words.id))
    const entered = composer.entered()
    composer.settle(answer.state === 'ready')
    if (answer.state !== 'ready') {
      takeOut(entered)
      return fail(failureWords(answer, taken.failed))
    }
    success()
    toast.show({ text: answer.value })
    // The line answered nobody: the next one will.
    if (replyTo && !composer.state().replyTo) composer.reply(replyTo)
    await sendWords(composer.takeEntered())
  }
  /** Photos, recordings, files and stickers stay in the chat when they don't go out, and can be sent from there. */
  const sendAlong = async (what: Pick<Outgoing, 'file' | 'mediaUrl' | 'viewOnce'>): Promise<boolean> => {
    say(null)
    const outgoing = { id: uuidv4(), content: '', replyToId: composer.takeReply(), ...what }
    showSending(thread, outgoing)
    // Words that were entered before it take their turn first.
    await composer.noneWait()
    const answer = await gate.send(() => send(thread, outgoing))
    if (answer.state === 'ready') success()
    else fail(failureWords(answer, NOT_GONE), WAITS, outgoing.id)
    return answer.state === 'ready'
  }

  return {
    problem: problem?.text ?? null,
    say: (text: string | null) => say(text),
    termsSheet: gate.termsSheet,
    send() {
      say(null)
      const { editing, text, isGoing } = composer.state()
      if (editing) return saveEdit(editing, text)
      if (isGoing) return enter()
      const left = waitingBelow(text)
      const line = upTo(left, text)
      const taken = tools.read(line)
      return taken ? letTool(line, taken) : sendWords(composer.take('next', left))
    },
    async sendPhoto(uri: string, viewOnce: boolean) {
      await sendAlong({ file: { kind: 'photo', uri: await keepPhotoForLater(thread.uid, uri), name: null }, viewOnce })
    },
    async sendVoice(uri: string) {
      const kept = await keepRecording(thread.uid, uri)
      await sendAlong({ file: { kind: 'voice', uri: kept, name: null } })
    },
    /** What was being said when the chat was closed waits there like what didn't go out. */
    async keepVoice(uri: string) {
      const replyToId = composer.takeReply()
      const kept = await keepRecording(thread.uid, uri)
      keepForLater(thread, { id: uuidv4(), content: '', replyToId, file: { kind: 'voice', uri: kept, name: null } })
      toast.show({ text: WAITS })
    },
    async sendFile() {
      const file = await pickDocument().catch(() => 'failed' as const)
      if (file === 'failed') return fail("Couldn't open files")
      if (!file) return
      if ((file.bytes ?? 0) > MAX_FILE_BYTES) return fail('Files must be under 25 MB')
      const uri = await keepFileForLater(thread.uid, file.uri, file.name)
      await sendAlong({ file: { kind: 'file', uri, name: file.name, type: file.type } })
    },
    async sendRich(media: RichMedia) {
      const isSent = await sendAlong({ mediaUrl: encodeRich(media) })
      if (isSent && media.provider === 'klipy') klipyShared(media.kind === 'gif' ? 'gifs' : 'stickers', media.slug)
    },
  }
}

export type Sending = ReturnType<typeof useSending>
