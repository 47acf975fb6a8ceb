import { isoDay, shiftDay } from '@/core/days'
import { FAITH_ENABLED } from '@/core/switches'
import { inQuietHours } from '@/features/notifications/nudge-rules'
import { layNudges, loadQuietHours, moveNudges, type NudgeWish } from '@/features/notifications/nudges'
import { PRAYERS } from '../faith-keys'
import { type Faith, loadFaith } from '../faith-store'
import { fastDayOn } from '../ramadan/ramadan-rules'
import { placeOf, prayerLabel, prayerTimes, timeIn, timeSettings } from './prayer-times'

const DAYS = 7
const KEYS = 'faith:prayer:'

/** Reminds at the prayers that the person chose, today and through the week. */
export const layPrayerReminders = (uid: string): Promise<unknown> =>
  layNudges(KEYS, async () => {
    if (!FAITH_ENABLED || !uid) return []
    const quiet = await loadQuietHours()
    // Those hold also while nothing can be read. Whether Fajr may pass them isn't known then.
    await moveNudges(KEYS, (at, key) =>
      inQuietHours(at.getHours(), quiet) && !key.startsWith(`${KEYS}fajr`) ? null : at,
    )
    const faith = await loadFaith(uid)
    if (faith.state === 'missing') return []
    if (faith.state !== 'ready') return null
    return remindersOf(faith.value, quiet)
  })

export function remindersOf(
  { settings, years }: Faith,
  quiet: Parameters<typeof inQuietHours>[1],
  now = new Date(),
): NudgeWish[] {
  const place = settings.prayerOn && settings.remind.length > 0 ? placeOf(settings) : null
  if (!place) return []
  // In a city west of the phone it may still be yesterday.
  return Array.from({ length: DAYS + 1 }, (_, later) => shiftDay(isoDay(now), later - 1)).flatMap((date) => {
    const inRamadan = years.some((year) => fastDayOn(year, date) !== null)
    const day = prayerTimes(date, place, timeSettings(place, settings, inRamadan))
    return PRAYERS.filter((prayer) => day && settings.remind.includes(prayer)).flatMap((prayer): NudgeWish[] => {
      const at = day?.times[prayer]
      if (!at || at <= now) return []
      // Quiet hours are those of the phone, wherever the city lies.
      if (inQuietHours(at.getHours(), quiet) && !(prayer === 'fajr' && settings.fajrInQuiet)) return []
      const title = prayerLabel(prayer, date, settings.jumuahOn)
      const body = `${title} is at ${timeIn(at, place.tz)}`
      const content = { title, body, data: { url: `/day?date=${date}` } }
      return [{ kind: 'prayer', at, own: true, key: `${KEYS}${prayer}:${date}`, content }]
    })
  })
}
