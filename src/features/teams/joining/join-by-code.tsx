import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { plainCode } from '@/core/numbers'
import { OutOfForm } from '@/ui/fields-shut'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { Card, CardHead, PrintedButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, LinkText, TextBox, useAction } from '@/ui/screen-kit'
import { cleanCode, type JoinOutcome, joinByCode } from '../joining-store'
import { openGoal } from './goal-path'
import { joinError } from './join-error'

const SHORTEST = 6
/** With the blanks and hyphens that people put into codes. */
const LONGEST = 16

/** A link that becomes the field for a goal's code. What is typed stays while it is closed. */
export function JoinByCode() {
  const look = useNotebook()
  const [open, setOpen] = useState(false)
  const [typed, setTyped] = useState('')
  const action = useAction({ shown: open })
  const code = cleanCode(typed)
  const tooShort = code.length < SHORTEST

  const join = () => {
    if (tooShort) return
    let joined: JoinOutcome = { ok: false, reason: 'failed' }
    void action.run(
      'join',
      async () => {
        joined = await joinByCode(code)
        return joined.ok || joinError(joined, 'code')
      },
      {
        after: () => setTyped((now) => (now === typed ? '' : now)),
        close: () => setOpen(false),
        open: () => joined.ok && openGoal(joined.visionId),
      },
    )
  }
  if (!open) {
    return (
      <Gliding style={styles.link}>
        <LinkText icon="key-outline" label="Have a join code?" onPress={() => setOpen(true)} />
      </Gliding>
    )
  }
  const close = () => {
    tap()
    action.say(null)
    setOpen(false)
  }
  return (
    <Card style={styles.card}>
      <CardHead
        title="Join with a code"
        end={
          <OutOfForm>
            <Pressable role="button" aria-label="Close" hitSlop={13} onPress={close}>
              <Icon name="close" size={18} color={look.inkSoft} />
            </Pressable>
          </OutOfForm>
        }
      />
      <View style={styles.row}>
        <TextBox
          autoFocus
          value={typed}
          onChangeText={(text) => {
            action.say(null)
            setTyped(plainCode(text).toUpperCase())
          }}
          onSubmitEditing={join}
          placeholder="The code you were sent"
          aria-label="Join code"
          autoCapitalize="characters"
          autoCorrect={false}
          autoComplete="off"
          returnKeyType="go"
          maxLength={LONGEST}
          style={[styles.field, typed !== '' && styles.code]}
        />
        <PrintedButton label="Join" disabled={tooShort} loading={action.busy !== null} onPress={join} />
      </View>
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  link: { marginTop: 2, marginBottom: 18 },
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  field: { flex: 1, minWidth: 0 },
  code: { letterSpacing: 3 },
})
