import { useEffect, useState } from 'react'
import { Keyboard, ScrollView, StyleSheet } from 'react-native'
import { NOT_READ, showsPicture } from '@/core/files/photo-store'
import { lostPhotos, pickPhotos } from '@/platform/photos'
import { AboutBar } from '@/ui/chat/about-bar'
import { useComposing } from '@/ui/chat/use-composer'
import type { Pane } from '@/ui/emoji/expression-picker'
import { ExpressionSheet, useGifsReady } from '@/ui/emoji/expression-sheet'
import { tap } from '@/ui/haptics'
import { Composer, ComposerBar, ComposerButton, LinkText, Soft } from '@/ui/screen-kit'
import { applyMention } from '../../circles/chat/mentions'
import type { CircleMember } from '../../circles/members/members-store'
import { MentionSuggestions } from '../message/mention-suggestions'
import { messageLine } from '../message/message-rules'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { ChatTray, type TrayItem } from './chat-tray'
import { MAX_WORDS, mentionsFor } from './composer-rules'
import { PhotoPreview } from './photo-preview'
import { RecordingRow } from './recording-row'
import type { ChatTools } from './use-chat-tools'
import { useAnswered, useArrivals, useEdited, type ChatComposer as Words } from './use-composer'
import { useRecording } from './use-recording'
import { useSending } from './use-sending'

type Props = {
  thread: ThreadKey
  /** From `useComposer`. */
  composer: Words
  tools: ChatTools
  /** Who can be named: a circle's members. */
  members?: readonly CircleMember[]
  /** The open channel of a circle. */
  channel?: string
  /** How this chat calls whoever wrote a message. */
  nameOf: (message: ChatMessage) => string
  /** The person has blocked the other one, whose name it is. */
  blocked?: { name: string; unblock: () => void } | null
  /** The person looks for words in the chat: nobody is to be named just now. */
  isSearching?: boolean
  onTyping?: () => void
}

