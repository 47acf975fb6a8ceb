import { planMilestone, planMilestoneWords, streakMilestone } from './milestones'

test('some counts of days are milestones', () => {
  expect(streakMilestone(7)).toEqual({ title: 'A week of pages', sub: 'Seven days, one page each.' })
  expect(streakMilestone(365)?.title).toBe('A whole year of pages')
  expect(streakMilestone(730)).toEqual({ title: '2 years of pages', sub: 'Every day for 2 years.' })
  expect([0, 1, 8, 366, 400].map(streakMilestone)).toEqual([null, null, null, null, null])
})

test.each([
  [20, 80, 75],
  [24, 25, 25],
  [0, 100, 100],
  [100, 100, null],
  [50, 40, null],
])('progress from %d to %d passes %s', (before, after, milestone) => {
  expect(planMilestone(before, after)).toBe(milestone)
})

test('a plan is named in its words', () => {
  expect(planMilestoneWords(50, 'Spanish')).toEqual({
    title: 'Halfway through Spanish',
    sub: 'Half of it is behind you.',
  })
  // One in Urdu would turn the sentence round.
  expect(planMilestoneWords(100, 'قرآن').title).toBe('\u200e\u2068قرآن\u2069, done')
})
