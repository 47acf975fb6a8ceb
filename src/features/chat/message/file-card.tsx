import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import type { ChatMessage } from '../thread/chat-message'
import { fileFace } from './message-rules'

/** A file that was sent along; a press on its bubble opens it. */
export function FileCard({ message }: { message: ChatMessage }) {
  const look = useNotebook()
  const { name, icon } = fileFace(message)
  return (
    <View style={styles.file}>
      <Icon name={icon} size={24} color={look.ink} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
          {name}
        </Text>
        <Text style={face(look, 'regular', 12, { color: look.inkSoft, lineHeight: 16 })}>
          {message.sending ? SENDING[message.sending] : 'Tap to open'}
        </Text>
      </View>
    </View>
  )
}

const SENDING = { 'under way': 'Sending…', failed: 'Not sent' }

const styles = StyleSheet.create({
  file: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  words: { flexShrink: 1 },
})
