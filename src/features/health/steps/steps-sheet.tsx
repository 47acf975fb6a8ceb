import { StyleSheet } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { parseWhole } from '@/core/numbers'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { TextBox } from '@/ui/screen/text-box'
import { OtherVersion, SheetTitle, useAction } from '@/ui/screen-kit'
import { checkValue } from '../health-rules'
import { saveTyped } from '../metrics-store'

type Props = {
  visible: boolean
  uid: string
  today: string
  typed: number | null
  /** The phone's health records count the day already. */
  counted: boolean
  onClose: () => void
  onSaved: (steps: number) => void
}

/** Today's steps, typed by hand. */
export function StepsSheet({ visible, uid, today, typed, counted, onClose, onSaved }: Props) {
  const look = useNotebook()
  const key = `wendlow:health:steps:draft:${uid}:${today}`
  const action = useAction({ form: key, shown: visible })
  const form = useChanges(key, { steps: typed === null ? '' : String(typed) })
  const text = form.value.steps
  const close = () => action.busy === null && onClose()
  const cancel = () => {
    void form.drop()
    close()
  }

  const save = () => {
    const steps = parseWhole(text)
    const problem = checkValue('steps', steps)
    if (problem || steps === null) return action.say(problem)
    const write = () =>
      form.save((_changes, seen) =>
        saveTyped(
          uid,
          today,
          'steps',
          steps,
          seen.map((one) => parseWhole(one.steps ?? '')),
        ),
      )
    void action.run('save', write, { after: () => onSaved(steps), close: onClose })
  }
  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={action.busy !== null} onPress={cancel} />
          <PrintedButton label="Save" loading={action.busy !== null} onPress={save} />
        </ButtonRow>
      }
    >
      <SheetTitle text="Steps today" />
      <Text style={face(look, 'regular', 14, { ...styles.line, color: look.inkSoft })}>
        {counted
          ? 'Health Connect is counting your whole day, so you should not need this.'
          : "Type the number from your phone's health app."}
      </Text>
      <TextBox
        autoFocus
        aria-label="Steps"
        value={text}
        placeholder="8420"
        keyboardType="number-pad"
        // Room for the commas of 1,00,000.
        maxLength={8}
        onChangeText={(next) => {
          form.change({ steps: next })
          action.say(null)
        }}
        onSubmitEditing={save}
      />
      <OtherVersion form={form} action={action} says={{ steps: true }} style={styles.other} />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  other: { marginTop: 12 },
  line: { lineHeight: 20, marginTop: 8, marginBottom: 14 },
})
