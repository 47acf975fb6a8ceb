import { type Answer, type Failed, failed } from '@/core/data/answer'
import { parseNumber } from '@/core/numbers'
import { loadProfile } from '@/features/health/body-store'
import type { ActivityKind } from '@/features/health/exercise-types'
import { heavyDay } from '@/features/health/heavy-day'
import { clearManual, loadStored, saveMetric } from '@/features/health/metrics-store'
import { loadWater } from '@/features/health/water-store'
import { type AgainWorkout, loadAgain } from '@/features/workouts/quick-log'
import type { Saved } from './use-add-saves'

/** What the last times offer again. */
export type Recent = { workouts: AgainWorkout[]; lastKind: ActivityKind | null }

export type Body = {
  /** How much a glass holds; null when water can't be logged now. */
  glassMl: number | null
  /** Null: it can't be told. */
  heavy: boolean | null
}

export const loadRecent = async (uid: string): Promise<Recent | Failed> => (await loadAgain(uid)) ?? failed('offline')

/** Whatever can't be read is left out. */
export async function loadBody(uid: string, today: string): Promise<Body> {
  const [water, { profile, failed: unknown }, heavy] = await Promise.all([
    loadWater(uid, today),
    loadProfile(uid),
    heavyDay(uid),
  ])
  return {
    glassMl: water.available && !water.failed && !unknown ? profile.glassMl : null,
    heavy,
  }
}

/** Kilograms as somebody typed them, to one decimal; null for pounds and what is no weight. */
export function parseWeight(text: string): number | null {
  const kg = parseNumber(text)
  return kg !== null && kg >= 20 && kg <= 400 ? Math.round(kg * 10) / 10 : null
}

/** What stood there before a try without an answer, which may have arrived. */
const beforeTries = new Map<string, number | null>()

/** Saves the day's weight. It can be taken back when the one before it is known. */
export async function saveWeight(uid: string, today: string, kg: number): Promise<Answer<Saved>> {
  const tried = `${uid} ${today}`
  const { days, ok } = await loadStored(uid, today, today)
  const stands = days.get(today)?.weight?.manual ?? null
  const before = beforeTries.has(tried) ? (beforeTries.get(tried) ?? null) : stands
  const saved = answerOf('save weight', await saveMetric(uid, today, 'weight', kg, 'manual'))
  if (saved.state !== 'ready') {
    if (ok) beforeTries.set(tried, before)
    return saved
  }
  beforeTries.delete(tried)
  const undo = async () => {
    const now = await loadStored(uid, today, today)
    if (!now.ok) return failed('offline')
    // Run once more for a lost answer, it leaves what was typed since.
    if ((now.days.get(today)?.weight?.manual ?? null) !== kg) return { state: 'ready', value: null } as const
    return answerOf(
      'undo weight',
      await (before === null ? clearManual(uid, today, 'weight') : saveMetric(uid, today, 'weight', before, 'manual')),
    )
  }
  return { state: 'ready', value: { text: `Today's weight, ${kg} kg, saved.`, undo: ok ? undo : null } }
}

/** The day's numbers say only what went wrong. */
function answerOf(what: string, problem: string | null): Answer<null> {
  if (problem === null) return { state: 'ready', value: null }
  console.info(`[quick] ${what} failed`, problem)
  return failed('offline', problem)
}
