import { blocks, comparedSoFar, highlight, stepsLine, weekCompare, weeklyWeightLine, weightChange } from './week-rules'

const fourteen = (lastWeek: number, thisWeek: number) => [...Array(7).fill(lastWeek), ...Array(7).fill(thisWeek)]
const days = (values: (number | null)[]) => values.map((value) => ({ value }))

test('a week with too few numbers is compared with nothing', () => {
  expect(weekCompare(fourteen(1, 2).slice(1))).toBeNull()
  const sparse = [...Array(7).fill(4), 6, 6, 6, null, null, null, null]
  expect(weekCompare(sparse)).toBeNull()
  expect(weekCompare(sparse, 1)).toEqual({ thisWeek: 6, lastWeek: 4, diff: 2, days: 3 })
})

test.each([
  ['steps', 350, 812.3, 'You walked 812 steps a day this week, 462 more than last week.'],
  ['exercise', 0, 30 / 7, 'You moved on purpose for 30 min this week.'],
  ['exercise', 0, 60, 'You moved on purpose for 7 h this week.'],
  ['steps', 5000, 5300, 'You walked 5,300 steps a day this week, 300 more than last week.'],
  ['steps', 20_000, 20_550, 'You walked 20,550 steps a day this week, about the same as last week.'],
  ['sleep', 400, 421, 'You slept 7 h 1 min a night this week, 21 min more than last week.'],
  ['restingHr', 60, 56, 'Your resting heart rate averaged 56 this week, 4 lower than last week.'],
  ['exercise', 20, 30, 'You moved on purpose for 3 h 30 min this week, 1 h 10 min more than last week.'],
  ['exercise', 20, 0, null],
  ['weight', 70, 80, null],
] as const)('%s from %s to %s', (metric, lastWeek, thisWeek, line) => {
  expect(highlight(metric, weekCompare(fourteen(lastWeek, thisWeek)))).toBe(line)
})

test.each([
  ['steps', 7000, 7000, 200, 'You walked 6,029 steps a day this week, about the same as last week.'],
  ['steps', 7000, 4000, 200, 'You walked 3,457 steps a day this week, 2,571 fewer than last week.'],
  ['steps', 7000, 4000, 7000, 'You walked 4,429 steps a day this week, 2,571 fewer than last week.'],
  ['exercise', 60, 60, 0, 'You moved on purpose for 6 h this week, about the same as last week.'],
  ['exercise', 30, 60, 0, 'You moved on purpose for 6 h this week, 2 h 30 min more than last week.'],
] as const)('%s of a day that has only begun are no fewer: %s, %s, %s', (metric, lastWeek, thisWeek, today, line) => {
  expect(highlight(metric, comparedSoFar([...fourteen(lastWeek, thisWeek).slice(0, -1), today]))).toBe(line)
})

test('weights are compared once three weeks lie between them', () => {
  const since = (date: string, kg: number) =>
    weightChange([
      { date: '2026-03-22', kg },
      { date, kg: 80 },
    ])
  expect(since('2026-03-02', 70)).toBeNull()
  expect(since('2026-03-01', 80.25)).toBe('Your weight is about the same as 21 days ago.')
  expect(since('2026-03-01', 78.96)).toBe('Your weight is 1 kg lower than 21 days ago.')
  expect(weeklyWeightLine(days(Array(20).fill(80)))).toBe('Not enough weigh-ins yet to see a trend.')
  expect(weeklyWeightLine(days([80, ...Array(28).fill(null), 81.5]))).toBe(
    'Your weekly average is 1.5 kg higher than a month ago.',
  )
})

test('thirty days fall into five blocks, the newest first', () => {
  const cut = blocks(days([...Array(29).fill(null), 6]))
  expect(cut.map(({ label }) => label)).toEqual([
    'Last 7 days',
    '8 to 14 days ago',
    '15 to 21 days ago',
    '22 to 28 days ago',
    '29 to 30 days ago',
  ])
  expect(cut[0]).toMatchObject({ average: 6, counted: 1, days: 7 })
  expect(cut[4]).toMatchObject({ average: null, counted: 0, days: 2 })
})

test.each([
  [4000, 'good', 11, null],
  [4000, 'good', 12, '2,000 to your goal.'],
  [4000, 'low', 12, null],
  [6000, 'rough', 8, 'Goal reached for today.'],
  [null, null, 12, null],
] as const)('%s steps on a %s day at %s', (steps, valence, hour, line) => {
  expect(stepsLine(steps, 6000, valence, hour)).toBe(line)
})
