import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Sheet } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { SheetTitle } from '@/ui/screen-kit'
import { TimeChips, useTimePick } from './time-chips'

type Props = {
  visible: boolean
  uid: string
  /** Without one there is nothing to remind of, and nothing is drawn. */
  habitId: string | null
  name: string
  onClose: () => void
}

/** Asks after a new habit was made whether to remind of it. */
export function RemindDailyOffer({ visible, uid, habitId, name, onClose }: Props) {
  const look = useNotebook()
  const { error, pick } = useTimePick(uid, habitId, onClose)
  if (!habitId) return null
  return (
    <Sheet visible={visible} onClose={onClose} error={error} foot={<QuietButton label="Not now" onPress={onClose} />}>
      <SheetTitle text="Remind me daily?" />
      <Text style={face(look, 'regular', 15, { ...styles.text, color: look.inkSoft })}>
        {`A reminder for ${name} at a time you pick. You can change it on the habit's page.`}
      </Text>
      <TimeChips time={null} onPick={pick} />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  text: { lineHeight: 21, marginTop: 6, marginBottom: 16 },
})
