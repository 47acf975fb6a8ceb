import { StyleSheet, View } from 'react-native'
import { tap } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { type CircleSize, CLOSE_MAX, GROUP_MAX, GROUP_SHARING_LINE, SIZE_LINES, saveCircleSize } from '../circle-size'
import { ChoiceRow } from './choice-row'

type Props = {
  circleId: string
  size: CircleSize
  memberCount: number
  visible: boolean
  onClose: () => void
  /** Told what the server holds, also after a refusal. */
  onSaved: (size: CircleSize) => void
}

/** For the circle's owner: how many people it holds. */
export function SizeSheet({ circleId, size, memberCount, visible, onClose, onSaved }: Props) {
  const action = useAction({ form: `circle size ${circleId}`, shown: visible, close: onClose })
  const isWhole = size.mode === 'close' || size.cap >= GROUP_MAX
  const isTooMany = memberCount > CLOSE_MAX
  const close = () => {
    action.say(null)
    onClose()
  }
  const pick = (mode: CircleSize['mode']) => {
    if (isWhole && mode === size.mode) return close()
    tap()
    const save = async () => {
      const answer = await saveCircleSize(circleId, mode)
      const held = answer.ok ? answer.size : answer.actual
      if (held) onSaved(held)
      return answer
    }
    void action.run(mode, save, { close: onClose })
  }
  const state = (mode: CircleSize['mode']) => ({
    chosen: isWhole && mode === size.mode,
    saving: action.busy === mode,
    busy: action.busy !== null,
    onPress: () => pick(mode),
  })
  return (
    <Sheet visible={visible} onClose={close} error={action.error}>
      <SheetTitle text="Circle size" />
      <Soft
        text={
          isWhole
            ? 'Pick what fits the people here. You can change it later.'
            : `This circle holds up to ${size.cap} people for now. Choose Group to open it to ${GROUP_MAX}.`
        }
        style={styles.line}
      />
      <View role="radiogroup" aria-label="Circle size" style={styles.choices}>
        <ChoiceRow
          icon="people-outline"
          title={`Close (2 to ${CLOSE_MAX})`}
          line={SIZE_LINES.close}
          note={isTooMany ? `There are more than ${CLOSE_MAX} people here, so it stays a Group.` : undefined}
          disabled={isTooMany}
          {...state('close')}
        />
        <ChoiceRow
          icon="people-circle-outline"
          title={`Group (${CLOSE_MAX + 1} to ${GROUP_MAX})`}
          line={SIZE_LINES.group}
          note={isWhole && size.mode === 'group' ? undefined : GROUP_SHARING_LINE}
          {...state('group')}
        />
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 8, marginBottom: 16 },
  choices: { gap: 10 },
})
