import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { uuidv4 } from '@/core/ids'
import { t } from '@/core/look/texts'
import { createPlan } from '@/features/plan-rows/plan-writes'
import { loadMyVisions } from '@/features/plan-rows/visions'
import { useAction } from '@/ui/screen-kit'
import { begunWith, isBegun, newForm, type PlanForm, problemOf, requestOf, withTypedHabit } from './form-rules'
import type { PlanTemplate } from './templates'

/** The form of a new plan, kept on the phone until the plan is made. One begun for a team goal is kept for itself. */
export function useNewPlan(uid: string, forGoal: string | null, onCreated: (planId: string) => void) {
  const today = useToday()
  const key = `wendlow:plan-new:draft:${uid}:${forGoal ?? ''}`
  const draft = useDraft<PlanForm>(key, newForm(forGoal), 'plans', null)
  const visions = useLoad(uid && `visions:${uid}`, () => loadMyVisions(uid))
  const action = useAction({ form: key })
  /** No part of the words: who looks at the templates again has written nothing else. */
  const [step, setStep] = useState<'pick' | 'form' | null>(null)
  /** What was sent stays on the screen until the plan's own page has come. */
  const [made, setMade] = useState<PlanForm | null>(null)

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
    let planId = ''
    const make = async () => {
      const { plan, tasks, habits } = requestOf(whole, today, draft.idFor)
      const answer = await createPlan(plan, tasks, habits)
      if (answer.state === 'ready') {
        planId = answer.value
        // The words stay on the screen until the plan's own page has come.
        setMade(whole)
      }
      return answer
    }
    void action.run('create', () => draft.save(make), {
      failed: t('plans.createFailed'),
      leave: () => onCreated(planId),
    })
  }
  return {
    ready: draft.ready,
    /** The form is open, and not the choice of a template. */
    writes: draft.ready && (step ?? (isBegun(form) ? 'form' : 'pick')) === 'form',
    toPicking: () => setStep('pick'),
    /** Opens the form as a template fills it; null for a blank plan. */
    begin: (template: PlanTemplate | null) => {
      change(begunWith(template, form))
      setStep('form')
    },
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
