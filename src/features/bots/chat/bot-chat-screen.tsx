import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { ChatHeader } from '@/ui/chat/chat-header'
import { Arrivals } from '@/ui/chat/for-the-ear'
import { useOpensFiles } from '@/ui/chat/open-file'
import { TalkList, type TalkListRef } from '@/ui/chat/talk-list'
import { TypingBubble } from '@/ui/chat/typing-bubble'
import { useComposer } from '@/ui/chat/use-composer'
import { bump } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { HeaderAction, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ComposerBar, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { loadBotProfile } from '../profile-store'
import type { BotMessage } from '../records'
import { useAtWork } from './at-work'
import { setBotChat } from './bot-chats-store'
import { BotComposer } from './bot-composer'
import { Intro } from './intro'
import { MessageSheet } from './message-sheet'
import { OptionsSheet } from './options-sheet'
import { TalkRow } from './talk-row'
import { activeKeyboard, choicesFor, previewOf } from './talk-rules'
import { useBotTalk } from './use-bot-talk'
import { usePresses } from './use-presses'
import { useWriting } from './use-writing'

export default function BotChatScreen() {
  const uid = useUserId()
  const { chat = '' } = useParams<{ chat?: string }>()
  return <BotTalk key={`${uid}:${chat}`} uid={uid} chatId={chat} />
}

function BotTalk({ uid, chatId }: { uid: string; chatId: string }) {
  const look = useNotebook()
  const today = useToday()
  const list = useRef<TalkListRef>(null)
  const composer = useComposer<BotMessage>(`wendlow:bot:draft:${chatId}:${uid}`)
  const told = () => composer.state().problem?.text ?? null
  const problem = useSyncExternalStore(composer.subscribe, told, told)
  const say = (text: string | null) => composer.say(text === null ? null : { text })
  const [held, setHeld] = useState<BotMessage | null>(null)
  /** The options are open. Each time they are is another one: a late answer closes only its own. */
  const [opening, setOpening] = useState<object | null>(null)
  const atWork = useAtWork(chatId)
  const presses = usePresses(atWork, say)
  const talk = useBotTalk(uid, chatId, presses.answered)
  useOpensFiles()
  const { chat, messages, isMissing, isLost } = talk
  // Beside "Unblock" stands why it failed, also while the sheet is closed.
  const options = useAction({ perKey: true, form: `bot options ${chatId}`, shown: !!opening || !!chat?.blocked })
  const writing = useWriting({
    chatId,
    atWork,
    composer,
    messages: messages ?? [],
    refresh: talk.refresh,
    say,
    onRefused: talk.reloadChat,
  })
  const { written } = writing
  const about = useLoad(
    chat ? `bot-profile:${chat.username}` : null,
    () => loadBotProfile(chat?.username ?? ''),
    [],
    `bot-profile:${chatId}`,
  )
  const profile = about.data?.state === 'ready' ? about.data.value : null
  const name = chat?.name ?? 'Bot'

  const rows = [...(messages ?? []), ...written]
  const byId = new Map(rows.map((message) => [message.id, message]))
  // Who writes while reading further up wants to see it stand there.
  const writtenId = written.at(-1)?.id
  useEffect(() => {
    if (writtenId) list.current?.toEnd()
  }, [writtenId])

  const toggle = (field: 'muted' | 'blocked') => {
    if (!chat) return
    void options.run(field, () => setBotChat(chatId, { [field]: !chat[field] }), {
      failed: "Couldn't change that. Try again.",
      after: () => {
        talk.changeChat({ [field]: !chat[field] })
        say(null)
      },
      close: () => setOpening((now) => (now === opening ? null : now)),
    })
  }
  /** With a bot, one either changes a message or answers one. */
  const reply = (message: BotMessage) => {
    if (composer.state().editing) composer.edit(null)
    composer.reply(message)
  }
  const hold = (message: BotMessage) => {
    if (choicesFor(message, chat?.blocked ?? false, Date.now()).length === 0) return
    bump()
    setHeld(message)
  }
  const row = (message: BotMessage) => (
    <TalkRow
      message={message}
      quoted={byId.get(message.replyTo ?? '')}
      name={name}
      isGoing={written.some(({ id }) => id === message.id)}
      today={today}
      presses={presses}
      onReply={chat?.blocked ? undefined : reply}
      onHold={hold}
    />
  )
  const body = () => {
    if (isMissing)
      return (
        <View style={styles.middle}>
          <Soft text="Bots aren't on yet." />
          <QuietButton icon="refresh" label="Try again" onPress={() => void talk.reload()} />
        </View>
      )
    if (isLost)
      return (
        <View style={styles.middle}>
          <LoadError
            title="Couldn't load this chat"
            subtitle={talk.isGone ? 'Its maker may have deleted the bot.' : undefined}
            onRetry={talk.reload}
          />
        </View>
      )
    if (!chat || !messages)
      return (
        <View style={styles.middle}>
          <ActivityIndicator aria-label="Loading" color={look.inkSoft} />
        </View>
      )
    return (
      <TalkList
        ref={list}
        rows={rows}
        renderRow={row}
        above={<Intro profile={profile} />}
        below={talk.busy && <TypingBubble label={talk.busy} />}
      />
    )
  }
  const newest = messages?.findLast(({ fromBot, deletedAt }) => fromBot && !deletedAt)
  const isOpen = !!chat && !!messages && !isMissing && !isLost
  return (
    <>
      {isOpen && (
        <Arrivals newest={newest?.createdAt ?? ''} say={() => (newest ? `${name}: ${previewOf(newest)}` : '')} />
      )}
      <Page
        bare
        header={
          <ChatHeader
            title={name}
            tag="BOT"
            picture={
              <View style={[styles.mark, { backgroundColor: look.raised }]}>
                <Icon name="hardware-chip-outline" size={19} color={look.inkSoft} />
              </View>
            }
            status={
              talk.isOffline ? 'No connection' : chat ? `@${chat.username} · made by ${chat.ownerName}` : '\u00A0'
            }
            isMuted={chat?.muted}
          >
            {chat && <HeaderAction icon="ellipsis-vertical" label="Bot options" onPress={() => setOpening({})} />}
          </ChatHeader>
        }
        composer={
          isOpen &&
          (chat.blocked ? (
            <ComposerBar error={options.error ?? problem}>
              <Soft text="You blocked this bot. It can't write to you." style={styles.blocked} />
              <LinkText
                label="Unblock"
                disabled={options.busy !== null}
                onPress={() => toggle('blocked')}
                style={styles.unblock}
              />
            </ComposerBar>
          ) : (
            <BotComposer
              name={name}
              writing={writing}
              problem={problem}
              say={say}
              commands={profile?.commands ?? []}
              keyboard={activeKeyboard(rows)}
            />
          ))
        }
      >
        <View style={styles.talk}>{body()}</View>
      </Page>
      <MessageSheet
        message={held}
        isBlocked={chat?.blocked ?? false}
        onReply={reply}
        onChange={(message) => composer.edit(message, message.body)}
        onClose={() => setHeld(null)}
      />
      {chat && (
        <OptionsSheet
          chat={chat}
          profile={profile}
          visible={!!opening}
          isBusy={options.isBusy}
          error={options.error}
          onToggle={toggle}
          onClose={() => {
            options.say(null)
            setOpening(null)
          }}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  talk: { flex: 1 },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 14, paddingHorizontal: 18 },
  mark: { width: 38, height: 38, alignItems: 'center', justifyContent: 'center', borderRadius: 19 },
  blocked: { flexShrink: 1, paddingVertical: 11 },
  unblock: { alignSelf: 'center' },
})
