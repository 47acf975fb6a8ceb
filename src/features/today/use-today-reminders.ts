import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { whenAtRest } from '@/core/at-rest'
import { newestCheckin } from './mood-signal-rules'
import type { TodayData } from './use-today-data'

/**
 * Each visit lays the evening's nudge and the writing reminder anew, from what the screen shows once it is at rest. Their
 * code comes then too.
 */
export function useTodayReminders(uid: string, data: TodayData) {
  const inView = useIsFocused()
  const lay = useEffectEvent((isHere: () => boolean) => {
    layEveningNudge(uid, data, isHere)
      .catch(() => {})
      .then(() => import('@/features/notifications/writing-reminder'))
      .then((reminder) => reminder.rollDailyReminder())
      .catch(() => {})
  })

  useEffect(() => {
    if (!inView || !uid) return
    let here = true
    const callOff = whenAtRest(() => lay(() => here))
    return () => {
      here = false
      callOff()
    }
  }, [inView, uid])
}

/** The newest mood counts, whether it was said on a page or in a check-in. */
async function layEveningNudge(uid: string, { habits, moods }: TodayData, isHere: () => boolean): Promise<void> {
  const growth = habits.fresh && habits.data
  if (!growth) return
  const [{ buildGrowthPulse }, { renewEveningNudge }] = await Promise.all([
    import('@/features/notifications/evening/pulse-store'),
    import('@/features/notifications/evening/evening-nudge'),
  ])
  await renewEveningNudge(async () => {
    const pulse = await buildGrowthPulse(uid, { ...growth, habitsLoaded: true })
    if (!pulse || !isHere()) return null
    const newest = newestCheckin(moods.checkins ?? [])
    const isNewer = newest && (!pulse.moodLoggedAt || Date.parse(newest.at) > Date.parse(pulse.moodLoggedAt))
    return isNewer ? { ...pulse, recentMood: newest.mood, moodLoggedAt: newest.at } : pulse
  })
}
