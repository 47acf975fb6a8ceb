import type { TeamMember } from '../team-rules'

type Props = { visionId: string; visionTitle: string; uid: string; members: TeamMember[] }

/** For who leads a goal: invitations, and its code. */
export function InvitePanel(_props: Props) {
  return null
}
