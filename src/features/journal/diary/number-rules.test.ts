/*
 * Pins down what becomes of numbers typed on a diary page: how they are checked, stored, stepped
 * and filled in, and which sleep counts as a day's night. The inputs are mostly text as a person
 * types it, with odd separators, digits and spaces, and typed fills up the fields a case doesn't
 * name.
 */
import { numbersAsText, type TypedNumbers } from '../page-store'
import {
  AMOUNTS,
  type AmountKey,
  fillEmpty,
  hoursLabel,
  nightEndingOn,
  normalTime,
  numbersProblem,
  stepValue,
  storedNumbers,
} from './number-rules'

const typed = (numbers: Partial<TypedNumbers>): TypedNumbers => ({ ...numbersAsText(null), ...numbers })

// Null means that nothing is wrong. The limits are tried from both sides: 499.9 passes and 500
// doesn't, 20000 passes and 20001 doesn't. With two wrong fields one sentence comes, weight before
// bedtime.
test.each<[Partial<TypedNumbers>, string | null]>([
  [{}, null],
  [{ weight_kg: '0' }, 'Weight needs to be more than 0 and under 500.'],
  [{ weight_kg: '500' }, 'Weight needs to be more than 0 and under 500.'],
  [{ weight_kg: '499.9', calories: '20000', water_litres: '20', sleep_hrs: ' 7,5 ' }, null],
  // As an Arabic or Urdu keyboard writes them.
  [{ weight_kg: '٧٢٫٥', sleep_at: '۲۳:۳۰' }, null],
  [{ calories: '2200.5' }, 'Calories needs a whole number, like 2200.'],
  [{ calories: '-1' }, 'Calories needs to be from 0 to 20000.'],
  [{ calories: '20001' }, 'Calories needs to be from 0 to 20000.'],
  [{ water_litres: '20.5' }, 'Water needs to be from 0 to 20.'],
  [{ friends_hrs: '-1' }, 'With friends needs to be from 0 to 24.'],
  [{ sleep_hrs: 'seven' }, 'Slept needs a number, like 7.5.'],
  [{ weight_kg: '0', sleep_at: '24:00' }, 'Weight needs to be more than 0 and under 500.'],
  [{ sleep_at: '24:00' }, 'Bedtime needs a time, like 23:30.'],
  [{ wake_at: '7:5' }, 'Wake-up needs a time, like 07:00.'],
])('%j: %s', (numbers, sentence) => {
  expect(numbersProblem(typed(numbers))).toBe(sentence)
})

test('typed numbers are stored as numbers, times in one form', () => {
  // A field left empty is stored as null but a typed 0 as 0, so the two stay apart.
  expect(storedNumbers(typed({ sleep_hrs: '7,5', calories: '0', sleep_at: '7.30', wake_at: '7' }))).toEqual({
    ...Object.fromEntries(Object.keys(typed({})).map((key) => [key, null])),
    sleep_hrs: 7.5,
    calories: 0,
    sleep_at: '07:30',
    wake_at: '07:00',
  })
  expect(['23:05', '11:30 pm', '', '12:60', 'noon'].map(normalTime)).toEqual(['23:05', '23:30', null, null, null])
  // In calories a dot or comma before three digits groups thousands, while the comma in '7,5'
  // hours above is a decimal one.
  const calories = ['2.000', '2,000', '২,০০০'].map((text) => storedNumbers(typed({ calories: text })).calories)
  expect(calories).toEqual([2000, 2000, 2000])
})

// Steps land on round values: 2230 goes up to 2300, not 2280. Empty or unreadable sleep starts at
// 7 in either direction, and 23.8 stops at 24.
test.each<[AmountKey, string, 1 | -1, string]>([
  ['sleep_hrs', '', -1, '7'],
  ['sleep_hrs', '23.8', 1, '24'],
  ['sleep_hrs', 'x', 1, '7'],
  ['calories', '2230', 1, '2300'],
  ['calories', '2.000', 1, '2050'],
  ['water_litres', '0.5', -1, '0'],
  ['water_litres', '1,5', 1, '2'],
  ['weight_kg', '72.4', 1, '72.5'],
  ['weight_kg', '0.3', -1, '0.2'],
])('%s %j stepped by %i is %s', (key, text, direction, result) => {
  const field = AMOUNTS.find((one) => one.key === key)
  expect(field && stepValue(text, direction, field)).toBe(result)
})

test('a suggestion fills only what is empty', () => {
  const numbers = typed({ sleep_hrs: '6', sleep_at: ' ' })
  // A lone space counts as empty and is filled, the typed 6 stays, and an empty suggestion changes
  // nothing.
  expect(fillEmpty(numbers, { sleep_hrs: '7.5', sleep_at: '23:10', wake_at: '' })).toEqual(
    typed({ sleep_hrs: '6', sleep_at: '23:10' }),
  )
})

/**
 * Months count from 0 in Date, so 2 is March, in local time.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute).getTime()
const slept = (...times: [from: number, to: number]) => ({ start: times[0], end: times[1] })

// A gap of 30 or 40 minutes belongs to the night and counts in its hours: 23:00 to 07:00 is 8.
// After 90 minutes awake a new stretch begins, and here the later one is taken, 3.5 hours from
// 03:30.
test.each([
  ['one night', [slept(at(9, 23, 10), at(10, 6, 40))], [7.5, '23:10', '06:40']],
  ['a short waking', [slept(at(9, 23), at(10, 2)), slept(at(10, 2, 40), at(10, 7))], [8, '23:00', '07:00']],
  ['a long waking', [slept(at(9, 23), at(10, 2)), slept(at(10, 3, 30), at(10, 7))], [3.5, '03:30', '07:00']],
  ['asleep before ten', [slept(at(9, 20), at(9, 22)), slept(at(9, 22, 30), at(10, 6))], [10, '20:00', '06:00']],
  ['an afternoon nap', [slept(at(10, 14), at(10, 15))], null],
  ['a late sleeper', [slept(at(10, 5), at(10, 13, 59))], [9, '05:00', '13:59']],
])('%s', (_name, sessions, night) => {
  const found = nightEndingOn(sessions, '2026-03-10')
  expect(found && [found.hours, found.bed, found.wake]).toEqual(night)
})

// A part that is zero is left out, except that nothing at all still reads 0h.
test('hours are said as people say them', () => {
  expect([7.5, 8, 0.5, 0].map(hoursLabel)).toEqual(['7h 30m', '8h', '30m', '0h'])
})
