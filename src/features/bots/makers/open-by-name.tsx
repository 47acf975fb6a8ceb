import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, TextBox } from '@/ui/screen-kit'
import { CardTitle } from './card-title'
import { useOpenBot } from './use-open-bot'

const ABOUT =
  'Type its name, like mood_helper_bot. A bot can only write to you after you open its chat, and you can block it any time. What you send a bot goes to the server of the person who made it. Bots never see your diary.'

/** Opens the chat with a bot whose name one knows. */
export function OpenByName() {
  const [name, setName] = useState('')
  const { open, busy, error, say } = useOpenBot()
  const isEmpty = name.trim() === ''
  const openIt = () => {
    if (!isEmpty) open(name, () => setName((now) => (now === name ? '' : now)))
  }
  return (
    <Card style={styles.card}>
      <CardTitle text="Open a bot" />
      <Soft text={ABOUT} />
      <View style={styles.row}>
        <TextBox
          value={name}
          onChangeText={(text) => {
            say(null)
            setName(text)
          }}
          onSubmitEditing={openIt}
          placeholder="name_bot"
          aria-label="Name of the bot"
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="off"
          returnKeyType="go"
          style={styles.field}
        />
        <PrintedButton
          small
          label="Open"
          disabled={isEmpty}
          loading={busy !== null}
          onPress={openIt}
          style={styles.button}
        />
      </View>
      <ErrorLine text={error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  field: { flex: 1, minWidth: 0 },
  button: { alignSelf: 'center' },
})
