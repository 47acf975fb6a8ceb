import type { TeamMember } from '../team-rules'

type Props = {
  visible: boolean
  visionId: string
  title: string
  /** Everybody in the goal but its owner. */
  others: TeamMember[]
  onClose: () => void
  /** The goal is another's now, and the person has left it. */
  onDone: () => void
}

/** Makes somebody else the owner of a goal, and leaves it. */
export function HandOnSheet(_props: Props) {
  return null
}
