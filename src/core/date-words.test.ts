/*
 * Checks which wording is chosen for days, ages and clock times, mostly around one fixed
 * afternoon, 11 March 2026. Many expected values are built with dateWords itself, so those cases
 * test the choice of style and not the phone's spelling. The module keeps its formatters and
 * finished words between calls, so the tests that swap Intl.DateTimeFormat load a fresh copy of it
 * and put the real one back afterwards.
 */
import { ago, dateWords, dayLabel, momentWords, nextDays, timeAgo, timeWords } from './date-words'

const NOW = new Date(2026, 2, 11, 14, 30)
const before = (minutes: number) => new Date(NOW.getTime() - minutes * 60_000).toISOString()
const [HOUR, DAY] = [60, 24 * 60]

// The short form counts elapsed hours and the long form looks at the calendar: 15 hours before
// 14:30 is 23:30 on the 10th, so "15h" stands beside "Yesterday". 20 days are 480 hours, and 480 /
// 168 rounds down to "2w".
test.each([
  [-1, 'now', 'just now'],
  [0.9, 'now', 'just now'],
  [59, '59m', '59 min ago'],
  [3 * HOUR + 5, '3h', '3 h ago'],
  [15 * HOUR, '15h', 'Yesterday'],
  [3 * DAY, '3d', dateWords('2026-03-08', 'shortWeekday')],
  [20 * DAY, '2w', dateWords('2026-02-19', 'date')],
  [80 * DAY, '11w', dateWords('2025-12-21', 'dateAndYear')],
])('%d minutes ago', (minutes, short, long) => {
  expect([ago(before(minutes), NOW), timeAgo(before(minutes), NOW)]).toEqual([short, long])
})

// A week back is 4 March, and only days after it get a weekday, so the 5th has one and the 4th a
// date.
test.each([
  [new Date(2026, 2, 11, 0, 0), ''],
  [new Date(2026, 2, 12, 0, 1), ''],
  [new Date(2026, 2, 10, 23, 59), 'Yesterday '],
  [new Date(2026, 2, 5, 9, 5), `${dateWords('2026-03-05', 'shortWeekday')} `],
  [new Date(2026, 2, 4, 9, 5), `${dateWords('2026-03-04', 'date')} `],
  [new Date(2025, 11, 30, 9, 5), `${dateWords('2025-12-30', 'dateAndYear')} `],
])('of %s the day stands as "%s" in front of the time', (at, day) => {
  expect(momentWords(at.toISOString(), '2026-03-11')).toBe(day + timeWords(at))
})

test('what is no instant has no age', () => {
  expect([ago('', NOW), timeAgo('soon', NOW)]).toEqual(['', ''])
})

// Months are kept under their number and weekdays under theirs, so a key that is too coarse would
// answer "Mar" for April.
test('a kept word belongs to its own day', () => {
  expect([dateWords('2026-03-03', 'month'), dateWords('2026-04-03', 'month')]).toEqual(['Mar', 'Apr'])
  expect([dateWords('2026-03-03', 'weekday'), dateWords('2026-03-04', 'weekday')]).toEqual(['Tuesday', 'Wednesday'])
  expect([dayLabel('2026-03-10', '2026-03-11'), dayLabel('2026-03-12', '2026-03-11')]).toEqual([
    'Yesterday',
    'Thursday',
  ])
})

test('days to choose from run on through months', () => {
  expect(nextDays('2026-02-27', 3)).toEqual([
    { iso: '2026-02-27', label: `${dateWords('2026-02-27', 'shortWeekday')} 27` },
    { iso: '2026-02-28', label: `${dateWords('2026-02-28', 'shortWeekday')} 28` },
    { iso: '2026-03-01', label: `${dateWords('2026-03-01', 'shortWeekday')} 1` },
  ])
})

// Without the fixed Gregorian calendar the Thai case would say 2569.
test.each([
  ['fa-IR', '۲۵ دسامبر ۲۰۲۶'],
  ['th-TH', '25 ธันวาคม 2026'],
])('a phone whose own calendar is another, as in %s, writes the month that the app counts', (locale, date) => {
  const { DateTimeFormat } = Intl
  const phone = jest.spyOn(Intl, 'DateTimeFormat').mockImplementation((_, style) => new DateTimeFormat(locale, style))
  // A shared copy would answer the second locale with the Persian text kept from the first.
  jest.isolateModules(() => {
    const words = require('./date-words') as typeof import('./date-words')
    expect(words.dateWords('2026-12-25', 'fullDate')).toBe(date)
  })
  phone.mockRestore()
})

test.each(['Pacific/Auckland', 'America/Los_Angeles'])(
  'whoever opened the app in %s and landed here reads the day and the time of this place',
  (zone) => {
    const { DateTimeFormat } = Intl
    // The zone comes before the spread, so a style that names its own zone wins. Without UTC, noon
    // on 1 January would be Saturday 01:00 in Auckland, and 14:30 would read 6:30 in Los Angeles.
    const phone = jest
      .spyOn(Intl, 'DateTimeFormat')
      .mockImplementation((locale, style) => new DateTimeFormat(locale, { timeZone: zone, ...style }))
    jest.isolateModules(() => {
      const words = require('./date-words') as typeof import('./date-words')
      const said = [words.dateWords('2027-01-01', 'weekday'), words.timeWords(new Date(2027, 0, 1, 14, 30))]
      expect(said).toEqual(['Friday', expect.stringMatching(/^(14|2):30/)])
    })
    phone.mockRestore()
  },
)
