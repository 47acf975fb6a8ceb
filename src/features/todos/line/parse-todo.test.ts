import { parseTodo, type Skips } from './parse-todo'

const WEDNESDAY = new Date(2025, 2, 5, 10, 2, 30)

const phoneIn = (timeZone: string, locale = 'en-US') =>
  jest
    .spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions')
    .mockReturnValue({ timeZone, locale } as Intl.ResolvedDateTimeFormatOptions)
beforeEach(() => void phoneIn('Asia/Karachi'))

type Row = [
  line: string,
  title: string,
  day: string | null,
  time: string | null,
  remind: boolean,
  guessed: string,
  bill: boolean,
  skips?: Skips,
  now?: Date,
]

test.each<Row>([
  ['call ammi tomorrow 6pm', 'call ammi', '2025-03-06', '18:00', true, '', false],
  ['call ammi tomorrow at 7.30 pm', 'call ammi', '2025-03-06', '19:30', true, '', false],
  ['remind me to call mom tomorrow at 5', 'call mom', '2025-03-06', '17:00', false, 'time', false],
  ['remind me tomorrow to call mom', 'call mom', '2025-03-06', null, false, '', false],
  ['dentist 5 may', 'dentist', '2025-05-05', null, false, '', false],
  ['renew passport 15 january 2028', 'renew passport', '2028-01-15', null, false, '', false],
  ['form 29 feb 2028', 'form', '2028-02-29', null, false, '', false],
  // A weekday with its date is one day.
  ['dentist friday 14 march 3pm', 'dentist', '2025-03-14', '15:00', true, '', false],
  ['dentist on Friday, 14/3 at 9', 'dentist', '2025-03-14', '09:00', false, 'time', false],
  ['run friday 1/2 hour', 'run 1/2 hour', '2025-03-07', null, false, 'date', false],
  ['dentist 5 may 1930', 'dentist', '2025-05-05', '19:30', false, 'time', false],
  ['dentist may 5', 'dentist may 5', null, null, false, '', false],
  ['dentist march 5', 'dentist', '2025-03-05', null, false, '', false],
  ['meeting 1/3', 'meeting', '2026-03-01', null, false, '', false],
  ['meeting 5/6/24', 'meeting', '2024-06-05', null, false, '', false],
  ['29/2 form', '29/2 form', null, null, false, '', false],
  ['gym sun', 'gym sun', null, null, false, '', false],
  ['gym sunday 7', 'gym', '2025-03-09', '07:00', false, 'time', false],
  ['wednesday report', 'report', '2025-03-05', null, false, '', false],
  ['wednesday 9am report', 'report', '2025-03-12', '09:00', true, '', false],
  ['next wednesday report', 'report', '2025-03-12', null, false, '', false],
  ['next week report', 'report', '2025-03-10', null, false, '', false],
  ['agle hafte report', 'report', '2025-03-10', null, false, '', false],
  ['day after tomorrow trip', 'trip', '2025-03-07', null, false, '', false],
  ['day after kal', 'day after', '2025-03-06', null, false, '', false],
  ['friday tomorrow', 'tomorrow', '2025-03-07', null, false, 'date', false],
  ['tomorrow in 2 hours', 'in 2 hours', '2025-03-06', null, false, 'date', false],
  ['call in 45 min', 'call', '2025-03-05', '10:50', true, '', false],
  ['2 ghante baad chai', 'chai', '2025-03-05', '12:05', true, '', false],
  ['aadha ghanta baad', 'aadha ghanta baad', '2025-03-05', '10:35', true, '', false],
  ['in 49 hours', 'in 49 hours', null, null, false, '', false],
  ['in 10 min', 'in 10 min', '2025-03-06', '00:05', true, '', false, {}, new Date(2025, 2, 5, 23, 55)],
  ['kal subah 8 baje dawai', 'dawai', '2025-03-06', '08:00', true, '', false],
  ['mujhe kal subah dawai yaad dilana', 'dawai', '2025-03-06', '08:00', false, '', false],
  ['shaam 7 baje walk', 'walk', '2025-03-05', '19:00', true, '', false],
  ['raat 12 baje', 'raat 12 baje', '2025-03-06', '00:00', false, 'date time', false],
  ['friday raat 12', 'friday raat 12', '2025-03-08', '00:00', false, 'time', false],
  ['tonight 9', 'tonight 9', '2025-03-05', '21:00', true, '', false],
  ['tonight', 'tonight', '2025-03-05', '21:00', false, '', false],
  ['standup 7:30', 'standup', '2025-03-06', '07:30', false, 'date time', false],
  ['standup 07:30', 'standup', '2025-03-06', '07:30', false, 'date', false],
  ['standup 19:30', 'standup', '2025-03-05', '19:30', true, '', false],
  ['at 1530 standup', 'standup', '2025-03-05', '15:30', false, 'time', false],
  ['tomorrow 0930 standup', 'standup', '2025-03-06', '09:30', false, 'time', false],
  ['wifi 2500 at 5', 'wifi 2500', '2025-03-05', '17:00', false, 'time', true],
  ['bill 1530 at 1530', 'bill 1530 at 1530', null, null, false, '', true],
  ['pay 20', 'pay 20', null, null, false, '', false],
  ['fee 50 usd', 'fee 50 usd', null, null, false, '', true],
  ['at 7 evening walk', 'walk', '2025-03-05', '19:00', true, '', false],
  ['call mum tomorrow at 7 in the evening', 'call mum', '2025-03-06', '19:00', true, '', false],
  ['pills at 9 at night', 'pills', '2025-03-05', '21:00', true, '', false],
  ['tomorrow at 7 in the park', 'in the park', '2025-03-06', '07:00', false, 'time', false],
  ['walk 7 evening', 'walk 7 evening', null, null, false, '', false],
  // The part of the day may come after the hour and the day.
  ['Call mum at 8 tonight', 'Call mum', '2025-03-05', '20:00', true, '', false],
  ['Dinner 7:30 tonight', 'Dinner', '2025-03-05', '19:30', true, '', false],
  ['Dinner at 5 tonight', 'Dinner', '2025-03-05', '17:00', false, 'time', false],
  ['Film at 12 tonight', 'Film', '2025-03-06', '00:00', false, 'time', false],
  ['Wake up at 6 tomorrow morning', 'Wake up', '2025-03-06', '06:00', true, '', false],
  ['Wake up 6am tomorrow morning', 'Wake up', '2025-03-06', '06:00', true, '', false],
  ['Gym at 7 tomorrow evening', 'Gym', '2025-03-06', '19:00', true, '', false],
  ['Gym 7pm tomorrow morning', 'Gym morning', '2025-03-06', '19:00', false, 'time', false],
  // "sat" and "sun" are other words too.
  ['Party Sat 8pm', 'Party', '2025-03-08', '20:00', true, '', false],
  ['Party 8pm Sat', 'Party', '2025-03-08', '20:00', true, '', false],
  ['Brunch Sun at 11', 'Brunch', '2025-03-09', '11:00', false, 'time', false],
  ['Walk sun morning', 'Walk', '2025-03-09', '08:00', false, '', false],
  ['Lunch on Sat with Sara', 'Lunch with Sara', '2025-03-08', null, false, '', false],
  ['Party Sat 8 March', 'Party', '2025-03-08', null, false, '', false],
  ['put on sun cream 9am', 'put on sun cream', '2025-03-06', '09:00', false, 'date', false],
  ['dry rugs in the sun at 11am', 'dry rugs in the sun', '2025-03-05', '11:00', true, '', false],
  ['9am sun cream', 'sun cream', '2025-03-06', '09:00', false, 'date', false],
  ['Dentist Weds 3pm', 'Dentist', '2025-03-05', '15:00', true, '', false],
  // A day of this month or a later one, which the weekday may tell.
  ['Dentist Fri 7th 10am', 'Dentist', '2025-03-07', '10:00', true, '', false],
  ['Fri 7th dentist', 'dentist', '2025-03-07', null, false, '', false],
  ['Rent due Sat 5th', 'Rent due', '2025-04-05', null, false, '', false],
  ['Rent due Mon 30th', 'Rent due', '2025-03-30', null, false, '', false],
  ['Dentist on the 15th at 3pm', 'Dentist', '2025-03-15', '15:00', true, '', false],
  ['Form on the 30th', 'Form', '2025-03-30', null, false, '', false, {}, new Date(2025, 0, 31)],
  ['Meet on the 15th floor', 'Meet on the 15th floor', null, null, false, '', false],
  ['Friday 2nd interview', '2nd interview', '2025-03-07', null, false, '', false],
  // Halves and quarters.
  ['Buy 1/2 kg cheese', 'Buy 1/2 kg cheese', null, null, false, '', false],
  ['Fees due 1/4 for school', 'Fees due for school', '2025-04-01', null, false, '', false],
  ['Dentist 1/4 3pm', 'Dentist', '2025-04-01', '15:00', true, '', false],
  ['7pm 8pm call', '8pm call', '2025-03-05', '19:00', false, 'time', false],
  ['6 P.M. call', 'call', '2025-03-05', '18:00', true, '', false],
  ['۵ بجے', '۵ بجے', '2025-03-05', '17:00', false, 'time', false],
  ['آج شام', 'آج شام', '2025-03-05', '18:00', false, '', false],
  ['12am call', 'call', '2025-03-06', '00:00', false, 'date', false],
  ['5 baje ko call', 'ko call', '2025-03-05', '17:00', false, 'time', false],
  ['sunday 2pm', 'sunday 2pm', '2025-03-16', '14:00', true, '', false, {}, new Date(2025, 2, 9, 15)],
  ['call ammi tomorrow 6pm', 'call ammi 6pm', '2025-03-06', null, false, '', false, { skipTime: true }],
  ['call ammi tomorrow 6pm', 'call ammi tomorrow', '2025-03-05', '18:00', true, '', false, { skipDate: true }],
  // The ends of a word don't matter, and what is left stays as it was typed.
  ['Call Mom,  tomorrow!', 'Call Mom', '2025-03-06', null, false, '', false],
  ['kal ko', 'kal ko', '2025-03-06', null, false, '', false],
  ['rent Rs.25,000 5pm - ', 'rent Rs.25,000', '2025-03-05', '17:00', true, '', true],
  // Only a leap year has the day, and it isn't moved to a year without it.
  ['form 29/2', 'form', '2024-02-29', null, false, '', false, {}, new Date(2024, 2, 5)],
  ['in 10 min', 'in 10 min', '2025-03-05', '10:10', true, '', false, {}, new Date(2025, 2, 5, 10)],
  ['in 10 min', 'in 10 min', '2025-03-05', '10:15', true, '', false, {}, new Date(2025, 2, 5, 10, 0, 1)],
  ['  ', '', null, null, false, '', false],
])('reads "%s"', (line, title, day, time, remind, guessed, bill, skips = {}, now = WEDNESDAY) => {
  const read = parseTodo(line, now, skips)
  const guesses = read.chips.filter(({ guess }) => guess).map(({ kind }) => kind)
  expect([read.title, read.dueDate, read.dueTime, read.remind, guesses.join(' '), read.bill]).toEqual([
    title,
    day,
    time,
    remind,
    guessed,
    bill,
  ])
})

