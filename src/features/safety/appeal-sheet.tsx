import { StyleSheet } from 'react-native'
import type { Answer } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { useUserId } from '@/core/session/session'
import { ButtonRow } from '@/ui/foot'
import { Sheet, toast } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'

type Props = {
  open: boolean
  /** Tells the decision from others, whose words are kept apart: "restriction:" and its id. */
  about: string
  /** What the person was told of it, with the reason. */
  told?: string
  onClose: () => void
  /** Files the appeal. */
  onSubmit: (text: string) => Promise<Answer<unknown>>
}

const NOTHING = { text: '' }

/** Lets a person ask for a second look at a decision about them. */
export function AppealSheet({ open, about, told, onClose, onSubmit }: Props) {
  const uid = useUserId()
  const key = `wendlow:appeal:draft:${uid}:${about}`
  const action = useAction({ form: key, shown: open })
  const draft = useDraft(key, NOTHING)
  const { text } = draft.value

  const close = () => {
    // Whoever leaves while it is being sent would never hear that it failed.
    if (action.busy === null) onClose()
  }
  const send = async () => {
    const isSent = await action.run('send', () => draft.save((words) => onSubmit(words.text.trim())), {
      failed: {
        'appeal:full':
          "Not sent. Your appeal can't take that much more. What you sent before is there, and a person will read it.",
        otherwise: 'Not sent. Your words are safe here. Try again.',
      },
      close: onClose,
    })
    if (isSent) toast.show({ text: 'Sent. A person will read it.' })
  }

  return (
    <Sheet
      visible={open}
      onClose={close}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={action.busy !== null} onPress={close} />
          <PrintedButton label="Send" disabled={text.trim().length < 3} loading={action.busy !== null} onPress={send} />
        </ButtonRow>
      }
    >
      <SheetTitle text="Ask for a second look" />
      {told && <Soft text={told} style={styles.told} />}
      <Soft text="Say why you think this was a mistake. A person reads every one." style={styles.intro} />
      <TextBox
        multiline
        maxLength={1000}
        value={text}
        onChangeText={(text) => draft.change({ text })}
        placeholder="What should we know?"
      />
    </Sheet>
  )
}

const styles = StyleSheet.create({ told: { marginTop: 6 }, intro: { marginTop: 6, marginBottom: 14 } })
