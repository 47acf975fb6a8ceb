import { View } from 'react-native'
import { chatPath } from '@/core/chat-path'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import type { Places } from '@/core/places'
import { toast } from '@/ui/motion-kit'
import { InkAction, QuietButton } from '@/ui/notebook-kit'
import { go, useAction } from '@/ui/screen-kit'
import { NOT_STARTED, NOT_STARTED_HERE, startChat } from './start-chat'

type Peer = { peerId: string; name: string; username: string; onLeave?: () => void }

/** Long enough to read why two can't write to each other yet. */
const READ_MS = 7000

/** Opens the direct chat with somebody. */
function useMessage({ peerId, name, username, onLeave }: Peer, notStarted: OwnWords) {
  const action = useAction()
  const message = async () => {
    let id = ''
    let problem: string | null = null
    const start = async () => {
      const chat = await startChat(peerId)
      if (chat.state === 'ready') id = chat.value
      else problem = failureWords(chat, notStarted)
      return chat
    }
    const open = () => {
      onLeave?.()
      go(chatPath({ kind: 'dm', id, title: name, peerId, username }))
    }
    await action.run('message', start, { failed: notStarted, feel: 'none', open })
    // Words beside the button would push its neighbours about.
    if (problem !== null) toast.show({ text: problem, ms: READ_MS })
  }
  return { message, isBusy: action.busy !== null }
}

/** On the row of another member of one's circle. */
export function MessageMember({ memberId, name, username, onLeave }: Places['circle member']) {
  const { message, isBusy } = useMessage({ peerId: memberId, name, username, onLeave }, NOT_STARTED_HERE)
  return (
    <View style={{ marginTop: 8 }}>
      <InkAction quiet label="Message" spoken={`Message ${name}`} busy={isBusy} onPress={message} />
    </View>
  )
}

/** Among the buttons on somebody's own page. */
export function MessagePerson({ personId, name, username }: Places['person']) {
  const { message, isBusy } = useMessage({ peerId: personId, name, username }, NOT_STARTED)
  return <QuietButton label="Message" icon="chatbubble-outline" loading={isBusy} disabled={isBusy} onPress={message} />
}
