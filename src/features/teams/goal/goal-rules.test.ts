import { toTask } from '../task-rules'
import type { TeamMember } from '../team-rules'
import { movedSince, partsOf, presentOf, stripDays } from './goal-rules'

const task = (more: object) =>
  toTask({
    id: '1',
    vision_id: 'v',
    title: 'Swim',
    status: 'not_started',
    priority: null,
    due_date: null,
    parent_task_id: null,
    created_by_user_id: null,
    completed_at: null,
    completed_by_user_id: null,
    sort_order: 1,
    created_at: '',
    ...more,
  })
const doneOn = (day: number) => task({ completed_at: new Date(2026, 4, day, 23, 30).toISOString() })
const member = (id: string, name = id): TeamMember => ({
  id,
  name,
  username: '',
  avatar: null,
  mark: null,
  role: 'member',
  joinedAt: '',
})

test('the strip ends with this week, and a finished task inks a day of which the log tells nothing', () => {
  // The 20th of May 2026 is a Wednesday.
  const days = stripDays(
    { '2026-05-19': 5, '2026-04-26': 9 },
    [doneOn(19), doneOn(3), doneOn(3), doneOn(1)],
    '2026-05-20',
  )
  expect([days[0]?.day, days.at(-1)?.day]).toEqual(['2026-04-27', '2026-05-24'])
  expect(days.filter(({ count }) => count).map(({ day, count }) => [day, count])).toEqual([
    ['2026-05-01', 1],
    ['2026-05-03', 1],
    ['2026-05-19', 5],
  ])
  expect(days.filter(({ count }) => count === null)).toHaveLength(4)
})

test("a shared task is everybody's who holds it, and a subtask nobody's part", () => {
  const held = { team_task_assignees: [{ user_id: 'b' }, { user_id: 'a' }] }
  const tasks = [task(held), task({ ...held, status: 'done' }), task({ ...held, parent_task_id: '1' })]
  const parts = partsOf(tasks, [member('b', 'Zoë'), member('a', 'Élodie'), member('c', 'Max')])
  expect(parts.map((part) => [part.member.name, part.done, part.given])).toEqual([
    ['Élodie', 1, 2],
    ['Max', 0, 0],
    ['Zoë', 1, 2],
  ])
})

test.each([
  [1, []],
  [2, ['1', '2']],
  [8, ['1', '2']],
  [9, []],
])('of %d people these are said to be here: %j', (size, expected) => {
  const members = Array.from({ length: size }, (_, at) => member(String(size - at)))
  expect(presentOf(members, ['2', '1', 'gone']).map(({ id }) => id)).toEqual(expected)
})

test.each([
  ['somebody new', ['joined ann', 'left bo', 'joined bo'], 'joined ann'],
  ['somebody who has gone', ['left max', 'joined max'], 'left max'],
  ['nobody, where all is known', ['joined max', 'left max', 'left ann', 'joined ann'], undefined],
  ['nobody, where max took out somebody whose account is gone', ['left'], undefined],
])('the members of a page are older than its log by %s', (_, log, expected) => {
  const lines = log.map((id) => {
    const [what, who = null] = id.split(' ')
    const [userId, targetId] = what === 'left' ? ['max', who] : [who, null]
    return { id, action: `member_${what}`, userId, targetId, metadata: {}, createdAt: '' }
  })
  expect(movedSince(lines, (id) => (id === 'max' ? 'Max' : undefined))).toBe(expected)
})
