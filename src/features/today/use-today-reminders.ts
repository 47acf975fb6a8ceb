import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { whenAtRest } from '@/core/data/at-rest'
import { newestCheckin } from '@/features/moods/mood-signal-rules'
import type { TodayData } from './use-today-data'

/**
 * Each visit lays the evening's nudge and the writing reminder anew, from what the screen shows once it is at rest. Their
 * code comes then too.
 */
export function useTodayReminders(uid: string, data: TodayData) {
  const inView = useIsFocused()
  const lay = useEffectEvent((isHere: () => boolean) => {
    layReminders(uid, data, isHere).catch(() => {})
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

async function layReminders(uid: string, data: TodayData, isHere: () => boolean): Promise<void> {
  await layEveningNudge(uid, data, isHere).catch(() => {})
  const { rollDailyReminder } = await import('@/features/notifications/writing-reminder')
  await rollDailyReminder()
}

/** The newest mood counts, whether it was said on a page or in a check-in. */
async function layEveningNudge(uid: string, { habits, moods }: TodayData, isHere: () => boolean): Promise<void> {
  const growth = habits.fresh && habits.data
  if (!growth) return
  const [{ buildGrowthPulse }, { renewEveningNudge }] = await Promise.all([
    import('@/features/today/evening/pulse-store'),
    import('@/features/today/evening/evening-nudge'),
  ])
  await renewEveningNudge(async () => {
    const pulse = await buildGrowthPulse(uid, { ...growth, habitsLoaded: true })
    if (!pulse || !isHere()) return null
    const newest = newestCheckin(moods.checkins ?? [])
    const isNewer = newest && (!pulse.moodLoggedAt || Date.parse(newest.at) > Date.parse(pulse.moodLoggedAt))
    return isNewer ? { ...pulse, recentMood: newest.mood, moodLoggedAt: newest.at } : pulse
  })
}
