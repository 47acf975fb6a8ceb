import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { isOpen, type WeekStep } from '@/features/week-steps/step-rules'
import { setWeekStepDone, WEEK_IS_FULL } from '@/features/week-steps/steps-store'
import { addTaskToWeek, weekTaskSteps } from '@/features/week-steps/task-steps'
import { useAction } from '@/ui/screen-kit'

const FAILED = {
  [WEEK_IS_FULL]: 'This team goal already has three steps this week. Let one go in This week first.',
  otherwise: "Couldn't add that to your week. Check your connection and try again.",
}

type Task = { id: string; title: string; dueDate: string | null }

/**
 * The person's steps of this week that carry out tasks of a team goal: adding one, and the offer to tick it once its task is
 * done. Without a goal, as for visitors, there are none.
 */
export function useTaskWeek(visionId: string | null) {
  const uid = useUserId()
  const today = useToday()
  const { data, reload } = useLoad(uid && visionId && `task-week:${uid}:${visionId}:${today}`, async () => {
    const found = await weekTaskSteps(uid, visionId ?? '', today)
    if (!found) throw new Error('The steps of this week could not be loaded')
    return found
  }, ['week_steps'])
  // A task stands on the board and on its own page, and would be added from both.
  const action = useAction({ perKey: true, form: `task week ${visionId}` })
  const steps = data?.ofTasks
  const hasRoom = data?.hasRoom
  // That the week is full is over once a step was let go.
  const makeRoom = useEffectEvent(() => action.say(null))
  const hadRoom = useRef(hasRoom)
  useEffect(() => {
    if (hasRoom && hadRoom.current === false) makeRoom()
    hadRoom.current = hasRoom
  }, [hasRoom])
  /** What was just finished, in that order: each has its turn. */
  const [finished, setFinished] = useState<readonly { id: string; title: string }[]>([])
  const without = (id: string) => setFinished((now) => now.filter((task) => task.id !== id))
  // The steps may only come once the task is done.
  const [offer = null] = finished.flatMap(({ id, title }) => {
    const step = steps?.get(id)
    return step && isOpen(step) ? { id, step, title } : []
  })

  return {
    /** Until this is true nothing speaks of the week. */
    ready: data !== null,
    /** This week's step for a task, if there is one that wasn't let go. */
    stepOf: (taskId: string): WeekStep | undefined => steps?.get(taskId),
    /** The task that is being added, or the step while the offer's yes is written. */
    busy: action.busy,
    isBusy: action.isBusy,
    errorOf: (taskId: string) => (steps?.has(taskId) ? null : action.errorOf(taskId)),
    add: (task: Task) =>
      action.run(task.id, () => addTaskToWeek({ uid, visionId: visionId ?? '', task, today }), {
        failed: FAILED,
        // Until its step is there it could be pressed again.
        after: reload,
      }),
    /** A task whose open step waits to be ticked too. */
    offer,
    offerError: offer && action.errorOf(offer.step.id),
    /** Call it after each change of a task's status: a finished one may leave an open step behind. */
    moved: ({ id, title }: Task, status: string) => {
      without(id)
      if (status === 'done') setFinished((now) => [...now, { id, title }])
    },
    tickToo: () =>
      offer &&
      action.run(offer.step.id, () => setWeekStepDone(offer.step.id, today), {
        failed: "That tick didn't save. Check your connection and try again.",
        after: () => without(offer.id),
      }),
    notNow: () => offer && without(offer.id),
  }
}
