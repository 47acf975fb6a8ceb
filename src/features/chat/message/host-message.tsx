/*
 * Draws a post of the circle's host and settles which actions go with it. The payload from the
 * message's row is held against the circle's day to see whether it still applies, its `by` is held
 * against the reader to allow a report, and the reader's role allows removal. Reporting runs
 * through one piece of state: the post's action sets it, the report button opens by it, and a
 * report that was made hides the message.
 */
import { useState } from 'react'
import type { ChatFacts } from '@/core/chat-places'
import { circlePath } from '@/features/circles/circle-link'
import { hostPayload } from '@/features/circles/host/host-rules'
import { canModerate } from '@/features/circles/members/members-store'
import { useCircleDay } from '@/features/circles/use-circle-day'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { go } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { HostPost } from '../circle/host-post'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { hide, unsend } from '../thread/message-actions'
import { wasDone } from '../told'

type Props = { message: ChatMessage; thread: ThreadKey; chat: ChatFacts }

/** A post of the circle's host, with what its reader can do about it. */
export function HostMessage({ message, thread, chat: { uid, chat, title, role } }: Props) {
  const { day, isDone, tick } = useCircleDay(uid, chat.id)
  const payload = message.row.bot_payload ? hostPayload(message.row.bot_payload) : null
  const reportable = useReportTargets()
  const [isReporting, setReporting] = useState(false)
  // Needs a `by` other than the reader and loaded targets that include circle messages. Until then
  // the post has no report action, and the button isn't mounted either.
  const isOthers = !!payload?.by && payload.by !== uid && !!reportable?.has('circle_message')
  // The circle may have another habit by now.
  const isCurrent = !!day?.habit && day.habit.id === payload?.habitId
  const remove = async () => {
    const answer = await unsend(thread, message.id)
    wasDone(answer, "Couldn't remove that post")
  }
  return (
    <>
      <HostPost
        text={message.content}
        payload={payload?.source === 'habit' && !isCurrent ? null : payload}
        createdAt={message.createdAt}
        mineIn={isDone}
        onCheckIn={tick}
        onAnswer={() => go(circlePath(chat.id, { name: title, answer: '1' }))}
        onReport={isOthers ? () => setReporting(true) : undefined}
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
      {isOthers && (
        <ReportButton
          targetType="circle_message"
          targetId={message.id}
          open={isReporting}
          onDone={() => setReporting(false)}
          onReported={() => void hide(thread, message.id)}
        />
      )}
    </>
  )
}
