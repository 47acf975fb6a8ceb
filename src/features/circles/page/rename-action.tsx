import { useState } from 'react'
import { useChanges } from '@/core/data/use-changes'
import { useUserId } from '@/core/session/session'
import { HeaderAction } from '@/ui/notebook-kit'
import { Dialog, OtherVersion, TextBox, useAction } from '@/ui/screen-kit'
import { RENAME_WORDS, renameCircle } from '../members/members-store'
import type { Circle } from './circle-store'
import type { CircleLoad } from './use-circle'

type Props = { circle: Circle; show: CircleLoad['show'] }

/** Gives the circle another name. */
export function RenameAction({ circle, show }: Props) {
  const uid = useUserId()
  const [isOpen, setOpen] = useState(false)
  const key = `wendlow:circle:name:draft:${uid}:${circle.id}`
  const action = useAction({ form: key, shown: isOpen })
  const form = useChanges(key, { name: circle.name })
  const name = form.value.name.trim()

  const close = () => {
    setOpen(false)
    action.say(null)
    void form.drop()
  }
  const save = () => {
    if (!name || name === circle.name) return close()
    const rename = () => form.save((_changes, seen) => renameCircle(circle.id, { name }, seen))
    void action.run('name', rename, {
      failed: RENAME_WORDS,
      after: () => show({ name }),
      close: () => setOpen(false),
    })
  }
  return (
    <>
      <HeaderAction icon="pencil" label="Rename the circle" onPress={() => setOpen(true)} />
      <Dialog
        visible={isOpen}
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
          value={form.value.name}
          onChangeText={(text) => form.change({ name: text })}
          onSubmitEditing={save}
        />
        <OtherVersion form={form} action={action} by="somebody else" says={{ name: true }} />
      </Dialog>
    </>
  )
}
