import { shiftDay } from '@/core/days'
import { buddyPct, buddyWeek, nudgeTime, parseBuddyView } from './buddy-rules'

const TODAY = '2026-12-23'
const ago = (days: number) => shiftDay(TODAY, -days)
const plan = (more: object = {}) => {
  const view = parseBuddyView({ id: 'p', start_date: ago(30), duration_days: 60, ...more })
  if (!view) throw new Error('no view')
  return view
}

test('a view takes only what a buddy may see, and mends what is broken', () => {
  expect([null, [], { id: 'p' }, { id: 1, start_date: TODAY }].map(parseBuddyView)).toEqual([null, null, null, null])
  const habit = {
    name: 'Secret',
    custom_days: [1, 'x', null],
    logs: [{ date: `${TODAY}T10:00`, note: 'Secret' }, {}, 3],
  }
  const view = plan({
    owner_name: '',
    if_then: '  ',
    duration_days: 0,
    diary: 'Secret',
    done_days: [4],
    habits: [habit, 5],
  })
  expect(view).toMatchObject({ title: 'A plan', ownerName: 'Your friend', ifThen: null, durationDays: 1, doneDays: [] })
  expect(view.habits).toEqual([
    { frequency: 'daily', customDays: [1], createdAt: ago(30), logs: [{ date: TODAY, status: 'done' }] },
  ])
  expect(JSON.stringify(view)).not.toContain('Secret')
})

test.each([
  ['nothing done, today still open', {}, 'quiet quiet quiet quiet quiet quiet today'],
  ['begun yesterday', { start_date: ago(1) }, 'off off off off off quiet today'],
  ['over since the day before yesterday', { duration_days: 29 }, 'quiet quiet quiet quiet quiet off off'],
  [
    'a rest moves the end, and a day that was kept all the same shows it',
    { duration_days: 29, rests: [{ from: ago(3), to: ago(2) }], done_days: [ago(3)] },
    'quiet quiet quiet kept rest quiet today',
  ],
  [
    'habits count as tasks do, skipped days not',
    {
      habits: [
        {
          logs: [
            { date: TODAY, status: 'done' },
            { date: ago(1), status: 'skipped' },
          ],
        },
      ],
      done_days: [ago(6)],
    },
    'kept quiet quiet quiet quiet quiet kept',
  ],
])('the last seven days: %s', (_, fields, states) => {
  const week = buddyWeek(plan(fields), TODAY)
  expect(week.map(({ state }) => state).join(' ')).toBe(states)
  expect([week[0]?.date, week[6]?.date]).toEqual([ago(6), TODAY])
})

test('the bar counts tasks and habit days, and there is none for a plan that owes nothing', () => {
  expect(buddyPct(plan(), TODAY)).toBeNull()
  const habit = { created_at: ago(9), logs: [0, 1, 2].map((n) => ({ date: ago(n), status: 'done' })) }
  const fields = { start_date: ago(9), duration_days: 10, task_total: 10, task_done: 2, habits: [habit] }
  expect(buddyPct(plan(fields), TODAY)).toBe(25)
})

test.each([
  ['09:00:00', '18:00:00'],
  ['17:58:59', '18:00:00'],
  ['17:59:00', '18:19:00'],
  ['20:40:00', '21:00:00'],
  ['20:40:01', null],
  ['23:10:00', null],
])('at %s the nudge is for %s', (now, at) => {
  expect(
    nudgeTime(new Date(`${TODAY}T${now}`))
      ?.toTimeString()
      .slice(0, 8) ?? null,
  ).toBe(at)
})
