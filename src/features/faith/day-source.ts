import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { FAITH_ENABLED } from '@/core/switches'
import { COLUMNS, settingsOf, yearOf } from './faith-store'
import { prayedLine } from './prayers/prayer-times'
import { type Fasting, fastDayOn, nightOn, ramadanLine, ramadanOf } from './ramadan/ramadan-rules'

type Rows = {
  /** A person has one row, which comes by itself. */
  faith_settings?: Record<string, unknown> | null
  ramadan_years?: Parameters<typeof yearOf>[0][]
  prayer_log?: { prayer: string; state: string }[]
  ramadan_days?: { fasting: Fasting | null; taraweeh: boolean; quran_pages: number | null }[]
  ramadan_answers?: { written_on: string }[]
}

/** A day's prayers and its Ramadan, for the person alone. */
export default {
  key: 'faith',
  kind: 'faith',
  page: '/faith',
  isOff: !FAITH_ENABLED,
  rows: {
    faith_settings: { columns: Object.values(COLUMNS).join() },
    ramadan_years: { columns: 'hijri_year, first_fast_on, eid_on', order: 'hijri_year.desc' },
    prayer_log: { columns: 'prayer, state', where: (day) => [['on_date', 'eq', day]] },
    ramadan_days: { columns: 'fasting, taraweeh, quran_pages', where: (day) => [['on_date', 'eq', day]] },
    ramadan_answers: { columns: 'written_on', where: (day) => [['written_on', 'eq', day]] },
  },
  lines: (rows: Rows, date): DayItem[] => {
    const settings = settingsOf(rows.faith_settings ?? undefined)
    const prayed = (rows.prayer_log ?? []).filter(({ state }) => state === 'prayed').map(({ prayer }) => prayer)
    const prayers = settings.prayerOn ? prayedLine(prayed, date, settings.jumuahOn) : null
    const year = settings.ramadanOn ? ramadanOf((rows.ramadan_years ?? []).map(yearOf), date) : null
    const [day] = rows.ramadan_days ?? []
    const isFast = year && fastDayOn(year, date) !== null
    const ramadan =
      year && day
        ? ramadanLine({
            fasting: isFast ? day.fasting : null,
            taraweeh: day.taraweeh && nightOn(year, date) !== null,
            quranPages: isFast ? day.quran_pages : null,
          })
        : null
    const hasAnswer = settings.ramadanOn && (rows.ramadan_answers ?? []).length > 0
    const line = (id: string, emoji: string, text: string | null | false, href: string): DayItem[] =>
      text ? [{ id: `faith:${id}:${date}`, kind: 'faith', at: null, emoji, text, href }] : []
    return [
      ...line('prayer', '🕌', prayers, `/day?date=${date}`),
      ...line('ramadan', '🌙', ramadan, `/ramadan-night?date=${date}`),
      ...line('answer', '🌙', hasAnswer && 'Wrote a Ramadan answer', `/ramadan-night?date=${date}`),
    ]
  },
} satisfies DaySource
