import type { ChatFacts } from '@/core/chat-places'
import { circlePath } from '@/features/circles/circle-link'
import { hostPayload } from '@/features/circles/host/host-rules'
import { canModerate } from '@/features/circles/members/members-store'
import { useCircleDay } from '@/features/circles/use-circle-day'
import { go } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { HostPost } from '../circle/host-post'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { unsend } from '../thread/message-actions'
import { wasDone } from '../told'

type Props = { message: ChatMessage; thread: ThreadKey; chat: ChatFacts }

/** A post of the circle's host, with what its reader can do about it. */
export function HostMessage({ message, thread, chat: { uid, chat, title, role } }: Props) {
  const { day, isDone, tick } = useCircleDay(uid, chat.id)
  const payload = message.row.bot_payload ? hostPayload(message.row.bot_payload) : null
  // The circle may have another habit by now.
  const isCurrent = !!day?.habit && day.habit.id === payload?.habitId
  const remove = async () => {
    const answer = await unsend(thread, message.id)
    wasDone(answer, "Couldn't remove that post")
  }
  return (
    <HostPost
      text={message.content}
      payload={payload?.source === 'habit' && !isCurrent ? null : payload}
      createdAt={message.createdAt}
      mineIn={isDone}
      onCheckIn={() => tick(true)}
      onAnswer={() => go(circlePath(chat.id, { name: title, answer: '1' }))}
      onRemove={
        canModerate(role)
          ? () =>
              confirmAction(
                'Remove this host post?',
                "It's removed for everyone in the circle.",
                'Remove',
                () => void remove(),
              )
          : undefined
      }
    />
  )
}
