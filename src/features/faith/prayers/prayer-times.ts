import {
  CalculationMethod,
  type CalculationParameters,
  Coordinates,
  HighLatitudeRule,
  Madhab,
  PolarCircleResolution,
  PrayerTimes,
} from 'adhan'
import { parseDay } from '@/core/days'
import {
  clampOffsets,
  defaultsFor,
  isHighLatitude,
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

type Chosen = { method: string | null; hanafiAsr: boolean | null; highLat: string | null; offsets: Offsets }

/** What somebody chose; until then, what is usual where they are, also after they have moved. */
export function timeSettings(place: Place, chosen: Chosen, inRamadan = false): TimeSettings {
  const { method, hanafiAsr, highLat } = chosen
  const rules = isMethod(method)
    ? { method, hanafiAsr: !!hanafiAsr, highLat: isHighLatitude(highLat) ? highLat : null }
    : defaultsFor(place.country)
  return { ...rules, offsets: clampOffsets(chosen.offsets), inRamadan }
}

export type DayTimes = { date: string; tz: string | null; sunrise: Date; times: Record<Prayer, Date> }

/** A day's five moments, worked out on the phone; null where the sun gives none. */
export function prayerTimes(date: string, place: Place | null, settings: TimeSettings): DayTimes | null {
  if (!place || !isPlace(place.lat, place.lon) || !parseDay(date)) return null
  const { method, hanafiAsr, highLat, offsets, inRamadan } = settings
  const rules = METHOD[method]()
  const at = new Coordinates(place.lat, place.lon)
  rules.madhab = hanafiAsr ? Madhab.Hanafi : Madhab.Shafi
  rules.polarCircleResolution = PolarCircleResolution.AqrabYaum
  if (highLat) {
    rules.highLatitudeRule = {
      recommended: HighLatitudeRule.recommended(at),
      middle: HighLatitudeRule.MiddleOfTheNight,
      seventh: HighLatitudeRule.SeventhOfTheNight,
      twilight: HighLatitudeRule.TwilightAngle,
    }[highLat]
  }
  for (const prayer of PRAYERS) rules.adjustments[prayer] = offsets[prayer] ?? 0
  if (method === 'ummalqura' && inRamadan) rules.adjustments.isha += RAMADAN_ISHA_EXTRA
  const { fajr, sunrise, dhuhr, asr, maghrib, isha } = new PrayerTimes(at, new Date(`${date}T12:00:00`), rules)
  const times = { fajr, dhuhr, asr, maghrib, isha }
  return PRAYERS.some((prayer) => Number.isNaN(times[prayer].getTime())) ? null : { date, tz: place.tz, sunrise, times }
}

const clocks = new Map<string, Intl.DateTimeFormat | null>()

/** Null for a zone that the phone doesn't know. */
function clockOf(tz: string): Intl.DateTimeFormat | null {
  const known = clocks.get(tz)
  if (known !== undefined) return known
  let clock: Intl.DateTimeFormat | null = null
  try {
    clock = new Intl.DateTimeFormat('en-GB', { timeZone: tz, hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })
  } catch {}
  clocks.set(tz, clock)
  return clock
}

/** "5:07", by the clocks of the place. */
export function timeIn(at: Date, tz: string | null): string {
  const [, there, minute] = /(\d+):(\d+)/.exec((tz && clockOf(tz)?.format(at)) || '') ?? []
  const hour = there === undefined ? at.getHours() : Number(there)
  return `${hour % 12 || 12}:${minute ?? String(at.getMinutes()).padStart(2, '0')}`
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
