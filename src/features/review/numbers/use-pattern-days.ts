import { useMemo } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useOutbox } from '@/core/data/use-outbox'
import { loadPatternDays } from './pattern-store'
import { withWaiting } from './waiting-days'

/** Both cards ask under the same key, and share the answer. What waits on this phone is laid over its copy. */
export function usePatternDays(uid: string, today: string) {
  const load = useLoad(
    uid ? `patterns:${uid}:${today}` : null,
    () => loadPatternDays(uid, today),
    ['journal_entries', 'mood_checkins', 'water_logs'],
    'patterns',
  )
  const { items } = useOutbox(uid)
  const { data } = load
  const isCopy = !load.fresh || load.failed
  const shown = useMemo(() => (data && isCopy ? withWaiting(data, items, today) : data), [data, isCopy, items, today])
  return { ...load, data: shown }
}
