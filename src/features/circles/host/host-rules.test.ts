import {
  checkinConfig,
  DEFAULT_CHECKIN,
  hostPayload,
  type SettingsRow,
  settingsOf,
  stepTime,
  timeWords,
} from './host-rules'

test.each([
  ['20:00', 1, '20:15'],
  ['23:45', 1, '00:00'],
  ['00:00', -1, '23:45'],
  ['20:07', 1, '20:15'],
  ['20:08', -1, '20:00'],
  ['23:59', 1, '00:15'],
  ['7:30', 1, '20:15'],
] as const)('%s moved by %i is %s', (from, step, to) => expect(stepTime(from, step)).toBe(to))

test.each([
  ['00:00', '12:00 am'],
  ['12:30', '12:30 pm'],
  ['24:00', '24:00'],
])('%s reads %s', (time, words) => expect(timeWords(time)).toBe(words))

const row = (bot_slug: string, config: unknown, enabled = true): SettingsRow => ({ bot_slug, enabled, config })

test('what was stored loads as far as it can be read', () => {
  const none = settingsOf([])
  expect(none.checkin).toEqual(DEFAULT_CHECKIN)
  expect(Object.values(none.templates).map(({ time }) => time)).toEqual(['21:00', '08:00', '19:00', '18:00'])

  const odd = settingsOf([
    row('checkin', { time: '7:30', days: ['1', '1', '9'], source: 'x' }),
    row('bookclub', { time: '17:15', day: '3' }),
    row('gym', null, false),
    row('welcome', {}),
  ])
  expect(odd.checkin).toEqual({ enabled: true, time: '20:00', days: [1, 1], source: 'habit' })
  expect(checkinConfig(odd.checkin).days).toEqual(['1'])
  expect(odd.templates).toMatchObject({ bookclub: { time: '17:15', day: 3 }, gym: { enabled: false, time: '08:00' } })
  expect(odd.posts).toEqual({ welcome: true, challenge: false })
  for (const days of [[], 'Monday']) expect(settingsOf([row('checkin', { days })]).checkin.days).toHaveLength(7)
  for (const day of ['7', 'Monday', null]) expect(settingsOf([row('bookclub', { day })]).templates.bookclub.day).toBe(0)
})

test('a post tells what it asks about, or nothing', () => {
  expect(hostPayload({ source: 'habit', date: '2026-05-06', habit_id: 'h' })).toEqual({
    source: 'habit',
    date: '2026-05-06',
    habitId: 'h',
    by: null,
  })
  expect(hostPayload({ source: 'poll', date: 7 })).toEqual(hostPayload(null))
})
