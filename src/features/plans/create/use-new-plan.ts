import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { uuidv4 } from '@/core/ids'
import { t } from '@/core/look/texts'
import { createPlan } from '@/features/plan-rows/plan-writes'
import { readPlans } from '@/features/plan-rows/plans-store'
import { loadMyVisions } from '@/features/plan-rows/visions'
import { useAction } from '@/ui/screen-kit'
import { newForm, type PlanForm, problemOf, requestOf, withTypedHabit } from './form-rules'

/** The form of a new plan, kept on the phone until the plan is made. One begun for a team goal is kept for itself. */
export function useNewPlan(uid: string, forGoal: string | null, onCreated: (planId: string) => void) {
  const today = useToday()
  const draft = useDraft<PlanForm>(`wendlow:plan-new:draft:${uid}:${forGoal ?? ''}`, newForm(forGoal))
  const visions = useLoad(uid && `visions:${uid}`, () => loadMyVisions(uid))
  const action = useAction()
  /** What was sent stays on the screen until the plan's own page has come. */
  const [made, setMade] = useState<PlanForm | null>(null)

  /** An earlier visit's words, until it is known whether their plan was made: its answer may have got lost. */
  const earlier = useRef<PlanForm | null>(null)
  const wasMade = async (): Promise<boolean | null> => {
    if (!earlier.current) return false
    const plans = await readPlans(uid)
    if (plans) earlier.current = null
    return plans ? plans.some(({ id }) => id === draft.idFor()) : null
  }
  const forgetIfMade = useEffectEvent(async () => {
    const found = draft.value
    earlier.current = found
    if (await wasMade()) await draft.drop(found)
  })
  useEffect(() => {
    if (draft.restored) void forgetIfMade()
  }, [draft.restored])

  const goals = visions.data?.state === 'ready' ? visions.data.value.filter(({ completedAt }) => !completedAt) : null
  const form = made ?? draft.value
  // A form may have been begun for a goal that the person has left since. One made just now is missing in older lists.
  const visionId = visions.fresh && !goals?.some(({ id }) => id === form.visionId) ? null : form.visionId

  const change = (part: Partial<PlanForm>) => {
    action.say(null)
    draft.change(part)
  }
  const create = () => {
    const whole = withTypedHabit({ ...form, visionId }, uuidv4)
    const problem = problemOf(whole, today)
    if (problem) return action.say(t(problem))
    if (whole.habit !== form.habit) draft.change(whole)
    let request = requestOf(whole, today, draft.idFor)
    const make = async () => {
      const before = earlier.current
      const isMade = await wasMade()
      if (isMade === null) return false
      // Other words are another plan, which must not be written over that one.
      if (isMade && before && JSON.stringify(before) !== JSON.stringify(draft.value)) {
        await draft.drop(before)
        request = requestOf(whole, today, draft.idFor)
      }
      return createPlan(request.plan, request.tasks, request.habits)
    }
    void action.run('create', make, {
      failed: t('plans.createFailed'),
      after: async () => {
        setMade(whole)
        await draft.drop()
      },
      leave: () => onCreated(request.plan.id),
    })
  }
  return {
    ready: draft.ready,
    today,
    form: { ...form, visionId },
    change,
    goals: goals ?? [],
    goalsFailed: visions.failed && !visions.data,
    retryGoals: visions.reload,
    addHabit: () => change(withTypedHabit(form, uuidv4)),
    create,
    creating: action.busy !== null || made !== null,
    error: action.error,
  }
}

export type NewPlanState = ReturnType<typeof useNewPlan>
