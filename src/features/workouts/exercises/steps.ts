import { getJson } from '@/core/data/outside'
import { store } from '@/platform/store'
import { CATALOGUE_STEPS } from './catalogue-steps'
import { cleanText, stepsUrl } from './library'

// How an exercise is done. The catalogue's steps are the app's own; those of all others are loaded once and kept.

const keyOf = (id: string) => `exercise-steps:v2:${id}`
const WITHIN = 10_000

const ofThisRun = new Map<string, string[]>()

/** Whether the app tells in its own words how an exercise is done. */
export const hasOwnSteps = (id: string): boolean => Object.hasOwn(CATALOGUE_STEPS, id)

/** The steps that are there without waiting. */
export const bundledSteps = (id: string): string[] | null => CATALOGUE_STEPS[id] ?? ofThisRun.get(id) ?? null

/** The steps of an exercise, or null without a network. */
export async function loadSteps(id: string): Promise<string[] | null> {
  const known = bundledSteps(id) ?? (await keptSteps(id))
  if (known) {
    ofThisRun.set(id, known)
    return known
  }
  const file = (await getJson(stepsUrl(id), { within: WITHIN, withName: false })) as { instructions?: unknown } | null
  const steps = Array.isArray(file?.instructions)
    ? file.instructions.filter((step) => typeof step === 'string' && step.trim() !== '').map(cleanText)
    : []
  if (steps.length === 0) return null
  ofThisRun.set(id, steps)
  store.set(keyOf(id), JSON.stringify(steps)).catch(() => {})
  return steps
}

async function keptSteps(id: string): Promise<string[] | null> {
  try {
    const kept: unknown = JSON.parse((await store.get(keyOf(id))) ?? 'null')
    return Array.isArray(kept) && kept.every((step) => typeof step === 'string') ? kept : null
  } catch {
    return null
  }
}
