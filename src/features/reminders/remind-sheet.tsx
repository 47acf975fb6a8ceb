import { useState } from 'react'
import type { ChatFacts, ToolPanel } from '@/core/chat-places'
import { useLoad } from '@/core/data/use-load'
import { Sheet } from '@/ui/motion-kit'
import { Rule } from '@/ui/notebook-kit'
import { Segments, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { DailyHabit } from './daily-habit'
import { loadScheduled } from './reminders-store'
import { SetForm } from './set-form'
import { WaitingList } from './waiting-list'

const MODES = [
  { key: 'me', label: 'Remind me' },
  { key: 'later', label: 'Send later' },
] as const

const NOT_YET = "Reminders aren't available yet."

/** Reminds oneself, or sends what stands in a circle's composer later. It also lists what waits. */
export function RemindSheet({ visible, onClose, from, ...chat }: ChatFacts & ToolPanel) {
  const { uid } = chat
  const circleId = chat.chat.kind === 'circle' ? chat.chat.id : null
  const [mode, setMode] = useState<'me' | 'later'>(circleId && from === 'held send' ? 'later' : 'me')
  const draftKey = `wendlow:reminder:draft:${uid}:${chat.chat.id}`
  const action = useAction({ form: draftKey, shown: visible })
  const cancelling = useAction({ form: `cancel reminders ${uid}`, perKey: true, shown: visible })
  const items = useLoad(`scheduled:${uid}:${circleId}`, () => loadScheduled(uid, circleId), ['scheduled_items'])
  const isOn = items.data?.state !== 'missing'

  const close = () => {
    // Words that are being set still stand in the chat's field, and could be sent at once as well.
    if (action.busy === null) onClose()
  }
  return (
    <Sheet visible={visible} onClose={close} style={{ gap: 14 }}>
      <SheetTitle text={isOn && mode === 'later' ? 'Send later' : 'Remind me'} />
      {isOn ? (
        <>
          {circleId && (
            <Segments
              label="What to set"
              options={MODES}
              chosen={mode}
              disabled={action.busy !== null}
              onChoose={(next) => {
                action.say(null)
                setMode(next)
              }}
            />
          )}
          <SetForm
            chat={chat}
            circleId={circleId}
            isLater={mode === 'later'}
            draftKey={draftKey}
            action={action}
            onSet={onClose}
          />
          <WaitingList uid={uid} items={items} cancelling={cancelling} />
        </>
      ) : (
        !circleId && <Soft text={NOT_YET} />
      )}
      {circleId && (
        <DailyHabit uid={uid} circleId={circleId} above={isOn && <Rule />} without={!isOn && <Soft text={NOT_YET} />} />
      )}
    </Sheet>
  )
}
