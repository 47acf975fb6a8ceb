import { useState } from 'react'
import { failureWords } from '@/core/data/failure-words'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { rowsToSave, type StepDraft, type StepParent, sortSteps } from '@/features/week-steps/step-rules'
import { saveWeekSteps, stepOf, WEEK_IS_FULL } from '@/features/week-steps/steps-store'
import type { Action } from '@/ui/screen-kit'
import type { WeekIdea } from './idea-rules'
import { loadIdeas } from './ideas-store'
import { canAddLine, ideasLeft, linesOf, nextLine, withIdea } from './line-rules'
import { useWeekSteps } from './use-week-steps'

/** What a week is planned toward. */
export type Target = { parent: StepParent; title: string }

/** One more idea from whoever opens the sheet, such as the month's mission. */
export type ExtraIdea = { label: string; body: string }

const FAILED = {
  [WEEK_IS_FULL]: 'That week already holds its steps. Let one go first.',
  otherwise: 'Not saved. Check your connection and try again.',
}

/** The steps of a week toward one plan or goal, while they are written. What is typed stays on the phone until it is saved. */
export function useWeekPlan(uid: string, weekStart: string, { parent, title }: Target, extra?: ExtraIdea) {
  const today = useToday()
  const key = `${uid}:${weekStart}:${parent.kind}:${parent.id}`
  const { steps: stored, change: changeSteps, ...load } = useWeekSteps(uid, weekStart, parent)
  const found = useLoad(`week-ideas:${key}:${today}`, () => loadIdeas(uid, parent, title, weekStart, today), [
    'week_steps',
  ])
  const draft = useDraft<{ lines: StepDraft[] | null }>(`wendlow:week-steps:draft:${key}`, { lines: null })
  const [edited, setEdited] = useState(false)

  const steps = sortSteps(stored ?? [])
  const typed = linesOf(steps, draft.value.lines)
  const [blank] = useState(() => nextLine([], [], today))
  // It stands there from the start; once somebody has changed the lines, they are as they left them.
  const first = { ...blank, sortOrder: nextLine(typed, steps, today).sortOrder }
  const lines = !edited && canAddLine(typed, steps) ? [...typed, first] : typed

  const set = (next: StepDraft[]) => {
    setEdited(true)
    draft.change({ lines: next })
  }
  const ideas = [...(extra?.body.trim() ? [ideaOf(extra)] : []), ...(found.data ?? [])]

  const save = (action: Action, after: () => void) => {
    const { rows, blank } = rowsToSave({ uid, weekStart, parent, drafts: lines, existing: steps, today })
    const write = async () => {
      if (blank) return 'A step needs a few words, or let it go.'
      const outcome = await saveWeekSteps(rows)
      if (outcome.state !== 'ready') return failureWords(outcome, FAILED)
      const saved = rows.map((row) => stepOf({ ...row, done_on: null, done_small: false }))
      changeSteps((now) => [...now.filter(({ id }) => !saved.some((step) => step.id === id)), ...saved])
      await draft.drop()
      setEdited(false)
      return null
    }
    return action.run('save', write, { feel: rows.length > 0 ? 'success' : 'none', after })
  }

  return {
    ...load,
    today,
    /** Null while they load, or can't be loaded. */
    steps: stored && draft.ready ? steps : null,
    lines,
    ideas: ideasLeft(ideas, lines),
    set,
    change: (id: string, part: Partial<StepDraft>) =>
      set(lines.map((line) => (line.id === id ? { ...line, ...part } : line))),
    remove: (id: string) => set(lines.filter((line) => line.id !== id)),
    add: () => set([...lines, nextLine(lines, steps, today)]),
    take: (idea: WeekIdea) => set(withIdea(lines, steps, idea, today)),
    save,
  }
}

const ideaOf = ({ label, body }: ExtraIdea): WeekIdea => ({
  key: `extra:${body}`,
  label,
  body: body.trim(),
  day: null,
  teamTaskId: null,
  carriedFrom: null,
})
