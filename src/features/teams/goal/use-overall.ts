import { useEffect, useEffectEvent, useRef } from 'react'
import { useToday } from '@/core/day/use-today'
import { useSteady } from '@/core/look/use-steady'
import { planProgress, visionOverall } from '@/features/plan-rows/progress-rules'
import { usePlans } from '@/features/plan-rows/use-plans'
import { planMilestone, sealMoment } from '@/ui/motion-kit'
import { milestoneWords, takeCompletion } from '../activity-words'
import { boardProgress, type TeamTask } from '../task-rules'

type Asked = {
  uid: string
  visionId: string
  title: string /** Undefined while the board loads. */
  tasks?: TeamTask[]
}

/** How far a goal is by its board and the person's plans for it, and the card for each quarter that they bring it past. */
export function useOverall({ uid, visionId, title, tasks }: Asked) {
  const today = useToday()
  const { data, fresh } = usePlans(uid)
  const plans = data?.plans
    .filter((plan) => plan.visionId === visionId)
    .map((plan) => ({ pct: planProgress(plan, data.habits, today).pct, outcome: plan.outcome }))
  const board = boardProgress(tasks ?? [])
  const overallAt = (done: number) =>
    tasks && plans ? visionOverall({ done: Math.max(0, done), total: board.total }, plans) : null
  const overall = overallAt(board.done)

  const celebrate = (before: number | null, now: number | null) => {
    const quarter = before !== null && now !== null && planMilestone(before, now)
    if (!quarter) return
    void sealMoment.show({
      id: `vision:${visionId}:${quarter}`,
      value: quarter,
      unit: '%',
      ...milestoneWords(quarter, title),
    })
  }

  // What the person finished on another screen is celebrated once it shows here.
  const last = useRef<number | null>(null)
  const follow = useEffectEvent((now: number) => {
    if (takeCompletion(visionId)) celebrate(last.current, now)
    last.current = now
  })
  useEffect(() => {
    if (overall !== null) follow(overall)
  }, [overall])

  // The board calls it when the answer is there, long after the press.
  const steady = useSteady({ finished: () => celebrate(overallAt(board.done - 1), overall) })
  return {
    overall,
    /** Nothing of the plans is from an earlier day, or was left out because it couldn't be loaded. */
    isSure: fresh && data?.isWhole === true,
    /** How many of the person's plans are aimed here. */
    planCount: plans?.length ?? 0,
    /** The person has just finished a task on this page, and it shows. */
    finished: steady.finished,
  }
}
