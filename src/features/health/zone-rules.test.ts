import { isoDay, shiftDay } from '@/core/days'
import { store } from '@/platform/store'
import { momentThen, startOfDay } from './zone-rules'
import { earlierStays } from './zones'

const at = (time: string) => Date.parse(time)
const iso = (time: number) => new Date(time).toISOString().slice(0, 16)

/** To Los Angeles on the 15th, where that day begins again, and back on the 25th. */
const stays = [
  { zone: 'Asia/Tokyo', until: at('2026-01-15T16:00+09:00') },
  { zone: 'America/Los_Angeles', until: at('2026-01-25T11:00-08:00') },
  { zone: 'Asia/Tokyo', until: at('2026-02-20T12:00+09:00') },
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

test('each day begins where somebody was, and ends where the next one does', () => {
  const starts = ['2026-01-14', '2026-01-15', '2026-01-16', '2026-01-25', '2026-01-26', '2026-01-27']
  expect(starts.map((day) => iso(startOfDay(day, stays)))).toEqual([
    '2026-01-13T15:00',
    '2026-01-14T15:00',
    '2026-01-16T08:00',
    '2026-01-25T08:00',
    '2026-01-25T19:00',
    '2026-01-26T15:00',
  ])
})

test('the clocks may change between midnight there and in UTC', () => {
  const there = [{ zone: 'Australia/Sydney', until: at('2026-12-31T00:00Z') }]
  const hours = (day: string) => (startOfDay(shiftDay(day, 1), there) - startOfDay(day, there)) / 3_600_000
  expect(['2026-04-04', '2026-04-05', '2026-10-04', '2026-10-05'].map(hours)).toEqual([24, 25, 23, 24])
})

test('the phone notes when it was last seen in a zone', async () => {
  const now = Date.now()
  expect(await earlierStays(now, 'Asia/Tokyo')).toEqual([])
  await earlierStays(now + 3_600_000, 'Asia/Tokyo')
  const [away, again] = await Promise.all([1, 2].map((later) => earlierStays(now + 7_200_000 + later, 'Europe/Rome')))
  expect(away).toEqual([{ zone: 'Asia/Tokyo', until: now + 3_600_000 }])
  expect(again).toEqual(away)
  await store.set('wendlow:health:zones', '{"zone"')
  expect(await earlierStays(now, 'Asia/Tokyo')).toEqual([])
  const today = new Date(now)
  expect(momentThen(now, [])).toEqual({ date: isoDay(today), clock: today.getHours() * 60 + today.getMinutes() })
})
