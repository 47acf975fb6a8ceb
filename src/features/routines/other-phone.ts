import { CLASH, merged } from '@/core/data/merged'
import { isSame } from '@/core/data/same'
import type { Routine } from './routine-rules'
import type { RoutineWords, StepDraft } from './save-routine'

// What becomes of a routine that was changed here, and on another phone since.

const WORDS = ['name', 'part', 'kind', 'emoji', 'anchor', 'days', 'remindAt'] as const
const STEP = ['title', 'minutes', 'note', 'days', 'essential', 'productId', 'habitId'] as const

/** What the person knows to have stood there: as the draft began with it, and each try since that may have arrived. */
export type Known = { words: RoutineWords; steps: StepDraft[] }

export const knownOf = ({
  name,
  part,
  kind,
  emoji,
  anchor,
  days,
  remindAt,
  steps,
}: RoutineWords & Pick<Known, 'steps'>) => ({
  words: { name, part, kind, emoji, anchor, days, remindAt },
  steps,
})

/** Fields that both sides agree on, or that only one of them has changed; and those that clash, as they are stored. */
function laid<T extends object>(fields: readonly (keyof T)[], own: T, known: readonly T[], stored: T) {
  const both: Partial<T> = {}
  const clash: Partial<T> = {}
  for (const field of fields) {
    const seen = known.map((one) => trimmed(one[field]))
    const value = merged(trimmed(own[field]), seen, trimmed(stored[field]))
    if (value === CLASH) clash[field] = stored[field]
    else both[field] = value as T[typeof field]
  }
  return { both, clash }
}

/** Texts are stored without the spaces around them, and empty ones as none. */
const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() || null : value)

const stepIn = (steps: readonly StepDraft[], id: string) => steps.filter((step) => step.id === id)

const laidStep = (step: StepDraft, known: readonly Known[], stored: StepDraft) => {
  const seen = known.flatMap(({ steps }) => stepIn(steps, step.id))
  return laid(STEP, step, seen.length > 0 ? seen : [stored], stored)
}

/** Whether a step is as it always stood there. Where it does no more, another phone has removed it. */
const isUntouched = (step: StepDraft, known: readonly Known[]) =>
  known.length > 0 &&
  known.every(({ steps }) =>
    stepIn(steps, step.id).some((seen) => STEP.every((field) => isSame(trimmed(seen[field]), trimmed(step[field])))),
  )

type Own = RoutineWords & { steps: StepDraft[] }

/** What another phone says where something else was typed here: its words, and those of its steps that clash. */
export function saidElsewhere(own: Own, known: readonly Known[], stored: Routine): Partial<Own> {
  const words = known.map((one) => one.words)
  const { clash } = laid<RoutineWords>(WORDS, own, words, stored)
  const steps = (stored.steps as StepDraft[]).filter((step) =>
    stepIn(own.steps, step.id).some((mine) => Object.keys(laidStep(mine, known, step).clash).length > 0),
  )
  return { ...clash, ...(steps.length > 0 && { steps }) }
}

/** The draft over what is stored by now, with what was chosen where they clash. */
export function overStored(own: Own, known: readonly Known[], stored: Routine, chosen: Partial<Own> = {}): Own {
  const words = known.map((one) => one.words)
  const { both } = laid<RoutineWords>(WORDS, own, words, stored)
  const steps = own.steps.flatMap((step) => {
    const [now] = stepIn(stored.steps as StepDraft[], step.id)
    if (!now) return isUntouched(step, known) ? [] : step
    const { both: agreed, clash } = laidStep(step, known, now)
    const [taken = step] = stepIn(chosen.steps ?? [], step.id)
    const settled = (Object.keys(clash) as (keyof StepDraft)[]).map((field) => [field, taken[field]])
    const next: StepDraft = { ...step, ...agreed, ...Object.fromEntries(settled), title: '' }
    const title = 'title' in clash ? taken.title : (agreed.title ?? '')
    return { ...next, title, product: next.productId === now.productId ? now.product : step.product }
  })
  const { steps: _steps, ...said } = chosen
  return { ...own, ...both, name: both.name ?? own.name, ...said, steps }
}
