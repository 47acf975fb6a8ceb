import { dateWords, timeWords } from '@/core/date-words'
import { parseRemind, remindChips, timeProblem, whenLabel } from './time-rules'

/** A Wednesday at ten. */
const NOW = new Date(2026, 2, 11, 10, 0)
const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute)

test.each([
  ['10m x', at(11, 10, 10)],
  ['in 10 minutes x', at(11, 10, 10)],
  ['٢h x', at(11, 12)],
  ['in an hour, x', at(11, 11)],
  ['in 19h x', at(12, 5)],
  ['24h x', at(12, 10)],
  ["in 2 hours' time x", at(11, 12)],
  ['10 minuts - x', at(11, 10, 10)],
  ['1D x', new Date(NOW.getTime() + 86_400_000)],
  ['1m x', at(11, 10, 1)],
  ['tomorrow x', at(12, 9)],
  ['tmrw 7:05 x', at(12, 7, 5)],
  ['tonight x', at(11, 20)],
  ['wed 9am x', at(18, 9)],
  ['Friday 6 PM x', at(13, 18)],
  ['9 x', at(12, 9)],
  ['11 x', at(11, 11)],
  ['in 10 x', at(12, 10)],
  ['7:30 pm x', at(11, 19, 30)],
  ['7:30 p.m. x', at(11, 19, 30)],
  ['7:30 pm, x', at(11, 19, 30)],
  ['tomorrow 7.30 x', at(12, 7, 30)],
  ['tomorrow, x', at(12, 9)],
  ['１９：３０ x', at(11, 19, 30)],
  ['７：３０　ｐｍ x', at(11, 19, 30)],
  ['tomorrow at 7:30 pm x', at(12, 19, 30)],
  ['friday at 6pm, x', at(13, 18)],
  ['At 11 x', at(11, 11)],
  ['@11: x', at(11, 11)],
  ['05:30 x', at(12, 5, 30)],
  ['this evening at 6 x', at(11, 18)],
  ['9am this friday x', at(13, 9)],
  ['7:30 pm tomorrow x', at(12, 19, 30)],
  ['at 9am on friday, x', at(13, 9)],
  ['tonight at 9 x', at(11, 21)],
  ['at 10 tonight x', at(11, 22)],
  ['tonight at 12:30 x', at(12, 0, 30)],
  ['tonight 1 am x', at(12, 1)],
  ['tonight 19:30 x', at(11, 19, 30)],
  ['12am x', at(12, 0)],
  ['12pm x', at(11, 12)],
  ['tomorrow morning at 8 x', at(12, 8)],
  ['tomorrow at noon x', at(12, 12)],
  ['midday tomorrow x', at(12, 12)],
  ['tomorrow at 12 noon x', at(12, 12)],
  ['8 tomorrow evening x', at(12, 20)],
  ['on friday at 7 in the evening x', at(13, 19)],
  ['tomorrow night at 1 x', at(13, 1)],
])('"/remind me %s" is set for then', (rest, then) => {
  expect(parseRemind(`/Remind me ${rest}`, NOW)).toEqual({ kind: 'remind_me', at: then, body: 'x' })
})

test('the words follow the time, on one line', () => {
  expect(parseRemind(' /remind circle friday 6pm bring\n  snacks ', NOW)).toEqual({
    kind: 'remind_circle',
    at: at(13, 18),
    body: 'bring snacks',
  })
  expect(parseRemind('/remind me tomorrow at the gym', NOW)).toMatchObject({ at: at(12, 9), body: 'at the gym' })
  expect(parseRemind('/remind me 1pm friday prayers', at(13, 10))).toMatchObject({
    at: at(13, 13),
    body: 'friday prayers',
  })
  expect(parseRemind('/remind me 9 pm tomorrow is the exam', NOW)).toMatchObject({
    at: at(11, 21),
    body: 'tomorrow is the exam',
  })
  expect(parseRemind('/remind circle 9pm: tomorrow we leave at 7', NOW)).toMatchObject({
    at: at(11, 21),
    body: 'tomorrow we leave at 7',
  })
  expect(parseRemind('/remind me tonight at 1 x', at(11, 0, 30))).toMatchObject({ at: at(11, 1) })
  expect(parseRemind('/remind me 13 pm x', NOW)).toMatchObject({ at: at(11, 13), body: 'pm x' })
})

test.each([
  ['tomorrow', 'take the 7:30 train', at(12, 9)],
  ['tomorrow', '10 min walk', at(12, 9)],
  ['friday', 'send the report by 5 pm', at(13, 9)],
  ['10m', 'call mum about tonight', at(11, 10, 10)],
  ['11', 'meeting at 12', at(11, 11)],
  ['9pm', 'pack for tomorrow', at(11, 21)],
  ['9pm', 'call mum tonight', at(11, 21)],
  ['tomorrow 9am', 'after lunch we leave at 5', at(12, 9)],
  ['9am', '2nd coat of paint', at(12, 9)],
  ['tomorrow 9am', 'sun cream', at(12, 9)],
  ['tomorrow 9am', 'daily standup', at(12, 9)],
  ['tomorrow 9am', '40th birthday of Ana', at(12, 9)],
  ['9am', '2.5 km run', at(12, 9)],
  ['10m', '30 squats', at(11, 10, 10)],
  ['in 2 days', 'check in for the 7:30 train', at(13, 10)],
  ['6pm', 'finish the report due on monday', at(11, 18)],
])('"/remind me %s %s" says no second time', (when, body, then) => {
  expect(parseRemind(`/remind me ${when} ${body}`, NOW)).toMatchObject({ at: then, body })
})

