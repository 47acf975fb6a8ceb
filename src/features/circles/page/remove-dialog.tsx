import { within } from '@/core/cut-text'
import { Dialog, useAction } from '@/ui/screen-kit'
import { type CircleMember, removeMember } from '../members/members-store'

type Props = {
  circleId: string
  /** Who is to go; null while nobody is. */
  member: CircleMember | null
  onClose: () => void
}

/** For the circle's owner: takes a member out of it. */
export function RemoveDialog({ circleId, member, onClose }: Props) {
  const action = useAction({ shown: member !== null })
  const close = () => {
    action.say(null)
    onClose()
  }
  const remove = ({ id }: CircleMember) =>
    action.run(id, () => removeMember(circleId, id, 'Could not remove them. Check your connection and try again.'), {
      close: onClose,
    })
  return (
    <Dialog
      danger
      visible={member !== null}
      onClose={close}
      title="Remove member?"
      text={member ? `${within(nameOf(member))} will lose access to this circle.` : undefined}
      action="Remove"
      onAction={() => member && remove(member)}
      busy={action.busy !== null}
      error={action.error}
    />
  )
}

const nameOf = ({ displayName, username }: CircleMember) => (username ? `${displayName} (@${username})` : displayName)
