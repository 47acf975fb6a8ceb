import type { DayKind } from '@/core/day/day-lines'
import type { MoodFamily } from '@/core/places'
import { FAITH_ENABLED } from '@/core/switches'
import { PrayerRow } from './prayers/prayer-row'
import { RamadanStrip } from './ramadan/ramadan-strip'

type Today = { uid: string; date: string; family: MoodFamily | null }

/**
 * What belongs to a person's faith on a day: their prayers, and their Ramadan. One hard mood is enough for the evening's own
 * page to ask something light, so it is here.
 */
export function FaithToday({ uid, date, family }: Today) {
  if (!FAITH_ENABLED) return null
  return (
    <>
      <PrayerRow key={date} uid={uid} date={date} />
      <RamadanStrip uid={uid} date={date} heavy={family?.startsWith('unpleasant') ?? false} />
    </>
  )
}

type OfDay = Today & { hidden: DayKind[] | null }

export function FaithOfDay({ uid, date, family, hidden }: OfDay) {
  if (!hidden || hidden.includes('faith')) return null
  return <FaithToday uid={uid} date={date} family={family} />
}
