import { cutText } from '@/core/cut-text'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { isSame } from '@/core/data/same'
import { addOnce, updateOne } from '@/core/data/writes'
import { uuidv4 } from '@/core/ids'
import { type Routine, type RoutineStep, sortedDays } from './routine-rules'

export type StepDraft = Pick<
  RoutineStep,
  'id' | 'title' | 'minutes' | 'note' | 'days' | 'essential' | 'productId' | 'habitId'
> & {
  /** Missing in a draft that was kept before steps had products. */
  product?: RoutineStep['product']
}

type RoutineWords = Pick<Routine, 'name' | 'part' | 'kind' | 'emoji' | 'anchor' | 'days' | 'remindAt'>

/** What the editor saves. Its ids are made on the phone and kept with the draft, so that a second try writes the same rows. */
export type RoutineDraft = RoutineWords & {
  id: string
  /** The stored routine as the draft began with it: what another phone changes meanwhile stays. */
  seen?: RoutineWords
  /** Its stored steps, likewise. */
  seenSteps?: StepDraft[]
  /** It may not be stored yet. */
  isNew: boolean
  steps: StepDraft[]
  /**
   * Every step that the draft ever held. Those that it holds no more are removed; one that was added on another phone
   * meanwhile stays.
   */
  knownSteps: string[]
}

export type Saved = { ok: true; id: string } | { ok: false; id: string; error: string }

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

/** Routines whose last save got no answer: all of their steps are sent again. */
const unsure = new Set<string>()

export async function saveRoutine(uid: string, draft: RoutineDraft, sortOrder = 0): Promise<Saved> {
  const { id } = draft
  const failed = (error: string): Saved => ({ ok: false, id, error })
  const now = new Date().toISOString()
  const routine = { ...columnsOf(draft), updated_at: now }
  const stored = draft.isNew
    ? await addOnce('routines', { ...routine, id, user_id: uid, sort_order: sortOrder }, { isOurs: true })
    : await updateOne('routines', id, routine, { seen: draft.seen ? columnsOf(draft.seen) : {} })
  if (stored.state !== 'ready') return failed(failureWords(stored, NOT_SAVED))

  const steps = draft.steps.filter(({ title }) => title.trim())
  const gone = draft.knownSteps.filter((known) => !steps.some((step) => step.id === known))
  if (gone.length > 0) {
    const removed = await ask(
      backend
        .from('routine_steps')
        .update({ archived_at: now })
        .eq('routine_id', id)
        .is('archived_at', null)
        .in('id', gone),
    )
    if (removed.state !== 'ready') return failed("The steps didn't save. Your routine is safe; try again.")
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
  // A step that is as it was may have been changed on another phone.
  const before = new Map(unsure.has(id) ? [] : (draft.seenSteps ?? []).map((step, at) => [step.id, rowOf(step, at)]))
  const rows = steps.map(rowOf).filter((row) => !isSame(row, before.get(row.id)))
  if (rows.length === 0) return { ok: true, id }
  const written = await ask(backend.from('routine_steps').upsert(rows, { onConflict: 'id' }))
  if (written.state === 'ready') unsure.delete(id)
  else unsure.add(id)
  return written.state === 'ready'
    ? { ok: true, id }
    : failed("Some steps didn't save. Your routine is safe; try again.")
}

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
