import {
  cardPick,
  cleanNote,
  cleanTitle,
  dayLine,
  dayLong,
  doneWords,
  dueWords,
  groupOf,
  groupTodos,
  normalizeDue,
  shiftTime,
  type Todo,
  type TodoGroup,
  timeWords,
} from './todo-rules'

const TODAY = '2025-03-10'

const todo = (fields: Partial<Todo>): Todo => ({
  id: fields.title ?? 'id',
  title: '',
  note: null,
  dueOn: null,
  dueTime: null,
  remind: false,
  status: 'open',
  doneAt: null,
  doneOn: null,
  letGoOn: null,
  movedCount: 0,
  linkKind: null,
  linkId: null,
  sortOrder: 0,
  createdAt: '',
  ...fields,
})

const lateThatDay = new Date('2025-03-10T23:30:00').toISOString()

test.each<[Partial<Todo>, TodoGroup | null]>([
  [{}, 'anytime'],
  [{ dueOn: '2025-03-09' }, 'earlier'],
  [{ dueOn: TODAY }, 'today'],
  [{ dueOn: '2025-03-24' }, 'upcoming'],
  [{ dueOn: '2025-03-25' }, 'later'],
  [{ status: 'done', doneOn: '2025-03-04' }, 'done'],
  [{ status: 'done', doneOn: '2025-03-03' }, null],
  [{ status: 'done', doneAt: new Date('2025-03-03T23:30:00').toISOString() }, null],
  [{ status: 'done', doneAt: new Date('2025-03-04T00:10:00').toISOString() }, 'done'],
  [{ status: 'done' }, 'done'],
  [{ status: 'let_go', dueOn: TODAY }, null],
  [{ linkKind: 'week_step', dueOn: TODAY }, null],
])('%j stands under %s', (fields, group) => {
  expect(groupOf(todo(fields), TODAY)).toBe(group)
})

test('each group has its order, and a pinned to-do stays where it was', () => {
  const at = (title: string, dueOn: string | null, dueTime: string | null = null, createdAt = '2') =>
    todo({ title, dueOn, dueTime, createdAt })
  const todos = [
    at('whenever', TODAY),
    at('before', TODAY, null, '1'),
    at('at two', TODAY, '14:00'),
    at('at eight', TODAY, '08:00', '3'),
    at('long ago', '2025-03-01'),
    at('yesterday', '2025-03-09'),
    at('in a month', '2025-04-10'),
    todo({ title: 'ticked first', status: 'done', doneAt: '2025-03-09T08:00:00Z' }),
    todo({ title: 'ticked last', status: 'done', doneAt: '2025-03-09T09:00:00Z' }),
    todo({ title: 'just ticked', status: 'done', doneAt: lateThatDay, dueOn: TODAY, dueTime: '09:00' }),
  ]
  const names = (groups: Record<TodoGroup, Todo[]>) =>
    Object.fromEntries(Object.entries(groups).map(([group, list]) => [group, list.map(({ title }) => title)]))
  expect(names(groupTodos(todos, TODAY, new Map([['just ticked', 'today']])))).toEqual({
    today: ['at eight', 'just ticked', 'at two', 'before', 'whenever'],
    anytime: [],
    earlier: ['yesterday', 'long ago'],
    upcoming: [],
    later: ['in a month'],
    done: ['ticked last', 'ticked first'],
  })
})

test('Today shows what is due, else what comes next, and nothing else', () => {
  const due = (dueOn: string | null) => todo({ title: dueOn ?? 'anytime', dueOn })
  const picked = (...days: (string | null)[]) => {
    const pick = cardPick(days.map(due), TODAY)
    return pick && [pick.mode, ...pick.items.map(({ title }) => title)]
  }
  expect(picked('2025-04-10', TODAY)).toEqual(['today', TODAY])
  expect(picked('2025-04-10', '2025-03-11', null)).toEqual(['coming', '2025-03-11', '2025-04-10'])
  expect(picked(null, '2025-03-09')).toBeNull()
  expect(picked(...Array(7).fill(TODAY))).toHaveLength(6)
})

test('days and times are told in few words', () => {
  const due = (dueOn: string | null, dueTime: string | null = null) => dueWords({ dueOn, dueTime }, TODAY)
  expect([
    due(null),
    due(TODAY),
    due('2025-03-11', '18:00'),
    due('2025-03-14', '09:30'),
    due('2025-03-03', '9:00'),
  ]).toEqual([null, 'Today', 'Tomorrow, 6 pm', 'Fri 14 Mar, 9:30 am', 'From Mon 3 Mar'])
  expect([lateThatDay, '2025-03-09T09:00:00Z', '2025-03-03T09:00:00Z', null].map((at) => doneWords(at, TODAY))).toEqual(
    ['Done today', 'Done yesterday', 'Done Mon 3 Mar', null],
  )
  expect([dayLong(TODAY, TODAY), dayLong('2025-03-14', TODAY)]).toEqual(['Today, Mon 10 Mar', 'Fri 14 Mar'])
  expect(['12:00', '00:30', '24:00', '07:30:00'].map(timeWords)).toEqual(['12 pm', '12:30 am', null, '7:30 am'])
  expect([shiftTime('23:30', 60), shiftTime('00:10', -15), shiftTime('25:00', 5)]).toEqual(['00:30', '23:55', null])
})

test('what is stored is clean', () => {
  expect([cleanTitle(' Buy\n milk '), cleanTitle(null), [...cleanTitle('🥛'.repeat(250))].length]).toEqual([
    'Buy milk',
    '',
    200,
  ])
  expect([cleanNote('  '), cleanNote(' a\nb ')]).toEqual([null, 'a\nb'])
  expect([dayLine('  '), dayLine('Call  Ammi')]).toEqual([null, 'Did: Call Ammi'])
  const due = (dueOn: string | null, dueTime: string) => Object.values(normalizeDue({ dueOn, dueTime, remind: true }))
  expect(due(null, '09:00')).toEqual([null, null, false])
  expect(due(TODAY, '9:5')).toEqual([TODAY, null, false])
  expect(due('2025-02-30', '09:00')).toEqual([null, null, false])
  expect(due(TODAY, '7:30')).toEqual([TODAY, '07:30', true])
})
