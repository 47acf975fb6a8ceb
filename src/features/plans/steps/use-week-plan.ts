import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { heldUnder, heldWhile } from '@/core/data/use-held'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { type StepDraft, sortSteps, type WeekStep } from '@/features/week-steps/step-rules'
import { useAction } from '@/ui/screen-kit'
import type { WeekIdea } from './idea-rules'
import { loadIdeas } from './ideas-store'
import { canAddLine, ideasLeft, linesOf, nextLine, withIdea, withPart } from './line-rules'
import { draftKey, NOTHING_TYPED, saveLines, saveTyped, type Target, takenOut } from './save-lines'
import { useWeekSteps } from './use-week-steps'

/** One more idea from whoever opens the sheet, such as the month's mission. */
export type ExtraIdea = { label: string; body: string }

/** Lays what was saved over the steps that stand below the sheet. */
export type ShowSaved = (update: (steps: WeekStep[]) => WeekStep[]) => void

/** The steps of a week toward one plan or goal, while they are written. What is typed stays on the phone until it is saved. */
export function useWeekPlan(
  uid: string,
  weekStart: string,
  { parent, title }: Target,
  { close, saved }: { close: () => void; saved?: ShowSaved },
  extra?: ExtraIdea,
) {
  const today = useToday()
  const key = `${uid}:${weekStart}:${parent.kind}:${parent.id}`
  const { steps: stored, change: changeSteps, ...load } = useWeekSteps(uid, weekStart, parent)
  const found = useLoad(`week-ideas:${key}:${today}`, () => loadIdeas(uid, parent, title, weekStart, today), [
    'week_steps',
  ])
  const form = draftKey(uid, weekStart, parent)
  const action = useAction({ form, close })
  const draft = useDraft(form, NOTHING_TYPED)
  const [edited, setEdited] = useState(false)

  const out = takenOut(draft.value)
  const steps = sortSteps((stored ?? []).filter(({ id }) => !out.includes(id)))
  const typed = linesOf(steps, draft.value.lines)
  const [blank, setBlank] = useState(() => nextLine([], [], today))
  // It stands there from the start; once somebody has changed the lines, they are as they left them.
  const first = { ...blank, sortOrder: nextLine(typed, steps, today).sortOrder }
  const lines = !edited && canAddLine(typed, steps) ? [...typed, first] : typed

  const set = (next: StepDraft[]) => {
    setEdited(true)
    draft.change({ lines: next })
  }
  const ideas = [...(extra?.body.trim() ? [ideaOf(extra)] : []), ...(found.data ?? [])]

  /** `others` is what else was written toward in the same sheet. */
  const save = (others: readonly Target[]) => {
    const show: ShowSaved = (update) => {
      changeSteps(update)
      saved?.(update)
    }
    const write = async () => {
      const problem = await saveLines({ uid, weekStart, parent, today, lines, steps }, { ...draft, show })
      if (problem) return problem
      setEdited(false)
      // The last one may be a stored step by now.
      setBlank(nextLine([], [], today))
      for (const other of others) {
        const left = await saveTyped(uid, weekStart, other, today, saved)
        if (left) return left
      }
      return null
    }
    const feel = draft.value.lines || others.length > 0 ? 'success' : 'none'
    return action.run('save', () => heldWhile(form, heldUnder(form), write), { feel, close })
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
      set(lines.map((line) => (line.id === id ? withPart(line, part) : line))),
    remove: (id: string) => set(lines.filter((line) => line.id !== id)),
    add: () => set([...lines, nextLine(lines, steps, today)]),
    take: (idea: WeekIdea) => set(withIdea(lines, steps, idea, today)),
    save,
    action,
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
