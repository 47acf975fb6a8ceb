import { useState } from 'react'
import { HeaderAction } from '@/ui/notebook-kit'
import { Dialog, TextBox, useAction } from '@/ui/screen-kit'
import { renameCircle } from '../members/members-store'
import type { Circle } from './circle-store'
import type { CircleLoad } from './use-circle'

type Props = { circle: Circle; show: CircleLoad['show'] }

/** Gives the circle another name. */
export function RenameAction({ circle, show }: Props) {
  /** What is typed; null while nobody renames it. */
  const [typed, setTyped] = useState<string | null>(null)
  const action = useAction()
  const name = (typed ?? '').trim()

  const open = () => {
    action.say(null)
    setTyped(circle.name)
  }
  const close = () => setTyped(null)
  const save = () => {
    if (!name || name === circle.name) return close()
    const after = () => {
      show({ name })
      close()
    }
    void action.run('name', () => renameCircle(circle.id, name), { after })
  }
  return (
    <>
      <HeaderAction icon="pencil" label="Rename the circle" onPress={open} />
      <Dialog
        visible={typed !== null}
        onClose={close}
        title="Rename the circle"
        action="Rename"
        onAction={save}
        busy={action.busy !== null}
        disabled={!name}
        error={action.error}
      >
        <TextBox
          autoFocus
          selectTextOnFocus
          placeholder="Circle name"
          maxLength={60}
          returnKeyType="done"
          value={typed ?? ''}
          onChangeText={setTyped}
          onSubmitEditing={save}
        />
      </Dialog>
    </>
  )
}
