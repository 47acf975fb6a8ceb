import { accountabilityLine, type GrowthPulse, type PlanPulse, planShortfall } from './line-rules'

const NOW = Date.parse('2026-03-10T18:00:00Z')
const ago = (hours: number) => new Date(NOW - hours * 3_600_000).toISOString()

const plan = (title: string, tasksDone: number, dayNumber: number | null = 15): PlanPulse => ({
  title,
  dayNumber,
  durationDays: 30,
  tasksDone,
  tasksTotal: 12,
})

const nothing: GrowthPulse = {
  plans: [],
  daysSinceLastEntry: null,
  recentMood: null,
  moodLoggedAt: null,
  circleAtRisk: null,
  todayStep: null,
}
const good = { recentMood: 'happy', moodLoggedAt: ago(2) }
const low = { recentMood: 'down', moodLoggedAt: ago(1) }
const circleAtRisk = { title: 'Evening walk', count: 4 }
const todayStep = { body: 'Call the school' }
const behind = plan('Spanish', 1)

test.each<[name: string, pulse: Partial<GrowthPulse>, blunt: boolean, line: [string, string] | null]>([
  ['nothing to say', { ...good, daysSinceLastEntry: 2, plans: [plan('Spanish', 5)] }, true, null],
  [
    'a circle before anything else',
    { circleAtRisk, todayStep, plans: [behind] },
    true,
    ['Evening walk', '4 days you both kept going. No pressure tonight, but it is still open if you want it.'],
  ],
  [
    'the circle, bluntly',
    { ...good, circleAtRisk },
    true,
    ['4 days, open until midnight', 'Nobody has checked in on Evening walk today. One check in keeps it going.'],
  ],
  [
    'somebody has checked in already',
    { ...good, circleAtRisk: { ...circleAtRisk, someTicked: true } },
    true,
    ['Evening walk', '4 days you both kept going. No pressure tonight, but it is still open if you want it.'],
  ],
  [
    'a circle that the others have left',
    { circleAtRisk: { ...circleAtRisk, people: 1 } },
    false,
    ['Evening walk', '4 days you kept going. No pressure tonight, but it is still open if you want it.'],
  ],
  [
    'a circle of more than two',
    { circleAtRisk: { ...circleAtRisk, people: 3 } },
    false,
    ['Evening walk', '4 days you all kept going. No pressure tonight, but it is still open if you want it.'],
  ],
  [
    "today's step, written as a sentence",
    { todayStep: { body: 'Call the school.' }, plans: [behind] },
    false,
    ["Today's step", "Today's step is still open: Call the school. Five minutes counts."],
  ],
  [
    'a low mood holds the step back',
    { ...low, todayStep, plans: [behind] },
    true,
    ['Spanish', 'You are on day 15 of 30. No pressure. One task tonight still counts.'],
  ],
  [
    'far behind on a good day',
    { ...good, plans: [plan('Chess', 3), behind] },
    true,
    ['Spanish: day 15 of 30', '1 of 12 done so far. One task tonight is a start.'],
  ],
  [
    'behind on a good day',
    { ...good, plans: [plan('Chess', 3)] },
    true,
    ['Chess: day 15 of 30', '3 of 12 done. Tonight is a good night for the next one.'],
  ],
  [
    'yesterday was good, today is unknown',
    { ...good, moodLoggedAt: ago(30), plans: [behind] },
    true,
    ['Spanish', 'You are on day 15 of 30. No pressure. One task tonight still counts.'],
  ],
  [
    'a plan that rests is left alone',
    { plans: [plan('Spanish', 0, null)], daysSinceLastEntry: 3 },
    false,
    ['Still here', 'No catching up required. One line is a whole entry.'],
  ],
  [
    'a plan whose tasks of the day are done, and one behind it',
    { plans: [{ ...behind, doneToday: true }, plan('Chess', 3)] },
    false,
    ['Chess', 'You are on day 15 of 30. No pressure. One task tonight still counts.'],
  ],
  ['nothing but what is done', { plans: [{ ...behind, doneToday: true }, plan('Chess', 8)] }, false, null],
  [
    'on track, and done for the day',
    { plans: [{ ...plan('Spanish', 8), doneToday: true }] },
    false,
    ['Spanish is on track', 'Day 15 of 30, 8 of 12 done. Keep it boring.'],
  ],
  [
    'the diary, bluntly',
    { ...good, daysSinceLastEntry: 9 },
    true,
    ['Your diary is open', 'Write one line tonight. That picks it back up.'],
  ],
  [
    'all is well',
    { plans: [plan('Spanish', 8)] },
    false,
    ['Spanish is on track', 'Day 15 of 30, 8 of 12 done. Keep it boring.'],
  ],
])('%s', (_name, pulse, blunt, line) => {
  expect(accountabilityLine({ ...nothing, ...pulse }, blunt, NOW)).toEqual(line && { title: line[0], body: line[1] })
})

test('a plan is judged by what it asks for up to today', () => {
  expect(planShortfall(plan('Spanish', 1))).toBeCloseTo(1 / 6)
  expect(planShortfall(plan('Spanish', 12))).toBe(1)
  expect(planShortfall(plan('Spanish', 1, null))).toBeNull()
  expect(planShortfall({ ...plan('Spanish', 0), tasksTotal: 0 })).toBeNull()
})