/** Where one writes in a chat, with what is picked, spoken or chosen to go along. */
export function ChatComposer({
  thread,
  composer,
  tools,
  members = [],
  channel,
  nameOf,
  blocked,
  isSearching,
  onTyping,
}: Props) {
  const { uid, kind, id } = thread
  const { text, caret, replyTo, editing, isGoing, input } = useComposing(composer)
  const sending = useSending(thread, composer, tools)
  const voice = useRecording(sending.say, sending.keepVoice)
  const [isTrayOpen, setTrayOpen] = useState(false)
  const [panes, setPanes] = useState<{ allow?: Pane[]; visible: boolean }>({ visible: false })
  const [photo, setPhoto] = useState<string | null>(null)
  const gifs = useGifsReady(true)
  // The microphone ends where nothing can be said any more.
  const isShut = !!blocked
  const { halt } = voice
  useEffect(() => {
    if (isShut) void halt()
  }, [isShut, halt])
  useArrivals(composer, thread, () => sending.say(null))
  useAnswered(composer, thread, replyTo)
  useEdited(composer, thread, editing)

  const place = `chat:${kind}:${id}:${uid}`
  useEffect(() => {
    let here = true
    void lostPhotos(place).then(([lost]) => here && lost && setPhoto(lost.uri))
    return () => {
      here = false
    }
  }, [place])

  const openPanes = (allow?: Pane[]) => {
    Keyboard.dismiss()
    setPanes({ allow, visible: true })
  }
  const holdSend = () => {
    Keyboard.dismiss()
    tools.held?.onPress()
  }
  const pickPhoto = async () => {
    const [picked] = await pickPhotos({ quality: 0.85, place }).catch(() => [])
    sending.say(picked && !showsPicture(picked) ? NOT_READ : null)
    if (picked && showsPicture(picked)) setPhoto(picked.uri)
  }
  const tray: TrayItem[] = [
    { key: 'photo', label: 'Photo', icon: 'image-outline', onPress: pickPhoto },
    { key: 'file', label: 'File', icon: 'document-attach-outline', onPress: sending.sendFile },
    ...(gifs ? [{ key: 'gif', label: 'GIF', word: 'GIF', onPress: () => openPanes(['gifs']) }] : []),
    { key: 'sticker', label: 'Sticker', icon: 'sparkles-outline', onPress: () => openPanes(['stickers']) },
    ...tools.tray,
  ]

  const named = kind === 'circle' && !editing && !isSearching ? mentionsFor(members, text, caret, uid) : null
  const name = (username: string, start = caret) => {
    const put = applyMention(text, start, caret, username)
    composer.write(put.text, put.caret)
  }
  const isSpeaking = voice.current !== null
  const above = [
    replyTo && (
      <AboutBar
        key="reply"
        title={`Replying to ${replyTo.userId === uid ? 'yourself' : nameOf(replyTo)}`}
        line={messageLine(replyTo)}
        close="Don't reply"
        onClose={() => composer.reply(null)}
      />
    ),
    editing && (
      <AboutBar
        key="edit"
        icon="pencil"
        title="Editing message"
        line={messageLine(editing)}
        close="Stop editing"
        onClose={() => {
          sending.say(null)
          composer.edit(null)
        }}
      />
    ),
    !isSpeaking && named && named.found.length > 0 && (
      <ScrollView key="names" keyboardShouldPersistTaps="handled" style={[styles.names, !replyTo && styles.first]}>
        <MentionSuggestions members={named.found} onPick={({ username }) => name(username, named.start)} />
      </ScrollView>
    ),
  ]
  const sendVoice = async () => {
    tap()
    const uri = await voice.finish()
    if (uri) await sending.sendVoice(uri)
  }
  const change = (typed: string) => {
    if (sending.problem) sending.say(null)
    composer.type(typed)
    onTyping?.()
  }

  return (
    <>
      {blocked ? (
        <ComposerBar above={above} error={sending.problem}>
          <Blocked {...blocked} />
        </ComposerBar>
      ) : voice.current ? (
        <ComposerBar above={above} error={sending.problem}>
          <RecordingRow {...voice.current} onCancel={voice.cancel} onSend={sendVoice} />
        </ComposerBar>
      ) : (
        <Composer
          entersSend
          input={input}
          value={text}
          onChangeText={change}
          maxLength={MAX_WORDS}
          placeholder={channel ? `Message #${channel}…` : 'Message…'}
          above={above}
          error={sending.problem}
          start={
            <ComposerButton
              icon="add"
              label="Photo, file, poll and more"
              onPress={() => {
                Keyboard.dismiss()
                setTrayOpen(true)
              }}
            />
          }
          within={<ComposerButton icon="happy-outline" label="Emoji, GIFs and stickers" onPress={() => openPanes()} />}
          end={
            text.trim() === '' && !isGoing && !editing ? (
              <ComposerButton icon="mic-outline" label="Record a voice message" onPress={voice.start} />
            ) : undefined
          }
          sending={isGoing && !editing && text.trim() === ''}
          onSend={sending.send}
          onHoldSend={tools.held && !editing ? holdSend : undefined}
        />
      )}
      <ChatTray visible={isTrayOpen} onClose={() => setTrayOpen(false)} items={tray} />
      <ExpressionSheet
        {...panes}
        onClose={() => setPanes((last) => ({ ...last, visible: false }))}
        onEmoji={(emoji) => {
          composer.insert(emoji)
          onTyping?.()
        }}
        onPick={sending.sendRich}
      />
      <PhotoPreview
        uri={photo}
        onClose={() => setPhoto(null)}
        onSend={(uri, viewOnce) => {
          setPhoto(null)
          void sending.sendPhoto(uri, viewOnce)
        }}
      />
      {sending.termsSheet}
    </>
  )
}

function Blocked({ name, unblock }: { name: string; unblock: () => void }) {
  return (
    <>
      <Soft text={`You blocked ${name}.`} style={styles.blocked} />
      <LinkText label="Unblock" onPress={unblock} style={styles.middle} />
    </>
  )
}

const styles = StyleSheet.create({
  // As wide as the bar. Half a row more tells that there are others.
  names: { flexGrow: 0, maxHeight: 158, marginHorizontal: -12 },
  first: { marginTop: -9 },
  middle: { alignSelf: 'center' },
  blocked: { flexShrink: 1, paddingVertical: 11 },
})
