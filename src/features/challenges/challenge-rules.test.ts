import {
  activityOffer,
  boardPct,
  boardWords,
  CHALLENGE_TEMPLATES,
  type Challenge,
  checkNew,
  doneVerb,
  endsOnFor,
  formatAmount,
  mineWords,
  nextMonday,
  parseAmount,
  parseTarget,
  phaseOf,
  templateTarget,
  unitWord,
} from './challenge-rules'

const walk: Challenge = {
  id: 'a',
  circleId: 'c',
  circleName: 'Runners',
  createdBy: 'me',
  title: 'Walk 300 km together',
  kind: 'amount',
  unit: 'km',
  target: 300,
  startsOn: '2026-01-05',
  endsOn: '2026-02-03',
  archivedAt: null,
}
const write: Challenge = { ...walk, circleId: null, circleName: null, kind: 'days', unit: null, target: 20 }

test.each<[typed: string | null, km: number | null, pages?: number | null]>([
  ['3,1', 3.1],
  ['3.1', 3.1],
  [' 3 , 5 ', 3.5],
  ['42.195', 42.2, 42_195],
  ['42,195', 42.2, 42_195],
  ['1,250', 1.25, 1250],
  ['1,000.5', 1000.5],
  ['1.234,5', 1234.5],
  ['1,000', 1000],
  ['1.000', 1000],
  ['10 000', 10_000],
  ['1,000,000', null],
  ['٢٫٥', 2.5],
  ['１２', 12],
  ['5.', 5],
  ['.5', 0.5],
  ['.', null],
  ['0', null],
  ['-2', null],
  ['1e3', null],
  ['100000', 100000],
  ['100000.01', null],
  ['0.004', null],
  ['', null],
  [null, null],
])('%j is typed for %j km', (typed, km, pages = km) => {
  expect([parseAmount(typed, 'km'), parseAmount(typed, 'pages')]).toEqual([km, pages])
})

test.each([
  ['km, Km, k.m., KMS, kilometres, km walked, miles, mi, kg, kilos, kilograms, L, litres of water, liters, ltr', 2.5],
  ['h, hrs, Hours, hours of sleep, ghante', 2.5],
  ['kilómetros, Stunden, کلومیٹر, گھنٹے, كم, كيلومتر, لتر, किमी, किलोमीटर, घंटे, কিমি, কি.মি., কিলোমিটার, ঘণ্টা', 2.5],
  [
    'push ups, steps, glasses, laps, minutes, pages, words, metres, grams, ml, kcal, lunges, high kicks, smiles, قدم, পৃষ্ঠা',
    2500,
  ],
])('"2,500" of %s', (units, read) => {
  for (const unit of units.split(', ')) {
    expect([unit, parseTarget('2,500', 'amount', unit), parseAmount('2.500', unit)]).toEqual([unit, read, read])
    expect([unit, parseAmount('2.5', unit), parseAmount('2,25', unit)]).toEqual([unit, 2.5, 2.25])
  }
})

test('a target of days may be more than a thousand in a large circle', () => {
  expect(['20', '1,250', '2.5', 'x'].map((typed) => parseTarget(typed, 'days', null))).toEqual([20, 1250, 2.5, null])
  expect(parseTarget('1,000,000', 'amount', 'km')).toBe(Number.POSITIVE_INFINITY)
})

test('amounts, units and bars as they are printed', () => {
  expect([2, 1234.56, 0.05, 1_000_000, Number.NaN, Number.POSITIVE_INFINITY].map(formatAmount)).toEqual([
    '2',
    '1,234.6',
    '0.1',
    '1,000,000',
    '0',
    '0',
  ])
  const units: Parameters<typeof unitWord>[] = [
    ['days', null, 1],
    ['days', null, 2],
    ['amount', 'km', 1],
    ['amount', 'minutes', 1],
    ['amount', 'pages', 1.5],
    ['amount', ' Pages ', 1],
  ]
  expect(units.map((unit) => unitWord(...unit))).toEqual(['day', 'days', 'km', 'minute', 'pages', 'Pages'])
  expect([boardPct(150, 100), boardPct(1, 3), boardPct(5, 0)]).toEqual([100, 33, 0])
})

test('a challenge ends with its last day, and Mondays are ahead', () => {
  expect(endsOnFor('2026-01-05', 7)).toBe('2026-01-11')
  expect(['2026-01-04', '2026-01-05', '2026-01-06', '2026-01-10'].map(nextMonday)).toEqual([
    '2026-01-05',
    '2026-01-12',
    '2026-01-12',
    '2026-01-12',
  ])
  const phases = ['2026-01-04', '2026-01-05', '2026-02-03', '2026-02-04'].map((day) => phaseOf(walk, day))
  expect(phases).toEqual(['upcoming', 'running', 'lastDay', 'ended'])
  expect(phaseOf({ ...walk, archivedAt: '2026-01-01T00:00:00Z' }, '2026-01-04')).toBe('ended')
})

