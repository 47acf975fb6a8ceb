import type { ChatFacts } from '@/core/chat-places'
import { useChanges } from '@/core/data/use-changes'
import { RENAME_WORDS, renameCircle } from '@/features/circles/members/members-store'
import { Dialog, OtherVersion, TextBox, useAction } from '@/ui/screen-kit'
import { renameTalk } from './chat-store'

const namesIn = (seen: readonly { name?: string }[]) => seen.flatMap(({ name }) => name ?? [])

type Props = { chat: ChatFacts; visible: boolean; onClose: () => void; onRenamed: (name: string) => void }

/** Gives a circle another name, for everybody, or a chat of two, for oneself. */
export function RenameDialog({ chat: { uid, chat, title }, visible, onClose, onRenamed }: Props) {
  const key = `wendlow:chat:name:draft:${uid}:${chat.id}`
  const action = useAction({ form: key, shown: visible })
  const form = useChanges(key, { name: title })
  const name = form.value.name.trim()

  const close = () => {
    action.say(null)
    void form.drop()
    onClose()
  }
  const save = () => {
    if (!name) return
    if (name === title) return close()
    const rename = () =>
      form.save((_changes, seen) =>
        chat.kind === 'circle' ? renameCircle(chat.id, { name }, seen) : renameTalk(uid, chat.id, name, namesIn(seen)),
      )
    void action.run('name', rename, {
      failed: {
        ...(chat.kind === 'circle' && RENAME_WORDS),
        otherwise: 'Name did not save. Check your connection and try again.',
      },
      after: () => onRenamed(name),
      close: onClose,
    })
  }
  return (
    <Dialog
      visible={visible}
      onClose={close}
      title={chat.kind === 'circle' ? 'Rename circle' : 'Rename chat'}
      action="Save"
      onAction={save}
      busy={action.busy !== null}
      disabled={!name}
      error={action.error}
    >
      <TextBox
        autoFocus
        selectTextOnFocus
        placeholder="Name"
        maxLength={60}
        returnKeyType="done"
        value={form.value.name}
        onChangeText={(text) => form.change({ name: text })}
        onSubmitEditing={save}
      />
      <OtherVersion
        form={form}
        action={action}
        by={chat.kind === 'circle' ? 'somebody else' : 'another phone'}
        says={{ name: true }}
      />
    </Dialog>
  )
}
