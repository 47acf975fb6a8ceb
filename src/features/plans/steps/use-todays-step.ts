import { useState } from 'react'
import { changed } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { tickPlanTask } from '@/features/growth/plan-writes'
import { goalOf } from '@/features/growth/steps/step-rules'
import { moveWeekStep, setWeekStepDone } from '@/features/growth/steps/steps-store'
import { writeTodayMemory } from '@/features/growth/steps/today-memory'
import {
  pickToday,
  showsNewWeekLine,
  type TodayMemory,
  type TodayStepPick,
  todaysCandidates,
} from '@/features/growth/steps/today-rules'
import { dayAfterToday } from '@/features/growth/steps/week-words'
import { tap } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { loadTodayWork, type TodayWork } from './toward-week'

const FAILED = "That didn't save. Check your connection and try again."

/** The one thing to do today toward a plan or team goal, and what can be done about it. */
export function useTodaysStep(uid: string, today: string) {
  const { data, change } = useLoad(
    uid && `todays-step:${uid}:${today}`,
    () => loadTodayWork(uid, today),
    ['week_steps', 'plans', 'plan_members', 'plan_tasks'],
    'todays-step',
  )
  const action = useAction()
  const [turn, setTurn] = useState(0)
  /** The pick that shows as its smaller version. */
  const [smallKey, setSmallKey] = useState<string | null>(null)

  const work = data?.state === 'ready' && data.value.today === today ? data.value : null
  if (!work) return null
  const { steps, tasks, memory, toward, planned } = work
  const candidates = todaysCandidates({ today, steps, planTasks: tasks })
  const { pick: chosen, more } = pickToday(candidates, memory, turn)
  // A tick shows at once.
  const small = !!chosen && chosen.kind === 'week' && smallKey === chosen.key
  const pick =
    chosen && action.busy === chosen.key ? { ...chosen, done: !chosen.done, doneSmall: small && !chosen.done } : chosen
  const goal = pick ? goalOf(pick, toward) : undefined
  const smaller = !!pick && !pick.done && smallKey === pick.key && !!goal?.obstaclePlan

  const put = (update: (work: TodayWork) => Partial<TodayWork>) =>
    change((now) => (now.state === 'ready' ? { ...now, value: { ...now.value, ...update(now.value) } } : now))

  /** The evening's reminder reads it too, so it is told once it is kept. */
  const remember = async (next: TodayMemory, work: (now: TodayWork) => Partial<TodayWork> = () => ({})) => {
    await writeTodayMemory(uid, next)
    put((now) => ({ ...work(now), memory: next }))
    changed('week_steps')
  }

  const tick = ({ key, kind, id, text, planId, visionId, done }: TodayStepPick) => {
    tap()
    const now = !done
    const small = now && smaller
    const write = () => (kind === 'week' ? setWeekStepDone(id, now ? today : null, small) : tickPlanTask(id, now, uid))
    return action.run(key, write, {
      failed: FAILED,
      feel: now ? 'success' : 'none',
      after: async () => {
        setSmallKey(null)
        await remember({ ...memory, done: now ? { key, text, planId, visionId } : null }, (work) =>
          kind === 'week'
            ? {
                steps: work.steps.map((step) =>
                  step.id === id ? { ...step, doneOn: now ? today : null, doneSmall: small } : step,
                ),
              }
            : { tasks: work.tasks.map((task) => (task.id === id ? { ...task, done: now } : task)) },
        )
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
    error: action.error,
    tick,
    notToday,
    another: () => {
      setSmallKey(null)
      setTurn(turn + 1)
    },
    makeSmaller: (on: boolean) => setSmallKey(on && pick ? pick.key : null),
  }
}
