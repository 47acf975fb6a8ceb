import { cutText } from '@/core/cut-text'
import {
  cleanBody,
  draftsFrom,
  isOpen,
  MAX_ORDER,
  newDraft,
  STEP_MAX,
  STEPS_PER_WEEK,
  type StepDraft,
  type WeekStep,
  wordsElsewhere,
} from '@/features/week-steps/step-rules'
import type { WeekIdea } from './idea-rules'

// The lines of the sheet in which a week is planned.

const isBlank = ({ isNew, letGo, body }: StepDraft) => isNew && !letGo && !body.trim()

export const activeLines = (lines: readonly StepDraft[]): StepDraft[] => lines.filter(({ letGo }) => !letGo)

export const doneSteps = (steps: readonly WeekStep[]): WeekStep[] =>
  steps.filter(({ doneOn, letGoOn }) => doneOn && !letGoOn)

/** Done steps keep their place. */
export const placesFor = (steps: readonly WeekStep[]): number => Math.max(0, STEPS_PER_WEEK - doneSteps(steps).length)

/** What wasn't changed in a line is as the step is now. Words that were changed on both sides wait for a choice. */
function newest(line: StepDraft, step: WeekStep): Partial<StepDraft> {
  const { body, day, seen } = line
  if (!seen) return {}
  const isUntouched = body === seen.body
  const isAsked = !isUntouched && wordsElsewhere(line, step) !== null
  return {
    body: isUntouched ? step.body : body,
    day: day === seen.day ? step.plannedDay : day,
    seen: { body: isAsked ? seen.body : step.body, day: step.plannedDay },
  }
}

/** The stored steps, under the words that were typed and not saved. What was ticked or let go elsewhere is no line. */
export function linesOf(steps: readonly WeekStep[], typed: readonly StepDraft[] | null): StepDraft[] {
  const open = draftsFrom(steps)
  if (!typed) return open
  const kept = typed.flatMap((line) => {
    const step = steps.find(({ id }) => id === line.id)
    if (!step) return line.isNew ? line : []
    // Its save arrived though the answer didn't: it isn't new any more.
    return isOpen(step) ? { ...line, ...newest(line, step), isNew: false } : []
  })
  return [...kept, ...open.filter(({ id }) => !typed.some((line) => line.id === id))]
}

export const hasRoom = (lines: readonly StepDraft[], steps: readonly WeekStep[]): boolean =>
  activeLines(lines).length < placesFor(steps)

/** A place for one more, unless one is free already. */
export const canAddLine = (lines: readonly StepDraft[], steps: readonly WeekStep[]): boolean =>
  hasRoom(lines, steps) && !lines.some(isBlank)

/** An empty line after all others of the week. */
export function nextLine(
  lines: readonly StepDraft[],
  steps: readonly WeekStep[],
  today: string,
  fields: Partial<StepDraft> = {},
): StepDraft {
  const highest = Math.max(-1, ...steps.map(({ sortOrder }) => sortOrder), ...lines.map(({ sortOrder }) => sortOrder))
  return newDraft(Math.min(MAX_ORDER, highest + 1), { createdOn: today, ...fields })
}

const known = (text: string) => text.trim().toLowerCase()

/** A new line that was emptied is no longer the idea that it came from: what is written there next is something else. */
export const withPart = (line: StepDraft, part: Partial<StepDraft>): StepDraft => ({
  ...line,
  ...part,
  ...(line.isNew && part.body?.trim() === '' && { teamTaskId: null, carriedFrom: null }),
})

/** The ideas that no line says yet. */
export const ideasLeft = (ideas: readonly WeekIdea[], lines: readonly StepDraft[]): WeekIdea[] =>
  ideas.filter(({ body }) => !lines.some((line) => known(line.body) === known(body)))

/** Takes an idea into the empty line, or into one of its own. */
export function withIdea(lines: StepDraft[], steps: readonly WeekStep[], idea: WeekIdea, today: string): StepDraft[] {
  const { day, teamTaskId, carriedFrom } = idea
  const fields = { body: cutText(idea.body, STEP_MAX), day, teamTaskId, carriedFrom }
  const free = lines.find(isBlank)
  if (free) return lines.map((line) => (line === free ? { ...line, ...fields } : line))
  return hasRoom(lines, steps) ? [...lines, nextLine(lines, steps, today, fields)] : lines
}

export const hasWords = ({ body }: StepDraft): boolean => cleanBody(body) !== ''
