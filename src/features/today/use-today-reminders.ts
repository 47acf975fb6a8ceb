import { useCallback } from 'react'
import { useVisit } from '@/core/use-visit'
import { aDayAgo, checkinsSince } from './checkin-store'

/**
 * Each visit lays the evening's nudge and the writing reminder anew, once the screen has what it shows. Their code comes
 * then too.
 */
export function useTodayReminders(uid: string, ready: boolean) {
  useVisit(
    useCallback(() => {
      if (!uid || !ready) return
      let here = true
      layEveningNudge(uid, () => here)
        .catch(() => {})
        .then(() => import('@/features/notifications/writing-reminder'))
        .then((reminder) => reminder.rollDailyReminder())
        .catch(() => {})
      return () => {
        here = false
      }
    }, [uid, ready]),
  )
}

/** The newest mood counts, whether it was said on a page or in a check-in. */
async function layEveningNudge(uid: string, isHere: () => boolean): Promise<void> {
  const [{ buildGrowthPulse }, { scheduleAccountability }] = await Promise.all([
    import('@/features/notifications/evening/pulse-store'),
    import('@/features/notifications/evening/evening-nudge'),
  ])
  const [pulse, { rows }] = await Promise.all([buildGrowthPulse(uid), checkinsSince(uid, aDayAgo())])
  if (!pulse || !isHere()) return
  const [newest] = rows
  const isNewer = newest && (!pulse.moodLoggedAt || Date.parse(newest.at) > Date.parse(pulse.moodLoggedAt))
  await scheduleAccountability(isNewer ? { ...pulse, recentMood: newest.mood, moodLoggedAt: newest.at } : pulse)
}
