import { withValue } from '@/core/data/answer'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { useAction, useLastPress } from '@/ui/screen-kit'
import { useCircle } from '../page/use-circle'
import { useCircleLoad } from '../use-circle-load'
import { checkedIn, goalFigures } from './goal-rules'
import { type CircleGoal, checkIn, loadGoals, removeGoal } from './goals-store'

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
  const goals = data?.state === 'ready' ? data.value : null
  const show = (update: (goals: CircleGoal[]) => CircleGoal[]) => change((now) => withValue(now, update))

  // After midnight a goal can be checked again while yesterday's check-in is still on its way.
  const keyOf = (goalId: string) => `${goalId} ${today}`
  const checks = useLastPress<boolean>('circle goals', {
    stored: (key, done) => {
      const [goalId, day = ''] = key.split(' ')
      if (done) show((all) => all.map((one) => (one.id === goalId ? { ...one, days: checkedIn(one.days, day) } : one)))
    },
  })
  const figuresOf = ({ id, days }: CircleGoal) =>
    goalFigures(checks.shown(keyOf(id), false) ? checkedIn(days, today) : days, memberCount, today)
  /** Goals are checked off one after another, without waiting for each. There is no way back. */
  const check = (goalId: string) =>
    checks.press(keyOf(goalId), false, true, async () => {
      const outcome = await checkIn(goalId, today)
      return outcome.ok || outcome.message
    })

  const removal = useAction({ form: `circle goals removed ${circleId}`, perKey: true })
  /** Asked of whoever added a goal, and of the circle's owner. */
  const remove = (goalId: string) =>
    void removal.run(goalId, () => removeGoal(goalId), {
      after: () => show((all) => all.filter(({ id }) => id !== goalId)),
    })
  const showNew = (goal: CircleGoal) => show((all) => [goal, ...all.filter(({ id }) => id !== goal.id)])
  return {
    goals:
      goals?.map((goal) => ({
        ...goal,
        ...figuresOf(goal),
        error: removal.errorOf(goal.id) ?? checks.errorOf(keyOf(goal.id)),
        isGoing: removal.isBusy(goal.id),
        mayRemove: goal.by === uid || circle?.myRole === 'owner',
      })) ?? null,
    remove,
    showNew,
    failed,
    reload,
    check,
  }
}
