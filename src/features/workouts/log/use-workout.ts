import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useVisit } from '@/core/use-visit'
import { onAppState } from '@/platform/app-state'
import { type WorkoutLog, workoutOf } from './workout-log'
import type { Workout } from './workout-state'

/** The workout that is being logged, and what can be done with it. */
export function useWorkout(): [workout: Workout, log: WorkoutLog] {
  const uid = useUserId()
  const [log, setLog] = useState(() => workoutOf(uid))
  if (log.uid !== uid) setLog(workoutOf(uid))
  const workout = useSyncExternalStore(log.subscribe, log.state, log.state)
  useEffect(() => void log.open(), [log])
  useEffect(() => onAppState((now) => void (now === 'active' && log.catchUp())), [log])
  useVisit(useCallback(() => log.visit(), [log]))
  // What was looked for without a connection comes with it.
  const isMissed = workout.entries.some(({ history }) => history === null)
  useLoad(isMissed ? `workout missed:${uid}` : null, log.retryMissed)
  return [workout, log]
}
