import { StyleSheet, View } from 'react-native'
import { useUserId } from '@/core/session/session'
import { QuietButton } from '@/ui/notebook-kit'
import { Dialog, goBackToTab, Soft, useAction } from '@/ui/screen-kit'
import { removeMember } from '../members/members-store'

type Props = {
  circleId: string
  /** Who takes over from an owner who leaves. */
  heir: string | null
  visible: boolean
  onClose: () => void
  /** For whoever only needs a break. Missing while they are away already. */
  onAway?: () => void
}

export function LeaveDialog({ circleId, heir, visible, onClose, onAway }: Props) {
  const uid = useUserId()
  const action = useAction({ shown: visible })
  const close = () => {
    action.say(null)
    onClose()
  }
  const beAway = () => {
    close()
    onAway?.()
  }
  const leave = () =>
    action.run(
      'leave',
      () => removeMember(circleId, uid, 'Could not leave the circle. Check your connection and try again.'),
      {
        close: onClose,
        // Below the page may stand the circle's chat.
        leave: () => goBackToTab('/circles'),
      },
    )
  return (
    <Dialog
      danger
      visible={visible}
      onClose={close}
      title="Leave this circle?"
      text={`You'll lose access to its chat and goals.${heir ? ` ${heir} will look after it from then on.` : ''}`}
      action="Leave"
      onAction={leave}
      busy={action.busy !== null}
      error={action.error}
    >
      {onAway && (
        <View style={styles.away}>
          <Soft text="Need a break instead? You can be away for a while and keep your place." />
          <QuietButton label="Be away instead" icon="pause" onPress={beAway} style={styles.button} />
        </View>
      )}
    </Dialog>
  )
}

const styles = StyleSheet.create({
  away: { gap: 10, marginTop: 4 },
  button: { alignSelf: 'flex-start' },
})
