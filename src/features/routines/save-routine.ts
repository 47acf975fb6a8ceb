import { cutText } from '@/core/cut-text'
import { type Answer, ask, type Failed, failed as failure } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { surely } from '@/core/data/last-press'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { isSame } from '@/core/data/same'
import { writeOver } from '@/core/data/write-over'
import { addOnce } from '@/core/data/writes'
import { uuidOf, uuidv4 } from '@/core/ids'
import { type Known, overStored, saidElsewhere } from './other-phone'
import { type Routine, type RoutineStep, sortedDays } from './routine-rules'
import { loadRoutine } from './routines-store'

export type StepDraft = Pick<
  RoutineStep,
  'id' | 'title' | 'minutes' | 'note' | 'days' | 'essential' | 'productId' | 'habitId'
> & {
  /** Missing in a draft that was kept before steps had products. */
  product?: RoutineStep['product']
}

export type RoutineWords = Pick<Routine, 'name' | 'part' | 'kind' | 'emoji' | 'anchor' | 'days' | 'remindAt'>

/** What the editor saves. Its ids are made on the phone and kept with the draft, so that a second try writes the same rows. */
export type RoutineDraft = RoutineWords & {
  id: string
  /** What the person knows to have stood there. Of what another phone has changed since nothing is written over. */
  known?: Known[]
  /** It may not be stored yet. */
  isNew: boolean
  steps: StepDraft[]
  /**
   * Every step that the draft ever held. Those that it holds no more are removed; one that was added on another phone
   * meanwhile stays.
   */
  knownSteps: string[]
}

export type Saved =
  | { ok: true; id: string }
  /** `newer`: the routine as another phone has left it. Nothing was written, until the person has chosen. */
  | { ok: false; id: string; error: string; newer?: Routine; why: Failed['why'] }

const MOST_MINUTES = 120

const clean = (text: string | null, length: number): string | null =>
  cutText((text ?? '').trim(), length).trim() || null

const minutesOf = (minutes: number | null) =>
  minutes && minutes > 0 ? Math.min(MOST_MINUTES, Math.max(1, Math.round(minutes))) : null

const NOT_SAVED = "Your routine didn't save. Check your connection and try again."

const columnsOf = ({ name, part, kind, emoji, anchor, days, remindAt }: RoutineWords) => ({
  name: clean(name, 60) ?? 'Routine',
  part,
  kind,
  emoji: clean(emoji, 16),
  anchor: clean(anchor, 80),
  days: sortedDays(days),
  remind_at: remindAt,
})

const TELLS = ['name', 'part', 'kind', 'emoji', 'anchor', 'days', 'remind_at'] as const

/** The draft under another id: its steps are then others, too. */
export function under<T extends RoutineDraft>(draft: T, id: string): T {
  if (id === draft.id) return draft
  const stepId = (step: string) => uuidOf(`${id} ${step}`)
  const steps = draft.steps.map((step) => ({ ...step, id: stepId(step.id) }))
  return { ...draft, id, steps, knownSteps: draft.knownSteps.map(stepId) }
}

/**
 * Whoever saves a routine does it in here, with what they ask before: a routine is stored before its steps, and one whose steps are
 * on their way looks like one that has lost them.
 */
export const inTurn = <T>(save: () => Promise<T>): Promise<T> => inTurnOf('saving of routines', save)

/** A routine with the steps that are on their way. */
export async function loadWhole(routineId: string): Promise<Answer<Routine | null>> {
  const found = await loadRoutine(routineId)
  const isBare = found.state === 'ready' && found.value?.steps.length === 0
  return isBare ? inTurn(() => loadRoutine(routineId)) : found
}

