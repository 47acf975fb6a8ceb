import { useState } from 'react'
import type { ChatFacts } from '@/core/chat-places'
import { renameCircle } from '@/features/circles/members/members-store'
import { Dialog, TextBox, useAction } from '@/ui/screen-kit'
import { renameTalk } from './chat-store'

type Props = { chat: ChatFacts; visible: boolean; onClose: () => void; onRenamed: (name: string) => void }

/** Gives a circle another name, for everybody, or a chat of two, for oneself. */
export function RenameDialog({ chat: { uid, chat, title }, visible, onClose, onRenamed }: Props) {
  /** What was typed; null until then. */
  const [typed, setTyped] = useState<string | null>(null)
  const action = useAction()
  const name = (typed ?? title).trim()

  const close = () => {
    action.say(null)
    setTyped(null)
    onClose()
  }
  const save = () => {
    if (!name) return
    if (name === title) return close()
    const rename = () => (chat.kind === 'circle' ? renameCircle(chat.id, name) : renameTalk(uid, chat.id, name))
    void action.run('name', rename, {
      failed: 'Name did not save. Check your connection and try again.',
      after: () => {
        onRenamed(name)
        close()
      },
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
        value={typed ?? title}
        onChangeText={setTyped}
        onSubmitEditing={save}
      />
    </Dialog>
  )
}
