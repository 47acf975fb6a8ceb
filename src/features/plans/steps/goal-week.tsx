import type { Places } from '@/core/places'
import { WeekSteps } from './week-steps'

/** This week's steps toward a team goal, on its page. */
export const GoalWeek = ({ goalId, title, completed }: Places['goal week']) => (
  <WeekSteps target={{ parent: { kind: 'vision', id: goalId }, title }} isOver={completed} />
)