test('tells a day that was said from one that was filled in, and names both on the chips', () => {
  const said = (line: string) => parseTodo(line, WEDNESDAY).daySaid
  expect(['friday', '5 may', 'in 10 min', 'kal'].map(said)).toEqual([true, true, true, true])
  expect(['shaam 7 baje walk', 'standup 19:30', 'walk'].map(said)).toEqual([false, false, false])
  const chips = (line: string) => parseTodo(line, WEDNESDAY).chips.map(({ label }) => label)
  expect(['tomorrow 6pm', 'today 21:30', 'friday', '4/3/2025', '4/3', '5 march 2027'].map(chips)).toEqual([
    ['Tomorrow', '6 pm'],
    ['Today', '9:30 pm'],
    ['Fri 7 Mar'],
    ['Tue 4 Mar'],
    // The year only where it isn't the next such day.
    ['Wed 4 Mar'],
    ['Fri 5 Mar 2027'],
  ])
})

test('a date in figures has the month first in America alone, unless it can only be the day', () => {
  const days = () => ['3/12', '4/3/26', '25/12'].map((date) => parseTodo(`pay ${date}`, WEDNESDAY).dueDate)
  const dayFirst = ['2025-12-03', '2026-03-04', '2025-12-25']
  expect(days()).toEqual(dayFirst)
  phoneIn('America/Chicago', 'en-GB')
  expect(days()).toEqual(dayFirst)
  phoneIn('America/Chicago')
  expect(days()).toEqual(['2025-03-12', '2026-04-03', '2025-12-25'])
})