export async function saveRoutine(uid: string, draft: RoutineDraft, sortOrder = 0): Promise<Saved> {
  const { known = [] } = draft
  let { id } = draft
  const failed = (error: string, answer: Answer<unknown>): Saved => {
    return { ok: false, id, error, why: answer.state === 'failed' ? answer.why : 'refused' }
  }
  const now = new Date().toISOString()

  let own: RoutineDraft = draft
  let there: readonly RoutineStep[] = []
  if (known.length > 0) {
    const found = await loadRoutine(id)
    if (found.state !== 'ready') return failed(failureWords(found, NOT_SAVED), found)
    if (!found.value) return failed(failureWords(failure('gone'), NOT_SAVED), failure('gone'))
    if (Object.keys(saidElsewhere(draft, known, found.value)).length > 0)
      return { ok: false, id, error: failureWords(failure('newer')), newer: found.value, why: 'newer' }
    own = { ...draft, ...overStored(draft, known, found.value) }
    there = found.value.steps
  }
  const seen = known.map(({ words }) => columnsOf(words))
  const stored = draft.isNew
    ? await addOnce(
        'routines',
        { ...columnsOf(draft), id, user_id: uid, sort_order: sortOrder },
        { tells: TELLS, back: ['id'] },
      )
    : await writeOver('routines', id, columnsOf(draft), { seen, lastCounts: known.length === 0 })
  if (stored.state !== 'ready') return failed(failureWords(stored, NOT_SAVED), stored)
  if (draft.isNew && 'id' in stored.value) own = under(own, stored.value.id as string)
  id = own.id

  const steps = own.steps.filter(({ title }) => title.trim())
  const left = own.knownSteps.filter((one) => !steps.some((step) => step.id === one))
  if (left.length > 0) {
    const removed = await surely(`steps ${id}`, () =>
      ask(
        backend
          .from('routine_steps')
          .update({ archived_at: now })
          .eq('routine_id', id)
          .is('archived_at', null)
          .in('id', left),
      ),
    )
    if (removed.state !== 'ready') return failed("The steps didn't save. Your routine is safe; try again.", removed)
  }
  if (steps.length === 0) return { ok: true, id }

  const rowOf = (step: StepDraft, sort_order: number) => ({
    id: step.id,
    routine_id: id,
    user_id: uid,
    title: clean(step.title, 80) ?? '',
    minutes: minutesOf(step.minutes),
    note: clean(step.note, 280),
    days: sortedDays(step.days),
    essential: step.essential,
    product_id: draft.kind === 'skincare' ? step.productId : null,
    habit_id: step.habitId,
    sort_order,
    archived_at: null,
  })
  const rows = steps.flatMap((step, at) => {
    const stored = there.find(({ id }) => id === step.id)
    // Where nobody has moved it here, it stands where another phone has put it.
    const isMoved = !known.every(({ steps }) => steps[at]?.id === step.id)
    const row = rowOf(step, stored && !isMoved ? stored.sortOrder : at)
    return stored && isSame(row, rowOf(stored, stored.sortOrder)) ? [] : [row]
  })
  if (rows.length === 0) return { ok: true, id }
  const written = await surely(`steps ${id}`, () =>
    ask(backend.from('routine_steps').upsert(rows, { onConflict: 'id' })),
  )
  return written.state === 'ready'
    ? { ok: true, id }
    : failed("Some steps didn't save. Your routine is safe; try again.", written)
}

/** Saves a routine that was stored without its steps, unless they have arrived since it was read. */
export const addLostSteps = (uid: string, draft: RoutineDraft): Promise<Saved> =>
  inTurn(async () => {
    const now = await loadRoutine(draft.id)
    const isWhole = now.state === 'ready' && now.value && now.value.steps.length > 0
    return isWhole ? { ok: true, id: draft.id } : saveRoutine(uid, draft)
  })

/** A starting point or a routine as the editor takes it up. */
export const newStep = (step: Partial<StepDraft> = {}): StepDraft => ({
  id: uuidv4(),
  title: '',
  minutes: null,
  note: null,
  days: [],
  essential: false,
  productId: null,
  habitId: null,
  ...step,
})
