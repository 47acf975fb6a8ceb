import { reminderTime } from './birthday-reminders'
import {
  type BirthdayRemind,
  birthdayText,
  EMPTY_INPUT,
  type FriendInput,
  type FriendPage,
  inputProblem,
  knownFor,
  nextBirthday,
  toColumns,
} from './friend-rules'

const now = new Date(2026, 2, 1, 10)

test.each<[Partial<FriendInput>, string | null]>([
  [{ name: '  ' }, 'Add a name.'],
  [{ name: 'a'.repeat(81) }, 'That name is longer than 80 letters.'],
  [{ met_year: '2027' }, 'The year you met needs to be between 1900 and 2026.'],
  [{ birthday_day: '3' }, 'The birthday month needs to be from 1 to 12.'],
  [{ birthday_month: '3' }, 'That birthday is not a day in that month.'],
  [{ birthday_day: '31', birthday_month: '4' }, 'That birthday is not a day in that month.'],
  [{ birthday_day: '29', birthday_month: '2', birthday_year: '1991' }, null],
  [{ birthday_year: '1991.5' }, 'The birthday year needs to be between 1900 and 2026.'],
  [{ phone: '1'.repeat(33) }, 'That phone number is too long.'],
  [{ birthday_year: '1991', met_year: '2026' }, null],
])('%j: %s', (typed, problem) => expect(inputProblem({ ...EMPTY_INPUT, name: 'Sara', ...typed }, now)).toBe(problem))

const born = (birthday_day: number, birthday_month: number) => ({ birthday_day, birthday_month })

test.each([
  [born(29, 2), new Date(2026, 2, 1), new Date(2027, 1, 28)],
  [born(29, 2), new Date(2028, 0, 5), new Date(2028, 1, 29)],
  [born(1, 3), now, new Date(2026, 2, 1)],
  [born(28, 2), now, new Date(2027, 1, 28)],
])('%j has the next birthday after %s on %s', (page, today, day) => expect(nextBirthday(page, today)).toEqual(day))

test.each<[BirthdayRemind | null, Partial<FriendPage>, Date | null]>([
  ['day_of', born(20, 3), new Date(2026, 2, 20, 9)],
  // Nine o'clock is over today.
  ['day_of', born(1, 3), null],
  ['week_before', born(4, 3), null],
  // The reminder's own day counts for the 45 days ahead.
  ['day_of', born(20, 4), null],
  ['week_before', born(20, 4), new Date(2026, 3, 13, 9)],
  ['day_of', { ...born(20, 3), in_memory: true }, null],
  ['day_of', { ...born(20, 3), put_away_at: 'then' }, null],
  [null, born(20, 3), null],
])('a reminder "%s" for %j is due at %s', (birthday_remind, page, at) => {
  expect(reminderTime({ birthday_remind, ...page } as FriendPage, now)).toEqual(at)
})

test('lines and columns of a page', () => {
  expect([birthdayText(born(14, 11)), birthdayText({ birthday_day: null, birthday_month: 3 })]).toEqual([
    '14 November',
    null,
  ])
  expect(['2026-01-01', '2025-01-01', '2016-01-01'].map((met_on) => knownFor({ met_on }, now))).toEqual([
    null,
    'Known each other about a year',
    'Known each other about 10 years',
  ])
  expect(toColumns({ ...EMPTY_INPUT, name: ' Sara ', met_year: '2016', phone: ' ' })).toMatchObject({
    name: 'Sara',
    met_on: '2016-01-01',
    met_on_precision: 'year',
    birthday_day: null,
    phone: null,
  })
})
