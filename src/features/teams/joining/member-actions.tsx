import type { TeamMember, TeamRole } from '../team-rules'

type Props = {
  visionId: string
  /** Null: the sheet is closed. */
  member: TeamMember | null
  myRole: TeamRole | null
  onClose: () => void
}

/** Gives another member a role, or takes them out. */
export function MemberActions(_props: Props) {
  return null
}
