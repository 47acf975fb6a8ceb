import { within } from '@/core/cut-text'
import type { HabitEffect } from '../answer-step'

/** What an answer did to the step's habit. */
export function habitEffectLine({ kind }: HabitEffect, habit: string | null, isToday: boolean): string {
  const when = isToday ? 'today' : 'that day'
  const name = habit ?? 'that habit'
  const Name = within(habit ?? 'That habit')
  const lines: Record<HabitEffect['kind'], string> = {
    kept: `Also kept ${name} for ${when}.`,
    already: `${Name} was already kept ${when}.`,
    set_aside: `${Name} was set aside ${when}, so it was left as it is.`,
    undone: `Took back the tick on ${name}.`,
    failed: `Couldn't update ${name}. You can tick it on Habits.`,
    undo_failed: `Couldn't take back the tick on ${name}, so this step stays as it was. Try again.`,
    past_day: `${Name} was left as it is: habit rules only tick on the day itself.`,
  }
  return lines[kind]
}

type HabitOfStep = {
  name: string | null
  /** What stands in its row of that day; undefined while that isn't known. */
  status: string | null | undefined
}

/** Stands under a step that is linked with a habit. */
export function habitRuleLine({ name: known, status }: HabitOfStep, done: boolean, isToday: boolean): string {
  const name = known ?? 'a habit'
  if (!done || status === undefined) return `Also keeps ${name}`
  if (status === 'done') return `Kept ${name}`
  return `${within(name)} ${status === 'skipped' ? 'set aside' : 'not ticked'} ${isToday ? 'today' : 'that day'}`
}
