import { useState } from 'react'
import type { ChatFacts, ToolPanel } from '@/core/chat-places'
import { excerpt } from '@/core/cut-text'
import type { Arrived } from '@/core/data/form-draft'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { Sheet, toast } from '@/ui/motion-kit'
import { Rule } from '@/ui/notebook-kit'
import { Segments, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { DailyHabit } from './daily-habit'
import { loadScheduled, waitsUntil } from './reminders-store'
import { NOTHING, SetForm } from './set-form'
import { whenLabel } from './time-rules'
import { WaitingList } from './waiting-list'

const MODES = [
  { key: 'me', label: 'Remind me' },
  { key: 'later', label: 'Send later' },
] as const

const NOT_YET = "Reminders aren't available yet."

/** Reminds oneself, or sends what stands in a circle's composer later. It also lists what waits. */
export function RemindSheet({ visible, onClose, from, ...chat }: ChatFacts & ToolPanel) {
  const { uid, composer } = chat
  const circleId = chat.chat.kind === 'circle' ? chat.chat.id : null
  const [mode, setMode] = useState<'me' | 'later'>(circleId && from === 'held send' ? 'later' : 'me')
  const draftKey = `wendlow:reminder:draft:${uid}:${chat.chat.id}`
  const action = useAction({ form: draftKey, shown: visible })
  const cancelling = useAction({ form: `cancel reminders ${uid}`, perKey: true, shown: visible })
  const items = useLoad(`scheduled:${uid}:${circleId}`, () => loadScheduled(uid, circleId), ['scheduled_items'])
  const isOn = items.data?.state !== 'missing'

  const close = () => {
    // What got no answer may wait all the same. It is found at once, or the words would be sent from the chat's field as well.
    if (action.error) void items.reload()
    // What it says has been read by now.
    action.say(null)
    cancelling.say(null)
    onClose()
  }
  const isInField = (words: string) => composer.text().trim() === words.trim()
  // It looks for words that got no answer also once the sheet is closed: sent by hand or set as well, they would be read twice.
  const found = async (as: typeof mode, { words: { words }, id, isAwaited }: Arrived<typeof NOTHING>) => {
    if (mode === as) action.say(null)
    const asked = waitsUntil(id)
    if (!isAwaited) {
      // Since an earlier visit it may have gone out: the same words in the field are another message, and can be set once that is
      // known.
      await action.run('found', () => asked.then(() => true), { feel: 'none' })
      if ((await asked) === null) return
    }
    const isHere = isInField(words)
    if (isHere) {
      composer.write('')
      if (mode === as) close()
    }
    if (!isHere && !isAwaited) return
    // Of several times that were pressed, it may have the first.
    const at = await asked
    const when = at ? ` for ${whenLabel(at, new Date())}` : ''
    const said = at === null ? 'No longer waiting' : `Scheduled${when} after all`
    toast.show({ text: `${said}: ${excerpt(words, 60)}` })
  }
  const draft = useDraft(draftKey, NOTHING, 'scheduled_items', (one) => void found('me', one))
  const later = useDraft(`${draftKey}:later`, NOTHING, 'scheduled_items', (one) => void found('later', one))
  const closeByHand = () => {
    // What is being set and still stands in the chat's field could be sent from there at once.
    if (!later.saving && !(draft.saving && isInField(draft.value.words))) close()
  }
  return (
    <Sheet visible={visible} onClose={closeByHand} style={{ gap: 14 }}>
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
            draft={mode === 'later' ? later : draft}
            action={action}
            onSet={onClose}
          />
          <WaitingList uid={uid} items={items} cancelling={cancelling} />
        </>
      ) : (
        !circleId && <Soft text={NOT_YET} />
      )}
      {circleId && (
        <DailyHabit
          uid={uid}
          circleId={circleId}
          circleName={chat.title}
          above={isOn && <Rule />}
          without={!isOn && <Soft text={NOT_YET} />}
        />
      )}
    </Sheet>
  )
}
