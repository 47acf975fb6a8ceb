import type { TeamVision } from '../team-rules'

type Props = { vision: TeamVision /** The owner or a co-lead. */; canEdit: boolean }

/** Why a goal matters, on its page. */
export function VisionWhy(_props: Props) {
  return null
}
