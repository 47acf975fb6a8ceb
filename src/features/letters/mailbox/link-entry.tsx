/*
 * Shows a small chip that unfolds into a card where a letter link can be pasted. The pasted text
 * is parsed here into a token, and the token goes to the caller, whose answer decides whether the
 * card folds up again. Until that answer is true, the text stays in place for another try.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { warn } from '@/ui/haptics'
import { Card, Chip, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, TextBox } from '@/ui/screen-kit'
import { parseLetterToken } from '../letter-links'

/** For a letter link that didn't open the app: most messengers show it as plain text. */
export function LinkEntry({ onOpen }: { onOpen: (token: string) => Promise<boolean> }) {
  const look = useNotebook()
  const [isOpen, setOpen] = useState(false)
  const [text, setText] = useState('')
  const [problem, setProblem] = useState<string | null>(null)
  const [busy, setBusy] = useState(false)

  const open = async () => {
    // Parsing comes first, so text that holds no token is answered on the spot and never reaches
    // the caller.
    const token = parseLetterToken(text)
    if (!token) {
      warn()
      setProblem('That does not look like a letter link.')
      return
    }
    // An earlier complaint is cleared before the wait, or it would stand beside the loading
    // button.
    setProblem(null)
    setBusy(true)
    const isShown = await onOpen(token)
    setBusy(false)
    // On false the card stays open with its text and sets no message of its own.
    if (!isShown) return
    setText('')
    setOpen(false)
  }

  if (!isOpen) {
    return (
      <Chip
        icon="link-outline"
        label="Have a letter link?"
        style={styles.chip}
        onPress={() => {
          setProblem(null)
          setOpen(true)
        }}
      />
    )
  }
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 16, { lineHeight: 21 })}>
        Open a letter link
      </Text>
      <Soft text="If a link someone sent you did not open the app, paste it here." />
      <TextBox
        autoFocus
        autoCapitalize="none"
        autoCorrect={false}
        placeholder="Paste the link"
        returnKeyType="go"
        value={text}
        onChangeText={(words) => {
          // The message was about the text as it stood, so the first edit takes it away.
          setText(words)
          setProblem(null)
        }}
        onSubmitEditing={() => void open()}
      />
      <ErrorLine text={problem} />
      <QuietButton label="Open" loading={busy} onPress={() => void open()} />
    </Card>
  )
}

const styles = StyleSheet.create({
  chip: { alignSelf: 'flex-start' },
  card: { width: '100%', gap: 10, marginBottom: 0 },
})
