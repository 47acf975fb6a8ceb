import { StyleSheet, View } from 'react-native'
import { chatPath } from '@/core/chat-path'
import type { Places } from '@/core/places'
import { InkAction } from '@/ui/notebook-kit'
import { ErrorLine, go, useAction } from '@/ui/screen-kit'
import { NOT_STARTED, startChat } from './start-chat'

type Props = { peerId: string; name: string; username: string; onLeave?: () => void }

/** Opens the direct chat with somebody. */
function MessageButton({ peerId, name, username, onLeave }: Props) {
  const action = useAction()
  const message = () => {
    let id = ''
    const start = async () => {
      const chat = await startChat(peerId)
      if (chat.state === 'ready') id = chat.value
      return chat
    }
    const open = () => {
      onLeave?.()
      go(chatPath({ kind: 'dm', id, title: name, peerId, username }))
    }
    return action.run('message', start, { failed: NOT_STARTED, feel: 'none', open })
  }
  return (
    <View style={styles.whole}>
      <InkAction quiet label="Message" spoken={`Message ${name}`} busy={action.busy !== null} onPress={message} />
      <ErrorLine text={action.error} />
    </View>
  )
}

export const MessageMember = ({ memberId, name, username, onLeave }: Places['circle member']) => (
  <MessageButton peerId={memberId} name={name} username={username} onLeave={onLeave} />
)

export const MessagePerson = ({ personId, name, username }: Places['person']) => (
  <MessageButton peerId={personId} name={name} username={username} />
)

const styles = StyleSheet.create({ whole: { maxWidth: '100%', alignItems: 'flex-start', marginTop: 8 } })
