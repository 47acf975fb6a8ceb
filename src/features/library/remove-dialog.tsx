import { within } from '@/core/cut-text'
import { Dialog, useAction } from '@/ui/screen-kit'
import { dropItemDrafts } from './draft-keys'
import type { LibraryItem } from './item-rules'
import { removeItem } from './items-store'
import { pressWords } from './save-words'
import { nicheLabel } from './shelf-names'

type Props = {
  uid: string
  item: Pick<LibraryItem, 'id' | 'title' | 'niche'>
  visible: boolean
  onClose: () => void
  /** It is gone, with all that was written about it. */
  onRemoved: () => unknown
}

/** Asks before a thing is taken off its shelf. */
export function RemoveDialog({ uid, item, visible, onClose, onRemoved }: Props) {
  const action = useAction()
  const remove = () =>
    action.run('remove', () => removeItem(item.id), {
      failed: pressWords('Could not take it off. Check your connection and try again.'),
      after: async () => {
        await dropItemDrafts(uid, item.id)
        await onRemoved()
      },
    })
  return (
    <Dialog
      danger
      visible={visible}
      title="Take this off the shelf?"
      text={`${within(item.title)} leaves your ${nicheLabel(item.niche)} shelf, with its dates, its story and your thoughts on it. This cannot be undone.`}
      cancel="Keep it"
      action="Take it off"
      busy={action.busy !== null}
      error={action.error}
      onAction={remove}
      onClose={() => {
        action.say(null)
        onClose()
      }}
    />
  )
}
