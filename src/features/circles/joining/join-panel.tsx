import { StyleSheet } from 'react-native'
import { useUserId } from '@/core/session/session'
import { Card, CardHead, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, go, TextBox, useAction } from '@/ui/screen-kit'
import { circlePath } from '../circle-link'
import { joinByCode, TYPED } from './codes-store'
import { typedCode } from './invites'

const SHORTEST = 4

type Props = {
  code: string
  onChange: (code: string) => void
  onClose: () => void
}

/** Joins a circle by its code. A whole invitation can be pasted into the field. */
export function JoinPanel({ code, onChange, onClose }: Props) {
  const action = useAction({ form: `circle code ${useUserId()}` })
  const isShort = code.trim().length < SHORTEST
  const join = async () => {
    if (isShort) return
    let id = ''
    let isHere = false
    const isJoined = await action.run(
      'join',
      async () => {
        const joined = await joinByCode(code, TYPED)
        if (joined.ok) id = joined.id
        return joined
      },
      {
        close: () => {
          isHere = true
          onClose()
        },
        // Whoever is making a circle of their own by now stays with that.
        open: () => isHere && go(circlePath(id)),
      },
    )
    if (isJoined) onChange('')
  }
  return (
    <Card style={styles.card}>
      <CardHead title="Enter a join code" />
      {/* No limit on its length: that would cut an invitation before its code. */}
      <TextBox
        autoFocus
        value={code}
        // The next one would go unsent, and be taken out with this one.
        editable={action.busy === null}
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
