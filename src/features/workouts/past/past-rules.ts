import { grouped } from '@/core/numbers'
import { formatMinutes } from '@/features/health/health-rules'
import { feelWord } from '@/features/health/tool-rules'
import { exerciseKey } from '../exercise-names'
import { bestSet, volumeKg, type WorkoutSet } from '../set-rules'

export type PastWorkout = {
  id: string
  local_date: string
  started_at: string | null
  label: string | null
  duration_s: number | null
  note: string | null
  intensity: number | null
  exercises: { id: string; name: string; sets: WorkoutSet[] }[]
  /** It was finished without a connection, and can't be changed before it is sent. */
  isWaiting?: true
  /** It is being saved at this moment: what can be done with it has its room already, and waits. */
  isComing?: boolean
}

/** "Push day · 50 min · 3,240 kg moved · Steady". */
export function workoutDetail(workout: PastWorkout, today: string): string {
  const { label, duration_s, exercises, intensity, local_date } = workout
  const volume = exercises.reduce((sum, { sets }) => sum + volumeKg(sets), 0)
  const parts = [
    label?.trim(),
    duration_s && formatMinutes(Math.max(1, duration_s / 60)),
    volume > 0 && `${grouped(volume)} kg moved`,
    // Today's can still be said, right below.
    local_date !== today && feelWord(intensity),
  ]
  return parts.filter(Boolean).join(' · ')
}

export type BestLift = { name: string; count: number; best: WorkoutSet; date: string }

const MOST = 6

/** The best set of each exercise, those done most often first. */
export function bestLifts(newestFirst: PastWorkout[]): BestLift[] {
  const lifts = new Map<string, Omit<BestLift, 'best'> & { best: WorkoutSet | null }>()
  for (const { local_date: date, exercises } of newestFirst) {
    for (const { name, sets } of exercises) {
      const key = exerciseKey(name)
      if (!key) continue
      const before = lifts.get(key) ?? { name, count: 0, best: null, date }
      // Of equal ones the earlier stays, which is the newer day's.
      const best = bestSet([before.best, bestSet(sets)].filter((set) => set !== null))
      const isNew = best !== before.best
      lifts.set(key, { ...before, count: before.count + 1, best, date: isNew ? date : before.date })
    }
  }
  return [...lifts.values()]
    .flatMap(({ best, ...lift }) => (best ? [{ ...lift, best }] : []))
    .sort((a, b) => b.count - a.count)
    .slice(0, MOST)
}
