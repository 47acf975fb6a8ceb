import type { HabitFacts } from '@/core/places'
import { openYesterday, plannedAfterPage } from './open-rules'

// 3 March 2026 was a Tuesday.
const [TODAY, YESTERDAY] = ['2026-03-03', '2026-03-02']

const habit = (name: string, given: Partial<HabitFacts> = {}): HabitFacts => ({
  id: name,
  name,
  icon: null,
  frequency: 'daily',
  customDays: [],
  createdAt: '2026-02-20T12:00:00Z',
  cue: null,
  logs: [],
  ...given,
})
const names = (habits: HabitFacts[]) => habits.map(({ name }) => name)

test('yesterday is offered for what it asked for and was left open', () => {
  const habits = [
    habit('open', { logs: [{ date: TODAY, status: 'done' }] }),
    habit('skipped', { logs: [{ date: YESTERDAY, status: 'skipped' }] }),
    habit('weekly', { frequency: 'weekly' }),
    habit('made today', { createdAt: new Date(2026, 2, 3, 0, 30).toISOString() }),
    habit('made yesterday', { createdAt: new Date(2026, 2, 2, 23, 30).toISOString() }),
    habit('on Mondays', { frequency: 'custom_days', customDays: [1] }),
    habit('on Tuesdays', { frequency: 'custom_days', customDays: [2] }),
  ]
  expect(names(openYesterday(habits, TODAY))).toEqual(['open', 'made yesterday', 'on Mondays'])
})

test('a cue ties a habit to the writing of the page', () => {
  const habits = [
    habit('page', { cue: "  After I write today's page" }),
    habit('tea', { cue: 'after i write, tea', frequency: 'weekly' }),
    habit('writer', { cue: 'After I writer' }),
    habit('another day', { cue: 'After I write', frequency: 'custom_days', customDays: [1] }),
    habit('none'),
  ]
  expect(names(plannedAfterPage(habits, TODAY))).toEqual(['page', 'tea'])
})
