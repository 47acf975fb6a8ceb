import { StyleSheet, View } from 'react-native'
import { tap } from '@/ui/haptics'
import type { IconName } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import {
  type CircleVisibility,
  GO_PUBLIC_CONFIRM,
  saveCircleVisibility,
  VISIBILITY_LINES,
  VISIBILITY_TITLES,
} from '../joining/visibility-store'
import { ChoiceRow } from './choice-row'

const CHOICES: { value: CircleVisibility; icon: IconName }[] = [
  { value: 'private', icon: 'lock-closed-outline' },
  { value: 'public', icon: 'enter-outline' },
]

type Props = {
  circleId: string
  visibility: CircleVisibility
  visible: boolean
  onClose: () => void
  /** Told what the server holds, also after a refusal. */
  onSaved: (visibility: CircleVisibility) => void
}

/** For the circle's owner: who can join. */
export function VisibilitySheet({ circleId, visibility, visible, onClose, onSaved }: Props) {
  const action = useAction({ form: `circle visibility ${circleId}`, shown: visible, close: onClose })
  const close = () => {
    action.say(null)
    onClose()
  }
  const save = async (wanted: CircleVisibility) => {
    tap()
    const send = async () => {
      const answer = await saveCircleVisibility(circleId, wanted)
      const held = answer.ok ? answer.visibility : answer.actual
      if (held) onSaved(held)
      return answer
    }
    await action.run(wanted, send, { close: onClose })
  }
  const pick = (wanted: CircleVisibility) => {
    if (wanted === visibility) return close()
    if (wanted === 'private') return void save(wanted)
    const { title, body, yes } = GO_PUBLIC_CONFIRM
    confirmAction(title, body, yes, () => void save(wanted), false)
  }
  return (
    <Sheet visible={visible} onClose={close} error={action.error}>
      <SheetTitle text="Who can join" />
      <Soft
        text={
          visibility === 'private'
            ? "Your circle's code keeps working either way. You can change this later."
            : 'Making it private keeps everyone who is here. New people then need the code or an invite.'
        }
        style={styles.line}
      />
      <View role="radiogroup" aria-label="Who can join?" style={styles.choices}>
        {CHOICES.map(({ value, icon }) => (
          <ChoiceRow
            key={value}
            icon={icon}
            title={VISIBILITY_TITLES[value]}
            line={VISIBILITY_LINES[value]}
            chosen={value === visibility}
            saving={action.busy === value}
            busy={action.busy !== null}
            onPress={() => pick(value)}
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
