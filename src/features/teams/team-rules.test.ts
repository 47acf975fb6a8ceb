import { activityPieces, milestoneWords, noteCompletion, piecesText, takeCompletion } from './activity-words'
import { askText, letGoLine } from './closing-rules'
import { dueInfo } from './due-words'
import { cleanCode } from './joining-store'
import { canManage } from './team-rules'

const names: Record<string, string> = { bob: 'Bob', cat: 'Cat', ali: 'علی' }
const said = (action: string, metadata: object = {}, userId: string | null = 'bob', targetId: string | null = null) =>
  piecesText(
    activityPieces(
      { id: '1', createdAt: '', action, userId, targetId, metadata: metadata as Record<string, unknown> },
      (id) => names[id],
      'me',
    ),
  )

test.each([
  [said('task_created', { title: ' Swim ' }, 'me'), 'You added Swim'],
  [said('task_completed', {}, null), 'Someone finished a task'],
  [said('task_assigned', { title: 'Swim', assignee_id: 'bob' }), 'Bob took Swim'],
  [said('task_assigned', { title: 'Swim', assignee_id: 'me' }), 'Bob gave Swim to you'],
  [said('task_assigned', { title: 'Swim', assignee_id: 'gone' }), 'Bob gave Swim to someone'],
  [said('task_status_changed', { title: 'Swim', to: 'in_progress' }), 'Bob started Swim'],
  [said('task_status_changed', { title: 'Swim', to: 'blocked' }), 'Bob marked Swim as blocked'],
  [said('task_status_changed', { title: 'Swim', to: 'not_started' }), 'Bob moved Swim back to To do'],
  [said('task_status_changed', { title: 'Swim', to: 'constructor' }), 'Bob moved Swim'],
  [said('member_left', { removed: false }), 'Bob left the team goal'],
  [said('member_left', { removed: true }, 'bob', 'me'), 'You are no longer in this team goal'],
  [said('member_left', { removed: true, name: 'Dan' }, 'bob', 'dan'), 'Dan is no longer in this team goal'],
  [said('milestone_hit', { title: 'the halfway mark' }), 'The team goal reached the halfway mark'],
  [said('something_new'), 'Bob made a change'],
  [said('task_completed', { title: 'Swim' }, 'ali'), '\u200e\u2068علی\u2069 finished Swim'],
])('the log says "%s"', (sentence, expected) => expect(sentence).toBe(expected))

test.each([
  [null, 'done', undefined],
  ['2026-03-03', 'blocked', { text: 'Overdue Mar 3', overdue: true }],
  ['2025-03-03', 'blocked', { text: 'Overdue Mar 3, 2025', overdue: true }],
  ['2026-03-03', 'done', { text: 'Due Mar 3', overdue: false }],
  ['2026-03-04', 'blocked', { text: 'Due today', overdue: false }],
  ['2026-03-05', 'blocked', { text: 'Due tomorrow', overdue: false }],
  ['2026-03-10', 'blocked', { text: 'Due Tue, Mar 10', overdue: false }],
  ['2026-03-11', 'blocked', { text: 'Due Mar 11', overdue: false }],
])('a task due %s that is %s', (due, status, expected) =>
  expect(dueInfo(due, status, '2026-03-04') ?? undefined).toEqual(expected),
)

test('the weekly question names the goals that ask, and a goal let go its day', () => {
  expect([['A'], ['A', 'B'], ['A', 'B', 'C']].map(askText)).toEqual([
    { title: 'A', body: 'A: what moved for you this week?' },
    { title: 'Your team goals', body: 'A and B: what moved for you this week?' },
    { title: 'Your team goals', body: 'A, B and C: what moved for you this week?' },
  ])
  expect([letGoLine(new Date(2026, 2, 3, 12).toISOString()), letGoLine('soon')]).toEqual(['Let go on 3 Mar', 'Let go'])
  expect([' ab-12 cd ', 'ab১২cd'].map(cleanCode)).toEqual(['AB12CD', 'AB12CD'])
})

test('a task finished elsewhere is celebrated once', () => {
  noteCompletion('a')
  noteCompletion('a')
  expect([takeCompletion('a'), takeCompletion('a')]).toEqual([true, false])
  expect(milestoneWords(50, ' ').sub).toBe('This team goal is half done. The second half starts now.')
})

test('the owner manages everybody else, a co-lead the members', () => {
  const others = ['owner', 'co_lead', 'member'] as const
  const by = (mine: (typeof others)[number]) => others.map((role) => canManage(mine, { id: 'bob', role }, 'me'))
  expect(others.map(by)).toEqual([
    [false, true, true],
    [false, false, true],
    [false, false, false],
  ])
  expect(canManage('co_lead', { id: 'me', role: 'member' }, 'me')).toBe(false)
})
