import type { TeamVision } from '../team-rules'

type Props = { vision: TeamVision /** The owner or a co-lead. */; canEdit: boolean }

/** On which day everybody in a goal is asked what moved. */
export function WeeklyQuestion(_props: Props) {
  return null
}
