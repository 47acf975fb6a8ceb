import { StyleSheet, View } from 'react-native'
import { momentWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import type { ChatMessage } from '../thread/chat-message'

type Props = { message: ChatMessage; isOwn: boolean; isRead: boolean; today: string; inset?: number }

/** When a message was written, and what became of it. */
export function MessageMeta({ message, isOwn, isRead, today, inset = 0 }: Props) {
  const look = useNotebook()
  const { createdAt, editedAt, pinnedAt, sending } = message
  const words = face(look, 'regular', 11, { color: look.inkSoft, lineHeight: 15 })
  return (
    <View style={[styles.line, { marginHorizontal: inset }]}>
      {pinnedAt && <Icon name="pin" size={11} color={look.inkFaint} />}
      {editedAt && <Text style={[words, styles.italic]}>edited</Text>}
      <Text style={words}>{momentWords(createdAt, today)}</Text>
      {sending === 'under way' && <Icon name="time-outline" size={12} color={look.inkFaint} />}
      {sending === 'failed' && (
        <View role="img" aria-label="Not sent">
          <Icon name="alert-circle" size={14} color={look.danger} />
        </View>
      )}
      {isOwn && !sending && (
        <View
          role="img"
          aria-label={isRead ? 'Read' : 'Sent'}
          style={[styles.dot, isRead ? { backgroundColor: look.green } : { backgroundColor: look.ink, opacity: 0.35 }]}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-end', gap: 5, marginTop: 3 },
  italic: { fontStyle: 'italic' },
  dot: { width: 6, height: 6, borderRadius: 3 },
})
