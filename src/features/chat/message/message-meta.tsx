/*
 * Draws the small line below a message's words: pin, edited mark, time and the state of sending.
 * The line is built once and then either returned as it is or wrapped in a pressable, depending on
 * whether the caller gave it something to do.
 */
import { StyleSheet, View } from 'react-native'
import { momentWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import type { ChatMessage } from '../thread/chat-message'

type Props = {
  message: ChatMessage
  isOwn: boolean
  isRead: boolean
  today: string
  /**
   * Side margin in points. The bubble passes 9 with a photo, the same margin that its words get
   * there, and 0 otherwise.
   */
  inset?: number
  /** Where the line alone leads to what can be done with the message. */
  onPress?: () => void
}

/** When a message was written, and what became of it. */
export function MessageMeta({ message, isOwn, isRead, today, inset = 0, onPress }: Props) {
  const look = useNotebook()
  const { createdAt, editedAt, pinnedAt, sending } = message
  const words = face(look, 'regular', 11, { color: look.inkSoft, lineHeight: 15 })
  // The dot waits until `sending` is empty, so it never stands beside the clock or the alert. Only
  // the reader's own messages have it: green once read, before that the ink colour at 35 percent.
  const line = (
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
  // Without `onPress` the line has no button role and takes up no more than its own height.
  if (!onPress) return line
  return (
    <Pressable role="button" onPress={onPress} style={styles.press}>
      {line}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-end', gap: 5, marginTop: 3 },
  // As high as a finger needs, down to the bubble's edge.
  press: { minHeight: 44, justifyContent: 'flex-end', marginTop: -4, marginBottom: -8, paddingBottom: 8 },
  italic: { fontStyle: 'italic' },
  dot: { width: 6, height: 6, borderRadius: 3 },
})
