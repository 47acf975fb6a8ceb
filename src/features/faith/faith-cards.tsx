import type { DayKind } from '@/core/day/day-lines'
import type { MoodFamily } from '@/core/places'
import { FAITH_ENABLED } from '@/core/switches'
import { PrayerRow } from './prayers/prayer-row'
import { RamadanStrip } from './ramadan/ramadan-strip'

type Today = { uid: string; date: string; heavy: boolean }

/** What belongs to a person's faith on a day: their prayers, and their Ramadan. */
export function FaithToday({ uid, date, heavy }: Today) {
  if (!FAITH_ENABLED) return null
  return (
    <>
      <PrayerRow key={date} uid={uid} date={date} />
      <RamadanStrip uid={uid} date={date} heavy={heavy} />
    </>
  )
}

type OfDay = { uid: string; date: string; family: MoodFamily | null; hidden: DayKind[] | null }

export function FaithOfDay({ uid, date, family, hidden }: OfDay) {
  if (!hidden || hidden.includes('faith')) return null
  return <FaithToday uid={uid} date={date} heavy={family?.startsWith('unpleasant') ?? false} />
}