test.each([
  'buy 8 eggs tomorrow',
  'call 911 tomorrow',
  'tomorrow call mum at 5',
  'tonight call mum in the evening',
  'tomorrow around 8 x',
  'tomorrow after lunch x',
  'tomorrow 7: 30 x',
  'tomorrow 8-9pm x',
  'tomorrow at midnight x',
  'tomorrow evening 7am x',
  'tomorrow morning 2 tablets',
  'tonight 7am x',
  'monday and tuesday 9am x',
  '8 to 9 x',
  'half past 8 x',
  '7 evening walk',
  '1 hour and 30 minutes x',
  '8 30 x',
  '2 weeks x',
  'in a few minutes x',
  '10 minutes before 8 x',
  'in 2 days at 9am x',
  '9am 5 march x',
  '9am every day x',
  '9am next friday x',
  '1pm friday prayers',
  '9am call mum on friday',
  '11 call mum tonight',
  '9am on the 28th x',
  '9am on the first x',
  'this wednesday x',
  '9am this wednesday x',
  '9am 28.12. x',
  'friday 8th january x',
  'friday 1st of january x',
  '9am the day after tomorrow x',
  '9am in two days x',
  '10am sun match',
  '8am daily x',
  '8am on weekdays x',
  '8am, 8pm x',
  'tomorrow at eight x',
  '10 past 3 x',
  'in 2 wks x',
  '1 hour 30 x',
  'in 2 days 9am x',
  'in 3 days in the evening x',
  'at 5 call mum',
  'friday 6 x',
  '6:30 x',
  '19h x',
  'tomorrow 2 loads of washing',
  'tomorrow 9ish x',
  'tonight at half 9 x',
  'friday dinner at 7.30',
  'saturday or sunday x',
  'saturday march 28 x',
  '9am 3/28 x',
  '9am mon-fri x',
])('"/remind me %s" may mean another time, and is asked about', (rest) => {
  expect(parseRemind(`/remind me ${rest}`, NOW)).toMatch(/^When should it go/)
})

const [TRY, WHEN, WHAT, SOON, FAR] = [/^Try \/remind/, /^When should/, /^Add what/, /^Pick a time/, /a year ahead/]
test.each([
  ['/remind', TRY],
  ['/remind tomorrow 9am call', TRY],
  ['/remind mex 10m', TRY],
  ['/remind me', WHEN],
  ['/remind me call mum at 5', WHEN],
  ['/remind me at home x', WHEN],
  ['/remind me 9:75 x', WHEN],
  ['/remind me in', WHEN],
  ['/remind me tues x', WHEN],
  ['/remind me tomorrow', WHAT],
  ['/remind me 0m x', SOON],
  ['/remind me today x', SOON],
  ['/remind me 366d x', FAR],
  ['/remind me 99999999999d x', FAR],
  [`/remind me ${'9'.repeat(400)}d x`, FAR],
])('"%s" is told what is missing', (line, said) => expect(parseRemind(line, NOW)).toMatch(said))

test.each(['/reminder x', 'remind me 10m x', 'hello', '/remind-me 10m x'])('"%s" is a message', (line) =>
  expect(parseRemind(line, NOW)).toBeNull(),
)

test('a minute to a year ahead, both included', () => {
  const ahead = (ms: number) => timeProblem(NOW.getTime() + ms, NOW)
  expect([ahead(60_000), ahead(365 * 86_400_000)]).toEqual([null, null])
  expect([ahead(59_999), ahead(365 * 86_400_000 + 1), timeProblem(Number.NaN, NOW)]).toEqual([
    expect.stringMatching(SOON),
    expect.stringMatching(FAR),
    expect.stringMatching(SOON),
  ])
})

test('nine in the evening is offered until it is too near', () => {
  const second = (hour: number, minute: number, of: number) => remindChips(new Date(2026, 2, 11, hour, minute, of))[1]
  expect(second(20, 58, 0)).toMatchObject({ label: 'Tonight 9 pm', at: at(11, 21) })
  expect(second(20, 58, 1)).toMatchObject({ label: 'Tomorrow 9 pm', at: at(12, 21) })
})

test('a time is named by its day', () => {
  const nine = timeWords(at(1, 9))
  expect([11, 12, 17, 18].map((day) => whenLabel(at(day, 9), NOW))).toEqual([
    `Today ${nine}`,
    `Tomorrow ${nine}`,
    `${dateWords('2026-03-17', 'shortWeekday')} ${nine}`,
    `${dateWords('2026-03-18', 'date')} ${nine}`,
  ])
})
