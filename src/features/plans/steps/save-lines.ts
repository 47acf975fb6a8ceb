import { failureWords } from '@/core/data/failure-words'
import { openDraft } from '@/core/data/form-draft'
import { deleteOne } from '@/core/data/writes'
import {
  rowsToSave,
  type StepDraft,
  type StepParent,
  sortSteps,
  type WeekStep,
  withSaved,
} from '@/features/week-steps/step-rules'
import { loadWeekSteps, saveWeekSteps, WEEK_IS_FULL } from '@/features/week-steps/steps-store'
import { hasWords, linesOf } from './line-rules'

/** What a week is planned toward. */
export type Target = { parent: StepParent; title: string }

/** What was typed into the sheet of a week, as the phone keeps it. */
export type WeekDraft = {
  lines: StepDraft[] | null
  /** New lines whose save got no answer: they may be stored. */
  sent?: string[]
}

export const NOTHING_TYPED: WeekDraft = { lines: null }

export const draftKey = (uid: string, weekStart: string, { kind, id }: StepParent): string =>
  `wendlow:week-steps:draft:${uid}:${weekStart}:${kind}:${id}`

/** The steps that were written or changed there, one on each line. */
export const typedWords = ({ lines }: WeekDraft): string =>
  (lines ?? [])
    .filter((line) => !line.letGo && hasWords(line) && line.body !== line.seen?.body)
    .map(({ body }) => body.trim())
    .join('\n')

/** The lines that were sent, and taken out before anybody knew whether they had arrived. */
export const takenOut = ({ lines, sent = [] }: WeekDraft): string[] =>
  sent.filter((id) => !lines?.some((line) => line.id === id && (!line.isNew || hasWords(line))))

const FAILED = {
  [WEEK_IS_FULL]: 'That week already holds its steps. Let one go first.',
  otherwise: 'Not saved. Check your connection and try again.',
}

type Week = {
  uid: string
  weekStart: string
  parent: StepParent
  today: string
  lines: StepDraft[]
  /** Those toward the parent, as they are stored. */
  steps: WeekStep[]
}
type Kept = {
  value: WeekDraft
  change: (part: Partial<WeekDraft>) => void
  drop: () => Promise<void>
  /** Shows what was saved until the steps are loaded anew. */
  show?: (update: (steps: WeekStep[]) => WeekStep[]) => void
}

/** Writes the lines of a week toward one thing. Answers what went wrong. */
export async function saveLines(
  { uid, weekStart, parent, today, lines, steps }: Week,
  draft: Kept,
): Promise<string | null> {
  const { added, changed, blank } = rowsToSave({ uid, weekStart, parent, drafts: lines, existing: steps, today })
  if (blank) return 'A step needs a few words, or let it go.'
  const out = takenOut(draft.value)
  for (const id of out) {
    const deleted = await deleteOne('week_steps', id)
    if (deleted.state !== 'ready') return failureWords(deleted, FAILED)
  }
  const saved = await saveWeekSteps(added, changed)
  if (saved.state !== 'ready') {
    const isUnsure = saved.state === 'failed' && saved.why === 'offline'
    const maybe = isUnsure ? added.map(({ id }) => id) : []
    const wordsOf = (id: string) =>
      added.find((row) => row.id === id)?.body ?? changed.find((row) => row.id === id)?.words.body
    const tried = lines.map((line) => {
      const words = isUnsure && wordsOf(line.id)
      return words ? { ...line, tried: [...(line.tried ?? []), words] } : line
    })
    draft.change({ lines: tried, sent: [...new Set([...(draft.value.sent ?? []), ...maybe])] })
    return failureWords(saved, FAILED)
  }
  const left = (now: WeekStep[]) => now.filter(({ id }) => !out.includes(id))
  draft.show?.((now) => withSaved(left(now), added, changed))
  await draft.drop()
  return null
}

/** Saves what was typed toward something that the sheet shows no more. Answers what went wrong. */
export async function saveTyped(
  uid: string,
  weekStart: string,
  { parent, title }: Target,
  today: string,
  show?: Kept['show'],
): Promise<string | null> {
  const draft = openDraft(draftKey(uid, weekStart, parent), NOTHING_TYPED)
  await draft.open()
  const { value } = draft.state()
  if (!value.lines) return null
  const problemOf = (words: string) => `Toward ${title}: ${words}`
  const stored = await loadWeekSteps(uid, [weekStart], parent)
  if (stored.state !== 'ready') return problemOf(failureWords(stored, FAILED))
  const out = takenOut(value)
  const steps = sortSteps(stored.value.filter(({ id }) => !out.includes(id)))
  const kept = { value, change: draft.change, drop: () => draft.drop(), show }
  const week = { uid, weekStart, parent, today, lines: linesOf(steps, value.lines), steps }
  const problem = await saveLines(week, kept)
  await draft.keep()
  return problem && problemOf(problem)
}
