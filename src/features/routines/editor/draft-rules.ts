import { parseTime, storedTime } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import type { SkinProduct } from '@/features/skincare/records'
import { knownOf, overStored, saidElsewhere } from '../other-phone'
import { daysLabel, partNow, type Routine, type RoutineKind } from '../routine-rules'
import type { HabitChoice } from '../routines-store'
import { newStep, type RoutineDraft, type StepDraft } from '../save-routine'
import type { LibraryStep } from '../step-icons'
import type { RoutineTemplate } from '../templates'

/** A routine as the editor holds it, and as the phone keeps it until it is saved. */
export type EditorDraft = RoutineDraft & {
  anchor: string
  /** The time for Ramadan; without it the stored one stands. */
  ramadanAt?: string | null
  /** A new routine's place among the others; null while nobody could tell. */
  sortOrder: number | null
}

const made = (draft: Omit<EditorDraft, 'knownSteps'>): EditorDraft => ({
  ...draft,
  knownSteps: draft.steps.map(({ id }) => id),
})

const stepsOf = (routine: Routine) =>
  routine.steps.map(({ id, title, minutes, note, days, essential, productId, product, habitId }): StepDraft => {
    return { id, title, minutes, note, days, essential, productId, product, habitId }
  })

export function draftOf(routine: Routine): EditorDraft {
  const steps = stepsOf(routine)
  const known = knownOf({ ...routine, anchor: routine.anchor ?? '', steps })
  return made({
    id: routine.id,
    isNew: false,
    known: [known],
    ...known.words,
    anchor: routine.anchor ?? '',
    sortOrder: routine.sortOrder,
    steps: steps.length > 0 ? steps : [newStep()],
  })
}

/** The draft once the person has seen the routine as another phone has left it, and `chosen` where both say something. */
export function settled(draft: EditorDraft, newer: Routine, chosen: Partial<EditorDraft>): EditorDraft {
  const own = overStored(draft, draft.known ?? [], newer, chosen)
  return { ...draft, ...own, anchor: own.anchor ?? '', known: draftOf(newer).known }
}

export const elsewhereOf = (draft: EditorDraft, newer: Routine | null) =>
  (newer ? saidElsewhere(draft, draft.known ?? [], newer) : {}) as Partial<EditorDraft>

export const draftFrom = (template: RoutineTemplate, sortOrder: number | null): EditorDraft =>
  made({
    id: uuidv4(),
    isNew: true,
    name: template.name,
    part: template.part,
    kind: template.kind,
    emoji: template.emoji,
    anchor: template.anchor,
    days: [...(template.days ?? [])],
    remindAt: null,
    sortOrder,
    steps: template.steps.map(newStep),
  })

export const blankDraft = (kind: RoutineKind, hour: number, sortOrder: number | null): EditorDraft =>
  made({
    id: uuidv4(),
    isNew: true,
    name: '',
    part: partNow(hour),
    kind,
    emoji: null,
    anchor: '',
    days: [],
    remindAt: null,
    sortOrder,
    steps: [newStep()],
  })

/** Whether what the phone kept can be shown. */
export function isDraft(value: unknown): value is EditorDraft {
  const { id, name, steps, days, knownSteps } = (value ?? {}) as Record<string, unknown>
  return (
    typeof id === 'string' &&
    typeof name === 'string' &&
    Array.isArray(days) &&
    Array.isArray(knownSteps) &&
    Array.isArray(steps) &&
    steps.every((step) => typeof step?.id === 'string' && typeof step.title === 'string' && Array.isArray(step.days))
  )
}

export const isComplete = ({ name, steps }: EditorDraft): boolean =>
  name.trim() !== '' && steps.some(({ title }) => title.trim() !== '')

type Steps = Pick<EditorDraft, 'steps' | 'knownSteps'>

/** With other steps. The draft goes on knowing those that it held: whichever of them is stored is removed on saving. */
export const withSteps = ({ knownSteps }: Steps, steps: StepDraft[]): Steps => ({
  steps,
  knownSteps: [...new Set([...knownSteps, ...steps.map(({ id }) => id)])],
})

const isUntouched = ({ title, minutes, note, days, essential, productId, habitId }: StepDraft) =>
  !title.trim() && minutes === null && !note && days.length === 0 && !essential && !productId && !habitId

/** Ready-made steps follow the others. Rows in which nothing was entered make room for them. */
export const withPicks = (draft: Steps, picks: readonly LibraryStep[]): Steps =>
  withSteps(draft, [
    ...draft.steps.filter((step) => !isUntouched(step)),
    ...picks.map(({ title, minutes }) => newStep({ title, minutes })),
  ])

export function moved<T>(list: readonly T[], from: number, to: number): T[] {
  const others = list.filter((_, place) => place !== from)
  return [...others.slice(0, to), ...list.slice(from, from + 1), ...others.slice(to)]
}

/**
 * The steps as the rules of skincare read them, with their products. One that is finished is on no shelf any more: its
 * step tells what it was.
 */
export function layersOf(steps: readonly StepDraft[], shelf: readonly SkinProduct[]) {
  const finished = steps.flatMap(({ productId, product }) =>
    productId && product && !shelf.some(({ id }) => id === productId) ? [{ id: productId, ...product }] : [],
  )
  return {
    layers: steps.map(({ id, productId, days }, sortOrder) => ({ id, productId, days, sortOrder })),
    products: [...shelf, ...finished],
  }
}

export const habitName = (habitId: string, habits: readonly HabitChoice[]): string =>
  habits.find(({ id }) => id === habitId)?.name ?? 'a habit'

/** What a closed row tells of its details. */
export function stepSummary(step: StepDraft, habits: readonly HabitChoice[] | null, isSkin = false): string {
  return [
    step.minutes ? `${step.minutes} min` : '',
    step.days.length > 0 ? daysLabel(step.days) : '',
    step.essential ? 'Kept on hard days' : '',
    (isSkin && step.productId && step.product?.name) || '',
    step.habitId && habits ? `Ticks ${habitName(step.habitId, habits)}` : '',
  ]
    .filter(Boolean)
    .join(' · ')
}

/** As it is stored, or null for no time. */
export function sameTime(text: string | null | undefined): string | null {
  const time = parseTime(text ?? null)
  return time && storedTime(time.hour, time.minute)
}

const DAY_MINUTES = 1440

/** Some minutes earlier or later, round the clock. */
export function shiftTime(text: string | null, minutes: number): string | null {
  const time = parseTime(text)
  if (!time) return text
  const at = (time.hour * 60 + time.minute + minutes + DAY_MINUTES) % DAY_MINUTES
  return storedTime(Math.floor(at / 60), at % 60)
}
