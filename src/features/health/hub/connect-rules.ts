import type { HealthType } from '@/platform/health'
import { HC_TYPES } from '../health-connect'

const WORDS: Record<HealthType, string> = {
  Steps: 'steps',
  SleepSession: 'sleep',
  HeartRate: 'heart rate',
  RestingHeartRate: 'resting heart rate',
  Weight: 'weight',
  ExerciseSession: 'workouts',
  Distance: 'distance',
}

/** "steps", "steps and sleep", "steps, sleep and weight". */
export function listOf(types: HealthType[]): string {
  const words = types.map((type) => WORDS[type])
  const last = words.pop() ?? ''
  return words.length === 0 ? last : `${words.join(', ')} and ${last}`
}

export const withoutDistance = (types: HealthType[]): HealthType[] => types.filter((type) => type !== 'Distance')

/** Says which kinds this install can't ask for; null when it can ask for all. */
export function installSentence(declared: HealthType[]): string | null {
  const missing = withoutDistance(HC_TYPES.filter((type) => !declared.includes(type)))
  if (missing.length === 0) return null
  const words = listOf(missing)
  return `${words.charAt(0).toUpperCase()}${words.slice(1)} from Health Connect come with the next Wendlow install.`
}
