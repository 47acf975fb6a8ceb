import { useState } from 'react'
import type { ChatFacts } from '@/core/chat-places'
import type { useDraft } from '@/core/data/use-draft'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useTermsGate } from '@/features/safety/terms-gate'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { Chip } from '@/ui/notebook-kit'
import { type Action, ChipRow, ErrorLine, Soft, TextBox } from '@/ui/screen-kit'
import { NOT_SET } from './reminders-store'
import { setItem } from './set-item'
import { TimePicker } from './time-picker'
import { remindChips, timeProblem } from './time-rules'

const MAX_WORDS = 1000
/** Words of the chat's field are kept to be known again. Its newer ones are shown in their place. */
export const NOTHING = { words: '', isOfField: false }

type Props = {
  chat: ChatFacts
  circleId: string | null
  /** The composer's words go out later; else one writes what to be reminded of. */
  isLater: boolean
  draft: ReturnType<typeof useDraft<typeof NOTHING>>
  action: Action
  onSet: () => void
}

/** What is to go out, and when: a tap on a time sets it. */
export function SetForm({ chat, circleId, isLater, draft, action, onSet }: Props) {
  const { uid, channelId, composer } = chat
  const look = useNotebook()
  const gate = useTermsGate(uid)
  const [isTyped, setTyped] = useState(false)
  const [isPicking, setPicking] = useState(false)
  const [written] = useState(() => composer.text().trim())
  const [chips] = useState(() => remindChips(new Date()))

  const { words: kept, isOfField } = draft.value
  const words = isTyped || (kept.trim() !== '' && !isOfField) ? kept : written
  const body = isLater ? written : words.trim()

  const set = (key: string, at: Date) => {
    const problem = body === '' ? (isLater ? NO_MESSAGE : NO_WORDS) : timeProblem(at, new Date())
    if (problem) {
      warn()
      return action.say(problem)
    }
    const item = isLater
      ? { kind: 'message' as const, circleId, channelId }
      : { kind: 'remind_me' as const, circleId: null, channelId: null }
    let said = ''
    const write = async () => {
      draft.change({ words: body, isOfField: body === written })
      const answer = await draft.save((_, id) => gate.send(() => setItem(uid, { id, ...item, body, at })))
      if (answer.state === 'ready') said = answer.value
      return answer
    }
    void action.run(key, write, {
      failed: NOT_SET,
      after: () => {
        if (composer.text().trim() === body) composer.write('')
        toast.show({ text: said })
      },
      close: onSet,
    })
  }

  return (
    <>
      {!isLater ? (
        <TextBox
          multiline
          placeholder="Remind me to…"
          maxLength={MAX_WORDS}
          style={{ minHeight: 44 }}
          value={words}
          onChangeText={(text) => {
            setTyped(true)
            draft.change({ words: text, isOfField: false })
            action.say(null)
          }}
        />
      ) : written === '' ? (
        <Soft text={NO_MESSAGE} />
      ) : (
        <Text numberOfLines={2} style={face(look, 'regular', 15.5, { lineHeight: 22 })}>
          {written}
        </Text>
      )}
      <ChipRow>
        {chips.map(({ key, label, at }) => (
          <Chip
            key={key}
            label={label}
            saving={action.busy === key}
            disabled={action.busy !== null}
            onPress={() => set(key, at)}
          />
        ))}
        <Chip
          label="Pick a time"
          icon="calendar-outline"
          selected={isPicking}
          onPress={() => setPicking((last) => !last)}
        />
      </ChipRow>
      {isPicking && (
        <TimePicker
          label={isLater ? 'Send then' : 'Remind me then'}
          canSet={body !== ''}
          action={action}
          onSet={(at) => set('picked', at)}
        />
      )}
      {action.error && <ErrorLine text={action.error} />}
      {gate.termsSheet}
    </>
  )
}

const NO_MESSAGE = 'Type a message first, then choose when it goes.'
const NO_WORDS = 'Write what to remind you about first.'
