import { useState } from 'react'
import { withValue } from '@/core/data/answer'
import { changed } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { tickPlanTask } from '@/features/plan-rows/plan-writes'
import { noteCompletion } from '@/features/teams/activity-words'
import { loadMyPart, MY_PART_FOLLOWS, type MyPartTask, myPartKey } from '@/features/teams/my-part'
import { asStatus } from '@/features/teams/task-rules'
import { setTaskStatus } from '@/features/teams/task-store'
import { goalOf } from '@/features/week-steps/step-rules'
import { moveWeekStep, setWeekStepDone } from '@/features/week-steps/steps-store'
import { writeTodayMemory } from '@/features/week-steps/today-memory'
import {
  pickToday,
  showsNewWeekLine,
  type TodayMemory,
  type TodayStepPick,
  todaysCandidates,
} from '@/features/week-steps/today-rules'
import { dayAfterToday } from '@/features/week-steps/week-words'
import { tap } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { useTaskOffer } from './task-offer'
import { loadTodayWork, type TodayWork } from './toward-week'

const FAILED = "That didn't save. Check your connection and try again."

/** The one thing to do today toward a plan or team goal, and what can be done about it. */
export function useTodaysStep(uid: string, today: string) {
  const { data, change } = useLoad(
    uid && `todays-step:${uid}:${today}`,
    () => loadTodayWork(uid, today),
    ['week_steps', 'plans', 'plan_members', 'plan_tasks'],
    `todays-step:${today}`,
  )
  const team = useLoad(myPartKey(uid), () => loadMyPart(uid), MY_PART_FOLLOWS, 'my-part')
  const given = team.data?.state === 'ready' ? team.data.value : []
  const action = useAction()
  const offer = useTaskOffer()
  const [turn, setTurn] = useState(0)
  /** The pick that shows as its smaller version. */
  const [smallKey, setSmallKey] = useState<string | null>(null)
  const [pressed, setPressed] = useState({ done: false, doneSmall: false })

  const work = data?.state === 'ready' ? data.value : null
  if (!work || team.loading) return null
  const { steps, tasks, memory, toward, planned } = work
  const visionTasks = given.map(({ id, visionId, title, dueDate }) => ({ id, visionId, text: title, dueDate }))
  const candidates = todaysCandidates({ today, steps, planTasks: tasks, visionTasks })
  const { pick: chosen, more } = pickToday(candidates, memory, turn)
  // A tick shows at once.
  const pick = chosen && action.busy === chosen.key ? { ...chosen, ...pressed } : chosen
  const goal = pick ? goalOf(pick, toward) : undefined
  const smaller = !!pick && !pick.done && smallKey === pick.key && !!goal?.obstaclePlan

  const put = (update: (work: TodayWork) => Partial<TodayWork>) =>
    change((now) => withValue(now, (value) => ({ ...value, ...update(value) })))

  /** The evening's reminder reads it too, so it is told once it is kept. */
  const remember = async (next: TodayMemory, work: (now: TodayWork) => Partial<TodayWork> = () => ({})) => {
    await writeTodayMemory(uid, next)
    put((now) => ({ ...work(now), memory: next }))
    changed('week_steps')
  }

  /** A team's finished task leaves the person's list, and comes back when it is taken back. */
  const putGiven = (task: MyPartTask, done: boolean) =>
    team.change((now) => {
      if (now.state !== 'ready') return now
      const others = now.value.filter(({ id }) => id !== task.id)
      return { ...now, value: done ? others : [...others, task] }
    })

  const tick = (picked: TodayStepPick) => {
    const { key, kind, id, text, planId, visionId, teamTaskId } = picked
    const done = !picked.done
    const doneSmall = done && smaller && kind === 'week'
    const status = asStatus((given.find((task) => task.id === id) ?? memory.done)?.status)
    const write = () => {
      if (kind === 'week') return setWeekStepDone(id, done ? today : null, doneSmall)
      return kind === 'plan_task' ? tickPlanTask(id, done, uid) : setTaskStatus(id, done ? 'done' : status)
    }
    tap()
    offer.clear()
    setPressed({ done, doneSmall })
    return action.run(key, write, {
      failed: FAILED,
      feel: done ? 'success' : 'none',
      after: async () => {
        setSmallKey(null)
        const kept = { key, text, planId, visionId, ...(kind === 'vision_task' && { status }) }
        await remember({ ...memory, done: done ? kept : null }, ({ steps, tasks }) => ({
          steps: steps.map((step) => (step.id === id ? { ...step, doneOn: done ? today : null, doneSmall } : step)),
          tasks: tasks.map((task) => (task.id === id ? { ...task, done } : task)),
        }))
        if (kind === 'vision_task' && visionId) {
          const task = { id, visionId, title: text, status, dueDate: today }
          putGiven({ ...task, visionTitle: goal?.title ?? '', priority: 'medium' }, done)
          if (done) noteCompletion(visionId)
        } else void offer.follow({ id, teamTaskId, visionId }, done)
      },
    })
  }

  const notToday = ({ key, kind, id }: TodayStepPick) => {
    const step = kind === 'week' ? steps.find((one) => one.id === id) : undefined
    const plannedDay = step ? dayAfterToday(step, today) : null
    return action.run('not today', () => !step || moveWeekStep(id, plannedDay), {
      failed: FAILED,
      feel: 'none',
      after: async () => {
        setTurn(0)
        setSmallKey(null)
        const skipped = [...new Set([...memory.skipped, key])]
        await remember({ ...memory, skipped }, (work) => ({
          steps: work.steps.map((one) => (one.id === step?.id ? { ...one, plannedDay } : one)),
        }))
      },
    })
  }

  const running = toward.some((one) => one.running)
  return {
    pick,
    more,
    /** What it goes toward. */
    title: goal?.title,
    ifThen: goal?.ifThen ?? null,
    /** The step for a hard day, where the plan has one. */
    obstaclePlan: goal?.obstaclePlan ?? null,
    smaller,
    asksForWeek: showsNewWeekLine(today, planned, candidates.open.length > 0, running),
    busy: action.busy !== null,
    error: action.error ?? offer.error,
    offer,
    tick,
    notToday,
    another: () => {
      setSmallKey(null)
      setTurn(turn + 1)
    },
    makeSmaller: (on: boolean) => setSmallKey(on && pick ? pick.key : null),
  }
}