test.each<[title: string, unit: string, verb: string]>([
  ['Running club', 'km', 'ran'],
  ['Brunch walks', 'miles', 'walked'],
  ['Brunch', 'km', 'covered'],
  ['Ride home', 'KM', 'rode'],
  ['Walk', 'pages', 'read'],
  ['Sit still', 'minutes', 'put in'],
  ['Push', 'push ups', 'reached'],
])('%s in %s: you %s', (title, unit, verb) => expect(doneVerb({ kind: 'amount', title, unit })).toBe(verb))

test.each<[challenge: Challenge, total: number, day: string, words: string]>([
  [walk, 0, '2026-01-01', 'Starts Mon, Jan 5. The goal is 300 km.'],
  [walk, 12.25, '2026-02-02', '12.3 of 300 km, 1 day left'],
  [walk, 312.5, '2026-02-04', 'Together you walked 312.5 km.'],
  [write, 12, '2026-02-04', "You got to 12 of 20 days. That's 12 days more than zero."],
  [write, 0, '2026-02-03', 'This one is done. Another can start whenever you like. Last day today.'],
])('the line below the bar %#', (challenge, total, day, words) => {
  expect(boardWords(challenge, { total, target: 0 }, day)).toBe(words)
})

test('without its board a challenge claims nothing about how far it has come', () => {
  expect(['2026-01-20', '2026-02-04'].map((day) => boardWords(walk, null, day))).toEqual([
    'The goal is 300 km.',
    'The goal is 300 km.',
  ])
})

test("one's own line", () => {
  expect([mineWords(walk, 0, 0), mineWords(write, 3, 1), mineWords(walk, 1234.5, 9)]).toEqual([
    'Nothing logged yet.',
    'You showed up on 1 day.',
    'You added 1,234.5 km over 9 days.',
  ])
})

const fine = { circleId: null, title: 'Walk', kind: 'amount' as const, unit: 'km', target: 100, days: 30 }
test.each<[change: Partial<Parameters<typeof checkNew>[0]>, members: number | null, refusal: string | null]>([
  [{}, null, null],
  [{ title: ' ab ' }, null, 'Give it a name of at least 3 letters.'],
  [{ title: 'x'.repeat(80) }, null, null],
  [{ title: 'x'.repeat(81) }, null, 'Keep the name under 80 letters.'],
  [{ unit: ' ' }, null, 'Pick a unit, or type your own.'],
  [{ target: null }, null, 'Set a target above zero.'],
  [{ target: 10_000_001 }, null, 'That target is too big.'],
  [{ kind: 'days', target: 2.5 }, null, 'Days are whole numbers.'],
  [{ kind: 'days', target: 31 }, null, 'There are only 30 days in it.'],
  [{ kind: 'days', circleId: 'c' }, null, 'Together you can show up on at most 30 days in 30.'],
  [{ kind: 'days', circleId: 'c', target: 100 }, 5, null],
  [{ days: 21 }, null, 'Pick 7, 14 or 30 days.'],
])('a new challenge with %j among %j', (change, members, refusal) => {
  expect(checkNew({ ...fine, ...change }, members)).toBe(refusal)
})

test('templates know the size of a circle', () => {
  const targets = CHALLENGE_TEMPLATES.map((one) => [
    templateTarget(one, true, 5),
    templateTarget(one, false, 5),
    templateTarget(one, false, 0),
  ])
  expect(targets).toEqual([
    [100, 300, 300],
    [300, 1000, 1000],
    [20, 100, 20],
  ])
})

test("what the day's activity offers", () => {
  const moved = (kind: string | null, distance_m: number | null, duration_s: number | null = null) => ({
    kind,
    distance_m,
    duration_s,
  })
  const offer = (unit: string, ...sessions: ReturnType<typeof moved>[]) => activityOffer(sessions, unit)?.text
  expect(offer(' Km', moved('walk', 2400), moved('run', 1100))).toBe('You covered 3.5 km today.')
  expect(offer('mi', moved('run', 1609.344), moved('gym', null, 60))).toBe('You ran 1 miles today.')
  expect(offer('min', moved('yoga', null, 50), moved('gym', null, -90))).toBe('You were active for 1 minute today.')
  expect([offer('pages', moved('walk', 900)), offer('km', moved('walk', 40)), offer('km')]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
})
