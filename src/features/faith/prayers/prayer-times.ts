import {
  CalculationMethod,
  type CalculationParameters,
  Coordinates,
  HighLatitudeRule,
  Madhab,
  PrayerTimes,
} from 'adhan'
import { DAY_MS, parseDay, shiftDay } from '@/core/days'
import { localIn } from '@/core/zone-clock'
import {
  clampOffsets,
  defaultsFor,
  isMethod,
  isPlace,
  type Method,
  type Offsets,
  type Place,
  PRAYER_LABEL,
  PRAYERS,
  type Prayer,
  type Rules,
  roundCoordinate,
} from '../faith-keys'
import { isFriday } from '../islamic-dates'
import { cityByKey } from './prayer-cities'

const METHOD: Record<Method, () => CalculationParameters> = {
  karachi: CalculationMethod.Karachi,
  moonsighting: CalculationMethod.MoonsightingCommittee,
  mwl: CalculationMethod.MuslimWorldLeague,
  ummalqura: CalculationMethod.UmmAlQura,
  dubai: CalculationMethod.Dubai,
  kuwait: CalculationMethod.Kuwait,
  qatar: CalculationMethod.Qatar,
}

/** In Ramadan, Makkah's table holds Isha back by half an hour. */
const RAMADAN_ISHA_EXTRA = 30

export type PlaceSettings = {
  cityKey: string | null
  cityLat: number | null
  cityLon: number | null
  cityTz: string | null
}
export type TimeSettings = Rules & { offsets: Offsets; inRamadan: boolean }

export function placeOf({ cityKey, cityLat, cityLon, cityTz }: PlaceSettings): Place | null {
  const city = cityByKey(cityKey)
  if (city) return city
  if (cityLat === null || cityLon === null || !isPlace(cityLat, cityLon)) return null
  const [lat, lon] = [roundCoordinate(cityLat), roundCoordinate(cityLon)]
  return { key: null, name: `${lat}, ${lon}`, country: null, lat, lon, tz: cityTz }
}

type Chosen = { method: string | null; hanafiAsr: boolean | null; offsets: Offsets }

/** What somebody chose; until then, what is usual where they are, also after they have moved. */
export function timeSettings(place: Place, chosen: Chosen, inRamadan = false): TimeSettings {
  const { method, hanafiAsr } = chosen
  const rules = isMethod(method) ? { method, hanafiAsr: !!hanafiAsr } : defaultsFor(place.country)
  return { ...rules, offsets: clampOffsets(chosen.offsets), inRamadan }
}

export type DayTimes = { date: string; tz: string | null; sunrise: Date; times: Record<Prayer, Date> }

/** From here to the poles nights may be too short for twilight, and their prayers keep to a seventh of them. */
const SHORT_NIGHTS = 48
const HALF_YEAR = 183

/** A day's five moments, worked out on the phone; null where the sun gives none. */
export function prayerTimes(date: string, place: Place | null, settings: TimeSettings): DayTimes | null {
  if (!place || !isPlace(place.lat, place.lon) || !parseDay(date)) return null
  const { method, hanafiAsr, offsets, inRamadan } = settings
  const rules = METHOD[method]()
  const isShort = Math.abs(place.lat) > SHORT_NIGHTS
  rules.madhab = hanafiAsr ? Madhab.Hanafi : Madhab.Shafi
  rules.highLatitudeRule = isShort ? HighLatitudeRule.SeventhOfTheNight : HighLatitudeRule.MiddleOfTheNight
  const sun = sunOn(date, place, rules)
  if (!sun) return null
  const times = Object.fromEntries(
    PRAYERS.map((prayer) => {
      const extra = prayer === 'isha' && method === 'ummalqura' && inRamadan ? RAMADAN_ISHA_EXTRA : 0
      return [prayer, new Date(sun[prayer].getTime() + ((offsets[prayer] ?? 0) + extra) * 60_000)]
    }),
  )
  return { date, tz: place.tz, sunrise: sun.sunrise, times: times as Record<Prayer, Date> }
}

type Sun = Record<Prayer | 'sunrise', Date>
const IN_ORDER = ['fajr', 'sunrise', 'dhuhr', 'asr', 'maghrib', 'isha'] as const

/** The sun goes by Greenwich's days: where a place's clocks are more than half a day ahead, its noon is the next day's. */
function sunOn(date: string, place: Place, rules: CalculationParameters): Sun | null {
  const isThatDay = (sun: Sun | null) =>
    sun !== null && localIn(place.tz, sun.dhuhr.getTime()).getUTCDate() === Number(date.slice(8))
  const sun = nearestSun(date, place, rules)
  if (!sun || isThatDay(sun)) return sun
  return [-1, 1].map((days) => nearestSun(shiftDay(date, days), place, rules)).find(isThatDay) ?? sun
}

/** Where the sun doesn't set or rise, or hardly, the nearest day holds on which the prayers follow one another. */
function nearestSun(date: string, { lat, lon }: Place, rules: CalculationParameters): Sun | null {
  const at = new Coordinates(lat, lon)
  for (let step = 0; step <= 2 * HALF_YEAR; step += 1) {
    // 0, -1, 1, -2, 2 …
    const away = step % 2 ? -(step + 1) / 2 : step / 2
    const found = new PrayerTimes(at, new Date(`${shiftDay(date, away)}T12:00:00`), rules)
    const moments = IN_ORDER.map((name) => found[name].getTime() - away * DAY_MS)
    const nextFajr = (moments[0] ?? 0) + DAY_MS
    if (!moments.every((moment, place) => moment < (moments[place + 1] ?? nextFajr))) continue
    return Object.fromEntries(IN_ORDER.map((name, place) => [name, new Date(moments[place] ?? 0)])) as Sun
  }
  return null
}

/** "5:07" */
export function timeIn(at: Date, tz: string | null): string {
  const local = localIn(tz, at.getTime())
  return `${local.getUTCHours() % 12 || 12}:${String(local.getUTCMinutes()).padStart(2, '0')}`
}

export const prayerLabel = (prayer: Prayer, date: string, jumuah = true): string =>
  jumuah && prayer === 'dhuhr' && isFriday(date) ? "Jumu'ah" : PRAYER_LABEL[prayer]

/** What a day says of its marks: "Prayed Fajr, Jumu'ah and Asr". */
export function prayedLine(prayed: readonly string[], date: string, jumuah = true): string | null {
  const labels = PRAYERS.filter((prayer) => prayed.includes(prayer)).map((prayer) => prayerLabel(prayer, date, jumuah))
  if (labels.length === PRAYERS.length) return 'Prayed all five'
  const last = labels.pop()
  if (!last) return null
  return labels.length === 0 ? `Prayed ${last}` : `Prayed ${labels.join(', ')} and ${last}`
}
