import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { ChatFacts } from '@/core/chat-places'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import type { ChatMessage } from '../thread/chat-message'
import { MessagePhoto } from './message-photo'
import type { Doors } from './presses'
import { openViewOnce, useViewOnce } from './view-once'

type Props = { message: ChatMessage; chat: ChatFacts; doors: Pick<Doors, 'photo'> }

/** A photo for one look. Whoever sent it doesn't see it again. */
export const ViewOncePhoto = (props: Props) =>
  props.message.userId === props.chat.uid ? <Line icon="eye" text="View once photo" /> : <Received {...props} />

function Received({ message, chat: { uid, chat }, doors }: Props) {
  const look = useNotebook()
  const photo = useViewOnce(uid, message.id)
  if (typeof photo === 'object') {
    return (
      <Pressable role="button" aria-label="Photo" onPress={() => doors.photo(photo, message)}>
        <MessagePhoto photo={photo} />
      </Pressable>
    )
  }
  if (photo === 'seen') return <Line icon="eye-off" text="Opened" italic />
  return (
    <Pressable
      role="button"
      aria-busy={photo === 'opening'}
      disabled={photo !== 'unseen'}
      onPress={() => openViewOnce(uid, chat, message)}
      // A press that is held opens the message's menu instead.
      onLongPress={() => {}}
      delayLongPress={300}
      style={({ pressed }) => [styles.button, { borderColor: look.lineStrong, opacity: pressed ? 0.7 : 1 }]}
    >
      {photo === 'opening' ? (
        <ActivityIndicator size="small" color={look.ink} />
      ) : (
        <Icon name="eye" size={18} color={look.ink} />
      )}
      <Text style={face(look, 'medium', 14.5, styles.text)}>Photo · tap to view once</Text>
    </Pressable>
  )
}

function Line({ icon, text, italic = false }: { icon: IconName; text: string; italic?: boolean }) {
  const look = useNotebook()
  return (
    <View style={styles.line}>
      <Icon name={icon} size={18} color={look.inkSoft} />
      <Text style={[face(look, 'regular', 14.5, { ...styles.text, color: look.inkSoft }), italic && styles.italic]}>
        {text}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 4 },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minWidth: 200,
    minHeight: 44,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 14,
  },
  text: { flexShrink: 1, lineHeight: 20 },
  italic: { fontStyle: 'italic' },
})
