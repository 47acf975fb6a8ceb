import type { TeamVision } from '../team-rules'

/** Opens the sheet. */
export function LetGoButton(_props: { onPress: () => void; disabled?: boolean }) {
  return null
}

type SheetProps = {
  visible: boolean
  visionId: string
  title: string
  /** How many are in the goal. */
  teamSize: number
  onClose: () => void
  /** "closed": it was completed otherwise, and nothing changed. */
  onDone: (result: 'ok' | 'closed') => void
}

/** Ends a goal that has run its course, with a line on what it gave. */
export function LetGoSheet(_props: SheetProps) {
  return null
}

/** Says that a goal was let go. Its owner can pick it back up. */
export function LetGoBanner(_props: { vision: TeamVision; isOwner: boolean }) {
  return null
}
