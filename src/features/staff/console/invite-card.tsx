/*
 * Shows a card to somebody whose staff record is loaded but not yet accepted, and renders nothing
 * otherwise. At first it offers just a button that opens the rules; the numbered rules then take
 * its place, with the accept button below them. Accepting runs `acceptStaff` through the shared
 * action, which also supplies the busy state and the error line.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useStaff } from '@/features/safety/my-staff'
import { Icon } from '@/ui/icon'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, go, useAction } from '@/ui/screen-kit'
import { acceptStaff, CODE_OF_CONDUCT } from './console-store'

/** Asks somebody to help keep Wendlow safe. They can only say yes to rules that they have opened. */
export function StaffInvite() {
  const look = useNotebook()
  const load = useStaff()
  // It is only ever set to true: the accept button is drawn together with the rules, and neither
  // can be folded away again while the card is mounted.
  const [isOpen, setOpen] = useState(false)
  const action = useAction()
  // Null covers both an answer that isn't ready and a ready one without a staff record; the card
  // stays away in either case.
  const staff = load.data?.state === 'ready' ? load.data.value : null
  // This return has to stay below the hooks, since React needs the same hooks in the same order at
  // each render.
  if (!staff || staff.accepted) return null
  return (
    <Card>
      <View style={styles.head}>
        <Icon name="shield-checkmark-outline" size={22} color={look.ink} />
        <Text style={face(look, 'bold', 17, { flex: 1, lineHeight: 23 })}>
          You've been invited to help keep Wendlow safe
        </Text>
      </View>
      {isOpen ? (
        <>
          {CODE_OF_CONDUCT.map((rule, at) => (
            <Text key={rule} style={face(look, 'regular', 14.5, { lineHeight: 21, marginBottom: 8 })}>
              {`${at + 1}. ${rule}`}
            </Text>
          ))}
          <PrintedButton
            label="I accept"
            loading={action.busy !== null}
            onPress={() =>
              void action.run('accept', acceptStaff, {
                failed: {
                  'staff:no_invite': 'This invite is no longer open.',
                  otherwise: "Couldn't accept right now. Try again.",
                },
                open: () => go('/admin/security'),
              })
            }
          />
        </>
      ) : (
        <QuietButton label="Read the code of conduct" style={styles.read} onPress={() => setOpen(true)} />
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', gap: 10, marginBottom: 12 },
  read: { alignSelf: 'flex-start' },
})
