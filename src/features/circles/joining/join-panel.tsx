import { StyleSheet } from 'react-native'
import { Card, CardHead, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, go, TextBox, useAction } from '@/ui/screen-kit'
import { circlePath } from '../circle-link'
import { joinByCode, TYPED } from './codes-store'
import { typedCode } from './invites'

const SHORTEST = 4

type Props = {
  code: string
  onChange: (code: string) => void
  /** The person is in. */
  onJoined: () => void
}

/** Joins a circle by its code. A whole invitation can be pasted into the field. */
export function JoinPanel({ code, onChange, onJoined }: Props) {
  const action = useAction()
  const isShort = code.trim().length < SHORTEST
  const join = () => {
    if (isShort) return
    let id = ''
    void action.run(
      'join',
      async () => {
        const joined = await joinByCode(code, TYPED)
        if (joined.ok) id = joined.id
        return joined
      },
      {
        after: onJoined,
        open: () => go(circlePath(id)),
      },
    )
  }
  return (
    <Card style={styles.card}>
      <CardHead title="Enter a join code" />
      {/* No limit on its length: that would cut an invitation before its code. */}
      <TextBox
        autoFocus
        value={code}
        onChangeText={(text) => {
          action.say(null)
          onChange(typedCode(text))
        }}
        onSubmitEditing={join}
        placeholder="CIRCLE CODE"
        aria-label="Circle code"
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="off"
        returnKeyType="go"
        style={styles.code}
      />
      <ErrorLine text={action.error} />
      <PrintedButton wide label="Join circle" disabled={isShort} loading={action.busy !== null} onPress={join} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  code: {
    textAlign: 'center',
    fontFamily: 'monospace',
    fontSize: 18,
    letterSpacing: 4,
  },
})
