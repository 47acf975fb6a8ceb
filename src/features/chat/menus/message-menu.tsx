import { StyleSheet, View } from 'react-native'
import type { ChatFacts } from '@/core/chat-places'
import { useNow } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { MenuRow } from '@/ui/theme-kit'
import type { ChatMessage } from '../thread/chat-message'
import { choicesFor, type MessageChoice } from './menu-rules'

const QUICK_REACTIONS = ['❤️', '😂', '👍', '🔥', '🙏', '😮', '😢']

type Row = { icon: IconName; label: string; hint?: string; danger?: true }

const ROWS: Record<Exclude<MessageChoice, 'react' | 'report' | 'pin'>, Row> = {
  again: { icon: 'refresh', label: 'Try again' },
  discard: { icon: 'trash-outline', label: 'Delete', danger: true },
  reply: { icon: 'arrow-undo-outline', label: 'Reply' },
  forward: { icon: 'arrow-redo-outline', label: 'Forward' },
  hide: { icon: 'eye-off-outline', label: 'Delete for me', hint: 'Hidden from your view only' },
  save: { icon: 'bookmark-outline', label: 'Save to my day' },
  history: { icon: 'time-outline', label: 'Edit history' },
  edit: { icon: 'pencil-outline', label: 'Edit' },
  unsend: {
    icon: 'trash-outline',
    label: 'Delete for everyone',
    hint: 'Removed from the chat for everyone. Wendlow keeps a hidden copy for 30 days in case it was reported, then deletes it.',
    danger: true,
  },
}

const pinRow = (isPinned: boolean): Row =>
  isPinned
    ? { icon: 'pin', label: 'Unpin', hint: 'Take it off the pinned bar' }
    : { icon: 'pin-outline', label: 'Pin', hint: 'Keep it at the top of this channel for everyone' }

type Props = {
  message: ChatMessage
  chat: ChatFacts
  onChoose: (choice: Exclude<MessageChoice, 'report' | 'react'>) => void
  onReact: (emoji: string) => void
  onMoreEmoji: () => void
  onReport: () => void
  onReported: () => void
  /** The sheet for a report has closed. */
  onClose: () => void
}

/** What one can do with a message. */
export function MessageMenu({ message, chat, onChoose, onReact, onMoreEmoji, onReport, onReported, onClose }: Props) {
  const { uid, chat: where, role } = chat
  const reportable = useReportTargets()
  const inCircle = where.kind === 'circle'
  const type = inCircle ? 'circle_message' : 'message'
  const sender = !inCircle && message.userId ? { targetType: 'user', targetId: message.userId } : undefined
  const canReport = reportable?.has(type) || (sender && reportable?.has('user'))
  const isBlocked = where.kind === 'dm' && where.isBlocked
  return choicesFor(message, { uid, kind: where.kind, role, isBlocked }, useNow()).map((choice) => {
    if (choice === 'react') return <Reactions key={choice} onReact={onReact} onMore={onMoreEmoji} />
    if (choice === 'report') {
      return (
        canReport && (
          <ReportButton
            key={choice}
            targetType={type}
            targetId={message.id}
            label={inCircle ? 'Report message' : 'Report this message'}
            fallback={sender}
            onOpen={onReport}
            onReported={onReported}
            onDone={onClose}
          />
        )
      )
    }
    const row = choice === 'pin' ? pinRow(message.pinnedAt !== null) : ROWS[choice]
    return <MenuRow key={choice} {...row} onPress={() => onChoose(choice)} />
  })
}

function Reactions({ onReact, onMore }: { onReact: (emoji: string) => void; onMore: () => void }) {
  const look = useNotebook()
  return (
    <View style={styles.reactions}>
      <View style={styles.row}>
        {QUICK_REACTIONS.map((emoji, at) => (
          <Pressable
            key={emoji}
            role="button"
            aria-label={emoji}
            onPress={() => onReact(emoji)}
            style={({ pressed }) => [styles.emoji, pressed && styles.pressed]}
          >
            <AnimatedEmoji emoji={emoji} size={34} delay={60 + 70 * at} />
          </Pressable>
        ))}
        <Pressable
          role="button"
          aria-label="Every emoji"
          onPress={() => {
            tap()
            onMore()
          }}
          style={({ pressed }) => [styles.plus, { backgroundColor: look.amber }, pressed && styles.pressed]}
        >
          <Icon name="add" size={22} color={look.amberInk} />
        </Pressable>
      </View>
      <Soft size={13} text="Tap the amber plus for every emoji" />
    </View>
  )
}

const styles = StyleSheet.create({
  reactions: { gap: 8, marginBottom: 6 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  emoji: { flexShrink: 1, height: 44, alignItems: 'center', justifyContent: 'center' },
  plus: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
