import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, SheetTitle, Soft, TextBox } from '@/ui/screen-kit'

type Props = {
  open: boolean
  title: string
  /** Short labels offered as quick reasons. */
  rules: string[]
  onClose: () => void
  /** Answers whether the decision was saved; the caller then closes the sheet. */
  onSubmit: (text: string) => Promise<boolean>
  error?: string | null
}

/** Asks whoever moderates for the reason of a decision. */
export function ReasonSheet({ open, title, rules, onClose, onSubmit, error }: Props) {
  const [text, setText] = useState('')
  const [sending, setSending] = useState(false)

  const close = () => {
    // Until it is answered nobody knows whether the words are still needed.
    if (sending) return
    setText('')
    onClose()
  }
  const submit = async () => {
    setSending(true)
    const saved = await onSubmit(text.trim())
    setSending(false)
    if (saved) setText('')
  }

  return (
    <Sheet
      visible={open}
      onClose={close}
      error={error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={sending} onPress={close} />
          <PrintedButton label="Done" disabled={text.trim().length < 3} loading={sending} onPress={submit} />
        </ButtonRow>
      }
    >
      <SheetTitle text={title} />
      <Soft text="The person will see this reason." style={styles.intro} />
      {rules.length > 0 && (
        <ChipRow style={styles.rules}>
          {rules.map((rule) => (
            <Chip key={rule} label={rule} selected={rule === text} onPress={() => setText(rule)} />
          ))}
        </ChipRow>
      )}
      <TextBox multiline maxLength={500} value={text} onChangeText={setText} placeholder="In your own words" />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  intro: { marginTop: 6, marginBottom: 14 },
  rules: { marginBottom: 14 },
})
