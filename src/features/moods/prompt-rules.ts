import type { MoodFamily } from './mood-rules'
import { DEFAULT_PROMPTS, HEAVY_PROMPT, PROMPTS, type PromptSlot } from './prompts'

export const isUnpleasant = (family: MoodFamily | null): boolean =>
  family === 'unpleasant_high' || family === 'unpleasant_low'

export function slotOf(hour: number): PromptSlot {
  if (hour < 12) return 'morning'
  return hour < 17 ? 'any' : 'evening'
}

export const promptsFor = (family: MoodFamily | null, hour: number): string[] =>
  family && family !== 'neutral' ? PROMPTS[family][slotOf(hour)] : DEFAULT_PROMPTS

/** The day's writing prompt; each step of `offset` gives another one of its list. */
export function pickPrompt(family: MoodFamily | null, date: Date, offset = 0, heavy = false): string {
  if (heavy) return HEAVY_PROMPT
  const prompts = promptsFor(family, date.getHours())
  return prompts[(date.getDate() + offset) % prompts.length] ?? HEAVY_PROMPT
}
