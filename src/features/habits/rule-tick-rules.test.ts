import { type HabitRuleRow, onDay, ruleText, ruleThresholdProblem, ticksDue } from './rule-tick-rules'

const DAY = '2026-03-11'
const rule = (id: string, more: Partial<HabitRuleRow> = {}): HabitRuleRow => ({
  id,
  habit_id: 'walk',
  metric: 'steps',
  threshold: 8000,
  active: true,
  created_at: '2026-01-01',
  ...more,
})

test.each<
  [name: string, rules: HabitRuleRow[], steps: number, more: { logged?: string[]; skipped?: string[] }, string]
>([
  ['reaching it is enough', [rule('a')], 8000, {}, 'a'],
  ['one step short', [rule('a')], 7999, {}, ''],
  ['the older of two rules ticks', [rule('a'), rule('b', { threshold: 1 })], 9000, {}, 'a'],
  ['a rule taken back leaves it to the other', [rule('a'), rule('b')], 9000, { skipped: ['a'] }, 'b'],
  ['a day with a log stays', [rule('a')], 9000, { logged: ['walk'] }, ''],
  [
    'switched off, unknown and not due',
    [rule('a', { active: false }), rule('b', { metric: 'naps' }), rule('c', { habit_id: 'swim' })],
    9000,
    {},
    '',
  ],
  ['a threshold that is no number', [rule('a', { threshold: Number.NaN }), rule('b', { threshold: 0 })], 9000, {}, ''],
])('%s', (_name, rules, steps, { logged = [], skipped = [] }, ticked) => {
  const on = (ids: string[]) => new Set(ids.map((id) => onDay(id, DAY)))
  const numbers = { [DAY]: { steps } }
  const ticks = ticksDue(rules, { numbers, logged: on(logged), skipped: on(skipped), days: [DAY], due: on(['walk']) })
  expect(ticks.map(({ ruleId }) => ruleId).join()).toBe(ticked)
})

test('rules and their limits in words', () => {
  expect([
    ruleText('steps', '8000'),
    ruleText('active_min', 30),
    ruleText('distance_m', 3000),
    ruleText('distance_m', 2500),
  ]).toEqual([
    'When my steps reach 8,000 in a day',
    'When I move for 30 minutes in a day',
    'When I walk or run 3 km in a day',
    'When I walk or run 2.5 km in a day',
  ])
  expect([
    ruleThresholdProblem('steps', 100),
    ruleThresholdProblem('distance_m', 0.05),
    ruleThresholdProblem('active_min', null),
  ]).toEqual([null, 'Between 0.1 and 200 km.', 'Enter a number.'])
})
