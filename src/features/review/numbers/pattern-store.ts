import { backend } from '@/core/data/backend'
import { shiftDay } from '@/core/days'
import { grouped } from '@/core/grouped'
import { loadNumbersAndGlasses } from '@/features/health/water-store'
import { checkinsBetween } from '@/features/moods/checkin-store'
import { moodValence } from '@/features/moods/mood-rules'
import { dayScore, PATTERN_WINDOW_DAYS, type PatternDay } from './pattern-rules'

export type PatternDays = {
  days: PatternDay[]
  /** The day on which they were loaded, if it reads rough: patterns can wait then. The phone's copy may be of an earlier one. */
  heavyOn: string | null
}

/** The last ninety days. Throws when they can't be read whole. */
export async function loadPatternDays(uid: string, today: string): Promise<PatternDays> {
  const first = shiftDay(today, 1 - PATTERN_WINDOW_DAYS)
  const [pages, checkins, numbers] = await Promise.all([
    backend.from('journal_entries').select('date, mood').eq('user_id', uid).gte('date', first).lte('date', today),
    checkinsBetween(uid, first, today),
    loadNumbersAndGlasses(uid, first, today),
  ])
  if (pages.error || checkins.error || numbers.error) throw new Error('The days could not be read')

  const moods = new Map(pages.data.map(({ date, mood }) => [date, mood]))
  const values = new Map(numbers.rows.map((row) => [row.date, row]))
  const byDay = grouped(checkins.rows, ({ local_date }) => local_date)
  const days = [...new Set([...moods.keys(), ...byDay.keys(), ...values.keys()])].map((date) => {
    const felt = byDay.get(date) ?? []
    const row = values.get(date)
    return {
      date,
      hasPage: moods.has(date),
      checkins: felt.length,
      score: dayScore([moods.get(date), ...felt.map(({ mood }) => mood)]),
      sleepHrs: row?.sleep_hrs ?? null,
      waterLitres: row?.water_litres ?? null,
      friendsHrs: row?.friends_hrs ?? null,
      chillScreenHrs: row?.screen_chill_hrs ?? null,
      tags: felt.flatMap(({ tags }) => tags ?? []),
    }
  })
  const now = [moods.get(today), ...(byDay.get(today) ?? []).map(({ mood }) => mood)]
  return { days, heavyOn: now.some((mood) => moodValence(mood) === 'rough') ? today : null }
}
