import { StyleSheet, View } from 'react-native'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { isMuted, MUTE_OPTIONS, muteLabel, muteUntil, setMute } from '../circle-mutes'

type Props = {
  circleId: string
  visible: boolean
  onClose: () => void
  mutedUntil: string | null
  /** Told what was saved, before the sheet closes. */
  onChanged: (until: string | null) => void
}

/** Quietens a circle's chat for a while, or for good. */
export function MuteSheet({ circleId, visible, onClose, mutedUntil, onChanged }: Props) {
  const uid = useUserId()
  const action = useAction({ shown: visible })
  const save = (key: string, until: string | null) => {
    tap()
    return action.run(key, () => setMute(uid, circleId, until), { after: () => onChanged(until), close: onClose })
  }
  const close = () => {
    action.say(null)
    onClose()
  }
  return (
    <Sheet visible={visible} onClose={close} error={action.error}>
      <SheetTitle text={muteLabel(mutedUntil) || 'Mute this circle'} />
      <Soft
        text="Its unread count goes quiet and replies stop pinging you. You will still hear when someone mentions you."
        style={styles.line}
      />
      <View style={styles.choices}>
        {isMuted(mutedUntil) && (
          <QuietButton
            label="Unmute"
            icon="notifications-outline"
            loading={action.busy === 'unmute'}
            disabled={action.busy !== null}
            onPress={() => save('unmute', null)}
          />
        )}
        {MUTE_OPTIONS.map(({ label, hours }) => (
          <QuietButton
            key={label}
            label={label}
            icon="notifications-off-outline"
            loading={action.busy === label}
            disabled={action.busy !== null}
            onPress={() => save(label, muteUntil(hours))}
          />
        ))}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 8, marginBottom: 16 },
  choices: { gap: 10 },
})
