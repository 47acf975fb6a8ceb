import { useState } from 'react'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { success, warn } from '@/ui/haptics'
import { useCircle } from '../page/use-circle'
import { useCircleLoad } from '../use-circle-load'
import { checkedIn, type GoalDay, goalFigures } from './goal-rules'
import { checkIn, loadGoals, removeGoal } from './goals-store'

/** The circle's goals with today's figures. */
export function useGoals(circleId: string) {
  const today = useToday()
  const uid = useUserId()
  const circle = useCircle(circleId).data?.circle
  const memberCount = circle?.memberCount ?? 1
  const { data, failed, reload, change } = useCircleLoad(circleId, `goals:${today}`, () => loadGoals(circleId, today), [
    'circle_goals',
    'circle_checkins',
    'circle_members',
  ])
  /** By goal: another one that is checked takes no sentence away. */
  const [errors, setErrors] = useState<Readonly<Record<string, string | null>>>({})
  const say = (goalId: string, text: string | null) => setErrors((now) => ({ ...now, [goalId]: text }))
  const goals = data?.state === 'ready' ? data.value : null

  const show = (goalId: string, daysOf: (days: GoalDay[]) => GoalDay[]) =>
    change((now) =>
      now.state === 'ready'
        ? { ...now, value: now.value.map((goal) => (goal.id === goalId ? { ...goal, days: daysOf(goal.days) } : goal)) }
        : now,
    )
  /** Goals are checked off one after another, without waiting for each. */
  const check = async (goalId: string) => {
    const before = goals?.find(({ id }) => id === goalId)?.days
    if (!before || before.some(({ date, mine }) => date === today && mine)) return undefined
    say(goalId, null)
    show(goalId, () => checkedIn(before, today))
    const outcome = await checkIn(goalId, today)
    if (outcome.ok) return true
    show(goalId, () => before)
    warn()
    say(goalId, outcome.message)
    return false
  }
  /** Asked of whoever added a goal, and of the circle's owner. */
  const remove = async (goalId: string) => {
    say(goalId, null)
    const outcome = await removeGoal(goalId)
    if (outcome.ok) return success()
    warn()
    say(goalId, outcome.message)
  }
  return {
    goals:
      goals?.map((goal) => ({
        ...goal,
        ...goalFigures(goal.days, memberCount, today),
        error: errors[goal.id] ?? null,
        mayRemove: goal.by === uid || circle?.myRole === 'owner',
      })) ?? null,
    remove,
    failed,
    reload,
    check,
  }
}
