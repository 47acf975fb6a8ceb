import { isoDay } from '@/core/days'
import { store } from '@/platform/store'
import { momentThen, partsOfDay } from './zone-rules'
import { knownStays } from './zones'

const at = (time: string) => Date.parse(time)
const iso = (time: number) => new Date(time).toISOString().slice(0, 16)

/** To Los Angeles on the 15th, where the app was opened on the next morning, back on the 25th, and to Rome. */
const stays = [
  { zone: 'Asia/Tokyo', since: 0, until: at('2026-01-15T16:00+09:00') },
  { zone: 'America/Los_Angeles', since: at('2026-01-16T08:00-08:00'), until: at('2026-01-25T11:00-08:00') },
  { zone: 'Asia/Tokyo', since: at('2026-01-26T17:00+09:00'), until: at('2026-02-20T12:00+09:00') },
  { zone: 'Europe/Rome', since: at('2026-02-21T12:00+01:00'), until: at('2026-02-21T12:00+01:00') },
]

test.each([
  ['2026-01-14T07:00+09:00', '2026-01-14', 420],
  ['2026-01-15T07:00+09:00', '2026-01-15', 420],
  // In the air, and the first night there.
  ['2026-01-15T08:00-08:00', '2026-01-15', 480],
  ['2026-01-16T07:00-08:00', '2026-01-16', 420],
  ['2026-01-25T10:00-08:00', '2026-01-25', 600],
  ['2026-01-27T00:00+09:00', '2026-01-27', 0],
])('%s is %s, %s minutes after midnight', (time, date, clock) =>
  expect(momentThen(at(time), stays)).toEqual({ date, clock }),
)

test.each([
  ['2026-01-14', '2026-01-13T15:00 2026-01-14T15:00'],
  ['2026-01-15', '2026-01-14T15:00 2026-01-16T08:00'],
  ['2026-01-16', '2026-01-16T08:00 2026-01-17T08:00'],
  ['2026-01-25', '2026-01-25T08:00 2026-01-25T19:00'],
  ['2026-01-26', '2026-01-25T19:00 2026-01-26T15:00'],
])('%s lasted from %s', (day, span) =>
  expect(partsOfDay(day, stays).map(({ start, end }) => `${iso(start)} ${iso(end)}`)).toEqual([span]),
)

test('whoever flies after midnight has the day before once more', () => {
  const night = [
    { zone: 'Asia/Tokyo', since: 0, until: at('2026-01-16T00:30+09:00') },
    { zone: 'America/Los_Angeles', since: at('2026-01-15T18:00-08:00'), until: at('2026-01-25T11:00-08:00') },
    ...stays.slice(2),
  ]
  const parts = (day: string) => partsOfDay(day, night).map(({ start, end }) => `${iso(start)} ${iso(end)}`)
  expect(parts('2026-01-15')).toEqual(['2026-01-14T15:00 2026-01-15T15:00', '2026-01-16T02:00 2026-01-16T08:00'])
  expect(parts('2026-01-16')).toEqual(['2026-01-15T15:00 2026-01-16T02:00', '2026-01-16T08:00 2026-01-17T08:00'])
  expect(momentThen(at('2026-01-15T16:00-08:00'), night).date).toBe('2026-01-16')
  expect(momentThen(at('2026-01-15T20:00-08:00'), night).date).toBe('2026-01-15')
})

test('the clocks may change between midnight there and in UTC', () => {
  const home = { zone: 'Europe/Rome', since: at('2027-01-02T00:00Z'), until: at('2027-01-02T00:00Z') }
  const there = [{ zone: 'Australia/Sydney', since: 0, until: at('2027-01-01T00:00Z') }, home]
  const hours = (day: string) => partsOfDay(day, there).map(({ start, end }) => (end - start) / 3_600_000)
  expect(['2026-04-04', '2026-04-05', '2026-10-04', '2026-10-05'].flatMap(hours)).toEqual([24, 25, 23, 24])
})

test('the phone notes when it was first and last seen in a zone', async () => {
  const now = Date.now()
  const hours = (later: number) => now + later * 3_600_000
  const seen = (later: number, zone: string) => knownStays(hours(later), zone)
  const tokyo = { zone: 'Asia/Tokyo', since: now, until: hours(1) }
  await seen(0, 'Asia/Tokyo')
  expect(await seen(1, 'Asia/Tokyo')).toEqual([tokyo])
  await Promise.all([seen(2, 'Europe/Rome'), seen(2, 'Europe/Rome')])
  // Set years ahead by mistake.
  await seen(30_000, 'Europe/Rome')
  expect(await seen(3, 'Europe/Rome')).toEqual([tokyo, { zone: 'Europe/Rome', since: hours(2), until: hours(3) }])
  expect((await seen(4, 'Asia/Tokyo')).map(({ until }) => until)).toEqual([1, 3, 4].map(hours))
  await store.set('wendlow:health:zones', '{"zone"')
  expect(await seen(5, 'Asia/Tokyo')).toHaveLength(1)
  const today = new Date(now)
  const moment = { date: isoDay(today), clock: today.getHours() * 60 + today.getMinutes() }
  expect([momentThen(now, []), momentThen(now, [tokyo])]).toEqual([moment, moment])
})

test('whoever opens the app again after some days left on the last of them, as far as anybody knows', async () => {
  await store.remove('wendlow:health:zones')
  const now = Date.now()
  await knownStays(now, 'Asia/Tokyo')
  const later = now + 3 * 86_400_000
  expect(await knownStays(later, 'Europe/Rome')).toEqual([
    { zone: 'Asia/Tokyo', since: now, until: later - 86_400_000 },
    { zone: 'Europe/Rome', since: later, until: later },
  ])
})
