import { shiftDay } from '@/core/days'
import { PRAYERS } from '../faith-keys'
import { cities, cityByKey, searchCities } from './prayer-cities'
import { placeOf, prayedLine, prayerTimes, timeIn, timeSettings } from './prayer-times'

const unchosen = { method: null, hanafiAsr: null, offsets: {} }
const nowhere = { cityKey: null, cityLat: null, cityLon: null, cityTz: null }

const minutes = (clock = '') => {
  const [hour = 0, minute = 0] = clock.split(':').map(Number)
  return (hour % 12) * 60 + minute
}

// As those who publish them printed them.
const printed: [city: string, date: string, times: string, hanafiAsr: boolean][] = [
  ['sa-makkah', '2016-01-05', '5:39 12:26 3:32 5:53 7:23', false],
  ['sa-makkah', '2016-07-08', '4:18 12:26 3:43 7:07 8:37', false],
  ['gb-london', '2016-01-01', '6:25 12:09 2:15 4:05 5:38', true],
  ['gb-london', '2016-06-01', '2:55 1:03 6:31 9:12 10:23', true],
  ['qa-doha', '2016-03-01', '4:41 11:46 3:07 5:37 7:07', false],
  ['qa-doha', '2016-10-01', '4:10 11:24 2:48 5:22 6:52', false],
]

test.each(printed)('%s on %s keeps to its printed table', (key, date, times, hanafiAsr) => {
  const place = cityByKey(key)
  if (!place) throw new Error(key)
  const day = prayerTimes(date, place, { ...timeSettings(place, unchosen), hanafiAsr: hanafiAsr })
  const off = times.split(' ').map((clock, at) => {
    const prayer = PRAYERS[at]
    return prayer && day ? Math.abs(minutes(timeIn(day.times[prayer], place.tz)) - minutes(clock)) : Number.NaN
  })
  expect(Math.max(...off)).toBeLessThanOrEqual(2)
})

test('who has chosen nothing keeps to what is usual where they are', () => {
  const rules = (key: string, chosen = {}) => {
    const place = placeOf({ ...nowhere, cityKey: key, cityLat: 1, cityLon: 1 })
    return place && timeSettings(place, { ...unchosen, ...chosen })
  }
  expect(rules('pk-karachi')).toMatchObject({ method: 'karachi', hanafiAsr: true })
  expect(rules('gb-london', { hanafiAsr: true })).toMatchObject({ method: 'moonsighting', hanafiAsr: false })
  expect(rules('gb-london', { method: 'mwl', offsets: { fajr: 12, isha: '2.5', witr: 3 } })).toMatchObject({
    method: 'mwl',
    offsets: { fajr: 10, isha: 3 },
  })
})

const clocksOf = (date: string, key: string, chosen = {}) => {
  const at = cityByKey(key)
  const day = at && prayerTimes(date, at, timeSettings(at, { ...unchosen, ...chosen }))
  return day && PRAYERS.map((prayer) => timeIn(day.times[prayer], day.tz)).join(' ')
}

test('rules that were chosen in Karachi leave London its short nights', () => {
  const karachi = { method: 'karachi', hanafiAsr: true }
  expect(clocksOf('2026-06-21', 'gb-london', karachi)).toBe('3:40 1:03 6:40 9:22 10:25')
})

const PLACES: [name: string, lat: number, lon: number, tz: string][] = [
  ['Tromsø', 69.65, 18.96, 'Europe/Oslo'],
  ['Longyearbyen', 78.22, 15.65, 'Arctic/Longyearbyen'],
  ['Apia', -13.83, -171.77, 'Pacific/Apia'],
  ['Chatham', -43.95, -176.55, 'Pacific/Chatham'],
  ['Adak', 51.88, -176.65, 'America/Adak'],
]
test.each(PLACES)('in %s the prayers of each day follow one another, with Zuhr on that day', (_name, lat, lon, tz) => {
  const place = placeOf({ cityKey: null, cityLat: lat, cityLon: lon, cityTz: tz })
  const wrong = Array.from({ length: 365 }, (_, days) => shiftDay('2026-01-01', days)).filter((date) => {
    const day = place && prayerTimes(date, place, timeSettings(place, unchosen))
    if (!day) return true
    const { fajr, dhuhr, asr, maghrib, isha } = day.times
    const moments = [fajr, day.sunrise, dhuhr, asr, maghrib, isha].map(Number)
    const isInOrder = moments.every((moment, at) => at === 0 || moment > (moments[at - 1] ?? 0))
    return !isInOrder || dhuhr.toLocaleDateString('sv', { timeZone: tz }) !== date
  })
  expect(wrong).toEqual([])
})

test('there are times where the sun never sets, and none without a place', () => {
  const north = placeOf({ ...nowhere, cityLat: 69.649, cityLon: 18.956 })
  expect(north?.name).toBe('69.65, 18.96')
  const settings = north && timeSettings(north, unchosen)
  if (!settings) throw new Error('no place')
  expect(prayerTimes('2026-06-21', north, settings)).not.toBeNull()
  expect(prayerTimes('2026-06-31', north, settings)).toBeNull()
  expect(placeOf({ ...nowhere, cityKey: 'xx-none' })).toBeNull()
  expect(placeOf({ ...nowhere, cityLat: 91, cityLon: 0 })).toBeNull()
})

test('in Ramadan Makkah prays Isha half an hour later', () => {
  const place = cityByKey('sa-makkah')
  const isha = (inRamadan: boolean) =>
    place && prayerTimes('2027-02-10', place, timeSettings(place, unchosen, inRamadan))?.times.isha.getTime()
  expect((isha(true) ?? 0) - (isha(false) ?? 0)).toBe(30 * 60_000)
})

const searches: [words: string, names: string][] = [
  ['kar', 'Karachi, Okara, Skardu, Ankara, Jakarta'],
  ['new', 'Newcastle upon Tyne, New York, Khanewal, Auckland'],
  ['stoke-on', 'Stoke-on-Trent'],
  ['Mirpur (AJK)', 'Mirpur (AJK)'],
  ['pk', ''],
]
test.each(searches)('"%s" finds %s', (words, names) => {
  expect(
    searchCities(words)
      .map(({ name }) => name)
      .join(', '),
  ).toBe(names)
})

test('every city has a key of its own and a zone that the phone knows', () => {
  expect(cities()).toHaveLength(167)
  expect(new Set(cities().map(({ key }) => key)).size).toBe(167)
  for (const { tz } of cities()) expect(() => new Intl.DateTimeFormat('en', { timeZone: tz })).not.toThrow()
})

const lines: [prayed: string[], date: string, line: string | null][] = [
  [[], '2026-12-24', null],
  [['isha', 'fajr', 'fajr', 'witr'], '2026-12-24', 'Prayed Fajr and Isha'],
  [['fajr', 'dhuhr', 'asr'], '2026-12-25', "Prayed Fajr, Jumu'ah and Asr"],
  [['isha', 'maghrib', 'fajr', 'dhuhr', 'asr'], '2026-12-25', 'Prayed all five'],
]
test.each(lines)('%p on %s: %s', (prayed, date, line) => expect(prayedLine(prayed, date)).toBe(line))
