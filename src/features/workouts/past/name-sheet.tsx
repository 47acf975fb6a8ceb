import { StyleSheet } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { FieldsShut } from '@/ui/fields-shut'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { OtherVersion, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { isAutoLabel } from '../typed-workout'
import { nameWorkout } from './past-store'

type Props = {
  uid: string
  visible: boolean
  workoutId: string
  /** As it is stored: it may be one that the app gave. */
  label: string
  onClose: () => void
  onNamed: (name: string) => void
}

/** Gives a workout the name by which it is offered again. */
export function NameSheet({ uid, visible, workoutId, label, onClose, onNamed }: Props) {
  const key = `wendlow:workout:name:draft:${uid}:${workoutId}`
  const action = useAction({ form: key, shown: visible })
  const form = useChanges(key, { name: label })
  const isTyped = 'name' in form.changes
  const text = isTyped || !isAutoLabel(label) ? form.value.name : ''

  const save = () => {
    const name = text.trim()
    if (!name) return action.say('Type a name, like Push day.')
    return action.run('name', () => form.save((_changes, seen) => nameWorkout(workoutId, { name }, seen)), {
      failed: 'Could not save the name. Check your connection and try again.',
      after: () => onNamed(name),
      close: onClose,
    })
  }
  return (
    <Sheet
      visible={visible}
      onClose={() => action.busy === null && onClose()}
      error={action.error}
      foot={<PrintedButton label="Save the name" loading={action.busy !== null} onPress={save} />}
      style={styles.column}
    >
      <SheetTitle text="Name this workout" />
      <Soft text="A named workout comes back under Again, ready to do in one tap." />
      <FieldsShut value={action.busy !== null}>
        <TextBox
          autoFocus
          value={text}
          placeholder="Like Push day or Legs A"
          maxLength={60}
          returnKeyType="done"
          onChangeText={(name) => {
            form.change({ name })
            action.say(null)
          }}
          onSubmitEditing={save}
        />
      </FieldsShut>
      <OtherVersion form={form} action={action} says={{ name: true }} />
    </Sheet>
  )
}

const styles = StyleSheet.create({ column: { gap: 12 } })
