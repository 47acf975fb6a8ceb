/*
 * Gathers values for a day's numbers from Health Connect, the logged water and the day before, and
 * shapes them as chips with a label and texts to fill in. suggestNumbers starts the three sources
 * together and joins their lists; each source answers with an empty list when it has nothing.
 * Nothing is written here: the card decides which chips still help and puts their values into the
 * page.
 */
import { dayWindow, shiftDay } from '@/core/days'
import { DAY_NUMBER_KEYS, loadDayNumbersOn } from '@/features/health/day-numbers-store'
import { grantedTypes, hcStatus, readSleep, readWeights } from '@/features/health/health-connect'
import { loadWaterDays } from '@/features/health/water-store'
import type { TypedNumbers } from '../page-store'
import { hoursLabel, nightEndingOn, oneDecimal } from './number-rules'

/** Values that the app knows already, offered to the day's numbers as a chip. */
export type NumberSuggestion = { key: string; label: string; values: Partial<TypedNumbers> }

/** Sleep, weight, water and yesterday, each only when it has something. Without `weight` no weights are read. */
export async function suggestNumbers(
  userId: string,
  date: string,
  { weight }: { weight: boolean },
): Promise<NumberSuggestion[]> {
  // The order here is the order of the chips, whichever source answers first.
  const sources = [fromHealth(date, weight), fromGlasses(userId, date), fromYesterday(userId, date)]
  // Each source catches its own failure, so a broken one costs its own chips and not those of the
  // others.
  return (await Promise.all(sources.map((source) => source.catch(() => [])))).flat()
}

async function fromHealth(date: string, weight: boolean): Promise<NumberSuggestion[]> {
  // Permissions and readings are asked for only where Health Connect is available.
  if ((await hcStatus()) !== 'available') return []
  const granted = await grantedTypes()
  // Of an old page's day, not of all days since.
  const end = new Date(Math.min(Date.now(), Date.parse(dayWindow(date).to)))
  // A type without permission counts as no readings and is not asked for, so sleep still shows
  // where only weight is refused.
  const [sessions, weights] = await Promise.all([
    granted.has('SleepSession') ? readSleep(date, end) : [],
    weight && granted.has('Weight') ? readWeights(date, end) : [],
  ])
  const suggestions: NumberSuggestion[] = []
  const night = nightEndingOn(sessions, date)
  if (night) {
    suggestions.push({
      key: 'hc-sleep',
      label: `Use ${hoursLabel(night.hours)} sleep from Health Connect`,
      values: { sleep_hrs: String(night.hours), sleep_at: night.bed, wake_at: night.wake },
    })
  }
  const today = weights.filter((reading) => reading.date === date)
  if (today.length > 0) {
    // With several weighings on the day the last one counts; of two at the same time the first in
    // the list stays.
    const latest = today.reduce((best, reading) => (reading.time > best.time ? reading : best))
    const kilograms = String(oneDecimal(latest.value))
    const label = `Use ${kilograms} kg from Health Connect`
    suggestions.push({ key: 'hc-weight', label, values: { weight_kg: kilograms } })
  }
  return suggestions
}

async function fromGlasses(userId: string, date: string): Promise<NumberSuggestion[]> {
  // The day is both ends of the range, and a day without an entry counts as 0.
  const millilitres = (await loadWaterDays(userId, date, date)).byDate.get(date) ?? 0
  if (millilitres <= 0) return []
  // 1750 ml are 1.75 and show as 1.8 L.
  const litres = String(oneDecimal(millilitres / 1000))
  return [{ key: 'water', label: `Use ${litres} L from your glasses`, values: { water_litres: litres } }]
}

/** What tends to be alike from day to day. */
const HABITUAL = ['sleep_at', 'wake_at', 'screen_chill_hrs', 'screen_work_hrs', 'friends_hrs']

async function fromYesterday(userId: string, date: string): Promise<NumberSuggestion[]> {
  // A day without a row gives empty texts below, and so no chip.
  const { row } = await loadDayNumbersOn(userId, shiftDay(date, -1))
  const values: Partial<TypedNumbers> = {}
  for (const key of DAY_NUMBER_KEYS) {
    // A stored 0 becomes "0", which is not empty, so yesterday's zero hours are offered too.
    const value = HABITUAL.includes(key) ? String(row?.[key] ?? '') : ''
    // Times are cut to hours and minutes, "23:30:00" to "23:30"; amounts are cut after eight
    // characters.
    if (value) values[key] = value.slice(0, key.endsWith('_at') ? 5 : 8)
  }
  return Object.keys(values).length > 0 ? [{ key: 'yesterday', label: 'Same as yesterday', values }] : []
}
