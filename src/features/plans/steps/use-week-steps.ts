import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import type { StepParent, WeekStep } from '@/features/week-steps/step-rules'
import { loadWeekSteps, setWeekStepDone } from '@/features/week-steps/steps-store'
import { success, tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { useTaskOffer } from './task-offer'

/** One week's steps toward one plan or goal; null while they load, and on a server without them. */
export function useWeekSteps(uid: string, weekStart: string, parent: StepParent) {
  const { data, change, readBefore, loading, failed, reload } = useLoad(
    uid && `week-steps:${uid}:${weekStart}:${parent.kind}:${parent.id}`,
    () => loadWeekSteps(uid, [weekStart], parent),
    ['week_steps'],
    `week-steps:${parent.id} ${weekStart}`,
  )
  return {
    steps: data?.state === 'ready' ? data.value : null,
    change: (update: (steps: WeekStep[]) => WeekStep[]) => change((now) => withValue(now, update)),
    readBefore,
    loading,
    failed,
    reload,
  }
}

type Change = (update: (steps: WeekStep[]) => WeekStep[]) => void

/** Ticks steps of a list on its screen ahead of the server. */
export function useStepTicks(today: string, change: Change, readBefore: string | null) {
  const rows = useLastPress<string | null>('week steps', {
    failed: "That tick didn't save. Check your connection and try again.",
    stored: (id, doneOn) => change((steps) => steps.map((step) => (step.id === id ? asDone(step, doneOn) : step))),
  })
  const offer = useTaskOffer()

  const tick = async (step: WeekStep) => {
    const { id, doneOn } = step
    tap()
    offer.clear(id)
    const day = doneOn ? null : today
    const stored = await rows.press(id, doneOn, day, (next) => setWeekStepDone(id, next))
    if (stored !== day) return
    if (day) success()
    return offer.follow(step, day !== null)
  }
  /** A step as it was last pressed. */
  const shown = (step: WeekStep) => asDone(step, rows.shown(step.id, step.doneOn, readBefore))
  return { tick, shown, errorOf: rows.errorOf, offer }
}

const asDone = (step: WeekStep, doneOn: string | null): WeekStep =>
  doneOn === step.doneOn ? step : { ...step, doneOn, doneSmall: false }
