import type { ChatFacts } from '@/core/chat-places'
import { Dialog, goBack, goBackToTab, useAction } from '@/ui/screen-kit'
import { deleteTalk, leaveCircle } from './chat-store'

type Props = { chat: ChatFacts; visible: boolean; onClose: () => void }

const CIRCLE = {
  title: 'Leave this circle?',
  text: 'You will lose access to its messages, goals and daily questions. Anyone else in it keeps theirs.',
  action: 'Leave',
}
const TALK = {
  title: 'Delete this chat?',
  text: 'It disappears from your inbox. The other person keeps their copy of the conversation.',
  action: 'Delete',
}
const NO_TALK = 'Could not delete the chat. Check your connection and try again.'

export function LeaveChatDialog({ chat: { uid, chat }, visible, onClose }: Props) {
  const action = useAction({ shown: visible })
  const inCircle = chat.kind === 'circle'
  const close = () => {
    action.say(null)
    onClose()
  }
  const leave = () =>
    action.run('leave', () => (inCircle ? leaveCircle(uid, chat.id) : deleteTalk(uid, chat.id)), {
      failed: NO_TALK,
      close,
      // Below the chat may stand the page of its circle.
      leave: () => (inCircle ? goBackToTab('/circles') : goBack('/messages')),
    })
  return (
    <Dialog
      danger
      {...(inCircle ? CIRCLE : TALK)}
      visible={visible}
      onClose={close}
      onAction={leave}
      busy={action.busy !== null}
      error={action.error}
    />
  )
}
