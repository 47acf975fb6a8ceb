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
import { success, tap } from '@/ui/haptics'
import { useAction, useLastPress } from '@/ui/screen-kit'
import { useTaskOffer } from './task-offer'
import { loadTodayWork, type TodayWork } from './toward-week'

const FAILED = "That didn't save. Check your connection and try again."

type How = 'open' | 'done' | 'small'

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
  const ticks = useLastPress<How>('todays step', { failed: FAILED })
  // The plan's own card shows the same task: of the presses on both the last one counts.
  const planTicks = useLastPress<boolean>('plan tasks', { failed: FAILED })
  const offer = useTaskOffer()
  const [turn, setTurn] = useState(0)
  /** The pick that shows as its smaller version. */
  const [smallKey, setSmallKey] = useState<string | null>(null)
  /** Shows at once, and stays on the card until its last tick is written. */
  const [pressed, setPressed] = useState<TodayStepPick | null>(null)

  const work = data?.state === 'ready' ? data.value : null
  if (!work || team.loading) return null
  const { steps, tasks, memory, toward, planned } = work
  const visionTasks = given.map(({ id, visionId, title, dueDate }) => ({ id, visionId, text: title, dueDate }))
  const candidates = todaysCandidates({ today, steps, planTasks: tasks, visionTasks })
  const { pick: chosen, more } = pickToday(candidates, memory, turn)
  const pick = pressed ?? chosen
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
      if (now.state !== 'ready' || (!done && now.value.some(({ id }) => id === task.id))) return now
      const others = now.value.filter(({ id }) => id !== task.id)
      return { ...now, value: done ? others : [...others, task] }
    })

  const tickTask = async (id: string, done: boolean): Promise<How | undefined> => {
    const stored = await planTicks.press(id, !done, done, (next) => tickPlanTask(id, next, uid))
    return stored === undefined ? undefined : stored ? 'done' : 'open'
  }

  const tick = async (picked: TodayStepPick) => {
    const { key, kind, id, text, planId, visionId, teamTaskId } = picked
    const done = !picked.done
    const to = !done ? 'open' : smaller && kind === 'week' ? 'small' : 'done'
    const from = !picked.done ? 'open' : picked.doneSmall ? 'small' : 'done'
    const status = asStatus((given.find((task) => task.id === id) ?? memory.done)?.status)
    tap()
    offer.clear()
    setPressed({ ...picked, done, doneSmall: to === 'small' })
    const write = (how: How) =>
      kind === 'week'
        ? setWeekStepDone(id, how === 'open' ? null : today, how === 'small')
        : setTaskStatus(id, how === 'open' ? status : 'done')
    const stored = await (kind === 'plan_task' ? tickTask(id, done) : ticks.press(key, from, to, write))
    if (stored === undefined) return
    const isDone = stored !== 'open'
    const shows = ({ steps, tasks }: TodayWork) => ({
      steps: steps.map((step) =>
        step.id === id ? { ...step, doneOn: isDone ? today : null, doneSmall: stored === 'small' } : step,
      ),
      tasks: tasks.map((task) => (task.id === id ? { ...task, done: isDone } : task)),
    })
    const hasChanged = stored !== from
    if (hasChanged) {
      setSmallKey(null)
      const kept = { key, text, planId, visionId, ...(kind === 'vision_task' && { status }) }
      await remember({ ...memory, done: isDone ? kept : null }, shows)
    } else put(shows)
    if (kind === 'vision_task' && visionId) {
      const task = { id, visionId, title: text, status, dueDate: today }
      putGiven({ ...task, visionTitle: goal?.title ?? '', priority: 'medium' }, isDone)
    }
    setPressed(null)
    if (!hasChanged) return
    if (isDone) success()
    if (kind !== 'vision_task') void offer.follow({ id, body: text, teamTaskId, visionId }, isDone)
    else if (isDone && visionId) noteCompletion(visionId)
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
    /** Done, and what it goes toward is over: taken back by mistake, it would be gone at once. */
    isSettled: !!pick?.done && !!goal?.over,
    asksForWeek: showsNewWeekLine(today, planned, candidates.open.length > 0, running),
    busy: action.busy !== null || pressed !== null,
    error: (pick && (ticks.errorOf(pick.key) ?? planTicks.errorOf(pick.id))) ?? action.error ?? offer.error,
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
