import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useNow, useToday } from '@/core/day/use-today'
import { useAction } from '@/ui/screen-kit'
import { loadProfile } from '../body-store'
import { closeLongFast, loadFasts } from '../fasts-store'
import { heavyDay } from '../heavy-day'
import { loadOpenNight } from '../nights-store'

// What the small tools show. The hub and each tool's page ask under the same keys, and so begin with what is known.

/**
 * A night's or a fast's tap stands on the hub and on the tool's page: at work in both, as a second one would be refused. What was
 * said of it there is read, and goes when the hub is seen again.
 */
export const useTap = (uid: string, what: 'nights' | 'fasts') =>
  useAction({ form: `taps of ${what} of ${uid}`, shown: useIsFocused() })

export const useBodyProfile = (uid: string) =>
  useLoad(uid ? `body-profile:${uid}` : null, () => loadProfile(uid), ['body_profile'], 'body-profile')

export const useOpenNight = (uid: string) =>
  useLoad(uid ? `open-night:${uid}` : null, () => loadOpenNight(uid), ['sleep_logs'], 'open-night')

/** Whether today is heavy. Null where that can't be told, which is never taken for a no. */
export function useHeavyDay(uid: string) {
  const today = useToday()
  const load = async () => ({ heavy: await heavyDay(uid) })
  return useLoad(uid ? `heavy-day:${uid}:${today}` : null, load, ['mood_checkins', 'journal_entries'])
}

/** The answer of this visit alone: what was no heavy day in the morning may be one by now. */
export function useHeavyNow(uid: string) {
  const load = useHeavyDay(uid)
  return load.fresh ? load : { ...load, data: null }
}

/** The running fast and the past ones. One that was left running too long is ended here. */
export function useFasts(uid: string) {
  const load = useLoad(uid ? `fasts:${uid}` : null, () => loadFasts(uid), ['fasts'], 'fasts')
  const open = load.data?.open
  const now = useNow()
  useEffect(() => {
    if (open) void closeLongFast(open, now)
  }, [open, now])
  return load
}
