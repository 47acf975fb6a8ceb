import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { onAppState } from '@/platform/app-state'
import { keepAwake } from '@/platform/awake'
import { bump } from '@/ui/haptics'
import { restLeft } from '../log/rest-rules'

/** A timer may come a moment before its time. */
const SLACK_MS = 20

/**
 * Whether a rest runs. The screen stays on meanwhile, and a buzz tells its end; not that of a rest which was over before
 * anybody looked here.
 */
export function useResting(startedAt: number | null, target: number): boolean {
  const endsAt = startedAt === null ? null : startedAt + target * 1000
  const subscribe = useCallback(
    (tell: () => void) => {
      if (endsAt === null) return () => {}
      const timer = setTimeout(tell, Math.max(0, endsAt - Date.now() + SLACK_MS))
      // A phone asleep stops its timers.
      const stop = onAppState((state) => state === 'active' && tell())
      return () => {
        clearTimeout(timer)
        stop()
      }
    },
    [endsAt],
  )
  const runs = () => startedAt !== null && restLeft(startedAt, target, Date.now()) > 0
  const resting = useSyncExternalStore(subscribe, runs, runs)

  useEffect(() => (resting ? keepAwake() : undefined), [resting])

  const [openedAt] = useState(Date.now)
  const told = useRef<number | null>(null)
  useEffect(() => {
    if (resting || endsAt === null || told.current === startedAt) return
    told.current = startedAt
    if (endsAt > openedAt) bump()
  }, [resting, endsAt, startedAt, openedAt])
  return resting
}
