import type { ChatFacts } from '@/core/chat-places'
import { useToday } from '@/core/day/use-today'
import { circlePath } from '@/features/circles/circle-link'
import { setHabitDone } from '@/features/circles/circle-today'
import { hostPayload } from '@/features/circles/host/host-rules'
import { canModerate } from '@/features/circles/members/members-store'
import { useCircle } from '@/features/circles/page/use-circle'
import { go } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { HostPost } from '../circle/host-post'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { unsend } from '../thread/message-actions'
import { wasDone } from '../told'

type Props = { message: ChatMessage; thread: ThreadKey; chat: ChatFacts }

/** A post of the circle's host, with what its reader can do about it. */
export function HostMessage({ message, thread, chat: { uid, chat, title, role } }: Props) {
  const today = useToday()
  const { data } = useCircle(chat.id)
  const payload = message.row.bot_payload ? hostPayload(message.row.bot_payload) : null
  const habitId = payload?.habitId ?? null
  const ticks = data?.circle?.habit?.id === habitId ? data?.circle?.ticks : []
  const remove = async () => {
    const answer = await unsend(thread, message.id)
    wasDone(answer, "Couldn't remove that post")
  }
  return (
    <HostPost
      text={message.content}
      payload={payload}
      createdAt={message.createdAt}
      mineIn={ticks?.some(({ userId, date }) => userId === uid && date === today) ?? false}
      onCheckIn={async () =>
        habitId
          ? setHabitDone(habitId, uid, today, true)
          : { ok: false, message: 'Could not save that. Check your connection and try again.' }
      }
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
