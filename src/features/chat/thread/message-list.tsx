import { type ReactNode, type RefObject, useEffect, useRef } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { TalkList, type TalkListRef } from '@/ui/chat/talk-list'
import { TypingBubble } from '@/ui/chat/typing-bubble'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'
import { LoadError } from '@/ui/states'
import type { ChatMessage, ThreadKey } from './chat-message'
import { loadOlder, openThread, PAGE, type ThreadState } from './thread-store'

type Props = {
  ref: RefObject<TalkListRef | null>
  thread: ThreadKey
  shown: ThreadState
  renderRow: (message: ChatMessage) => ReactNode
  /** Stands above the oldest message in place of the usual line: the circle shows only what came since one joined. */
  historyLine?: string | null
  /** Somebody writes: in a circle with their name, where it is known. */
  typing?: { label?: string } | null
  /** Unread messages that speak to the person, in a busy circle. */
  mentions?: { left: number; onNext: () => void } | null
  onNearEnd?: (near: boolean) => void
  /** Nobody is there any more to whom one could write. */
  isOver?: boolean
}

/** A thread's messages, with what stands above the first and below the last. */
export function MessageList({
  ref,
  thread,
  shown,
  renderRow,
  historyLine,
  typing,
  mentions,
  onNearEnd,
  isOver,
}: Props) {
  const { messages, state, older } = shown
  const look = useNotebook()
  // Where most of a page is hidden, nobody could scroll to ask for more.
  const wantsMore = state === 'ready' && older === 'more' && messages.length < FEW
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page that came may have been as empty
  useEffect(() => {
    if (wantsMore) void loadOlder(thread)
  }, [wantsMore, shown])

  // Who writes while reading further up wants to see it stand there.
  const last = messages.at(-1)
  const written = last?.sending === 'under way' ? last.id : undefined
  const seen = useRef(written)
  useEffect(() => {
    if (written && written !== seen.current) ref.current?.toEnd()
    seen.current = written
  }, [written, ref])

  // What was sent meanwhile shows at once.
  const isEmpty = messages.length === 0
  if (state === 'loading' && isEmpty)
    return (
      <View style={styles.middle}>
        <ActivityIndicator aria-label="Loading" color={look.inkSoft} />
      </View>
    )
  if (state === 'failed' && isEmpty)
    return (
      <View style={styles.middle}>
        <LoadError title="Couldn't load this chat" onRetry={() => openThread(thread)} />
      </View>
    )
  const hello = (
    <View style={styles.hello}>
      <Text style={[face(look, 'medium', 16), { color: look.inkSoft }]}>Say hi 👋</Text>
    </View>
  )
  return (
    <TalkList
      key={`${thread.id}:${thread.channelId ?? ''}`}
      ref={ref}
      rows={messages}
      renderRow={renderRow}
      onOlder={() => older === 'more' && void loadOlder(thread)}
      onNearEnd={onNearEnd}
      above={
        (messages.length > 0 || !!historyLine) && (
          <Above
            older={older}
            line={historyLine ?? (messages.length >= PAGE ? 'That is the beginning of this chat.' : null)}
            onRetry={() => loadOlder(thread)}
          />
        )
      }
      below={typing && <TypingBubble {...typing} />}
      empty={isOver ? null : hello}
      floating={mentions && mentions.left > 0 && <MentionsPill {...mentions} />}
    />
  )
}

type AboveProps = { older: ThreadState['older']; line: string | null; onRetry: () => void }

/** As high while there is more as while it loads, and at the beginning: the rows below keep their place. */
function Above({ older, line, onRetry }: AboveProps) {
  const look = useNotebook()
  if (older === 'failed')
    return (
      <View style={styles.above}>
        <LoadError compact title="Couldn't load older messages" onRetry={onRetry} />
      </View>
    )
  if (older === 'none' && !line) return null
  return (
    <View style={styles.above}>
      {older === 'loading' && <ActivityIndicator aria-label="Loading" color={look.inkSoft} />}
      {older === 'none' && <Text style={face(look, 'regular', 13, { color: look.inkSoft })}>{line}</Text>}
    </View>
  )
}

function MentionsPill({ left, onNext }: { left: number; onNext: () => void }) {
  const look = useNotebook()
  return (
    <PressDim
      scaleTo={0.96}
      role="button"
      aria-label={`Your mentions, ${left}. Jump to the next one`}
      onPress={() => {
        tap()
        onNext()
      }}
      style={[styles.pill, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}
    >
      <Icon name="at" size={17} color={look.amberText} />
      <Text style={face(look, 'semibold', 14)}>{`Your mentions (${left})`}</Text>
    </PressDim>
  )
}

/** So few don't fill a screen. */
const FEW = 15

const styles = StyleSheet.create({
  middle: { flex: 1, justifyContent: 'center', paddingHorizontal: 18 },
  hello: { paddingVertical: 40, alignItems: 'center' },
  above: { minHeight: 40, alignItems: 'center', justifyContent: 'center' },
  pill: {
    height: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 14,
    borderRadius: 20,
    borderWidth: 1,
  },
})
