import { useBoard } from '../board/use-board'
import { useGoals } from '../goals/use-goals'
import { useQuestion } from '../question/use-question'

/**
 * Stands in for the page's cards until the circle is known. What they load is asked for at the same moment as the circle, so
 * that they come whole and no button moves under a finger.
 */
export function CardsAhead({ circleId }: { circleId: string }) {
  useBoard(circleId)
  useQuestion(circleId)
  useGoals(circleId)
  return null
}
