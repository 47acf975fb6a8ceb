import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { updateOne } from '@/core/data/writes'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'

type Props = {
  visible: boolean
  workoutId: string
  /** The name so far; empty for one that the app gave. */
  name: string
  onClose: () => void
  onNamed: (name: string) => void
}

/** Gives a workout the name by which it is offered again. A new key at each opening begins with the name as it is. */
export function NameSheet({ visible, workoutId, name, onClose, onNamed }: Props) {
  const action = useAction()
  const [text, setText] = useState(name)

  const save = () => {
    const label = text.trim()
    if (!label) return action.say('Type a name, like Push day.')
    return action.run('name', () => updateOne('activity_sessions', workoutId, { label }), {
      failed: 'Could not save the name. Check your connection and try again.',
      after: () => onNamed(label),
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
      <TextBox
        autoFocus
        value={text}
        placeholder="Like Push day or Legs A"
        maxLength={60}
        returnKeyType="done"
        onChangeText={(next) => {
          setText(next)
          action.say(null)
        }}
        onSubmitEditing={save}
      />
    </Sheet>
  )
}

const styles = StyleSheet.create({ column: { gap: 12 } })
