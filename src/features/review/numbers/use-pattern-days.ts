import { useLoad } from '@/core/data/use-load'
import { loadPatternDays } from './pattern-store'

/** Both cards ask under the same key, and share the answer. */
export const usePatternDays = (uid: string, today: string) =>
  useLoad(
    uid ? `patterns:${uid}:${today}` : null,
    () => loadPatternDays(uid, today),
    ['journal_entries', 'mood_checkins', 'water_logs'],
    'patterns',
  )
