import type { Todo } from '../todo-rules'
import { type ListView, rowsOf } from './list-rules'

const TODAY = '2025-03-10'
const VIEW: ListView = {
  today: TODAY,
  now: new Date(`${TODAY}T06:00:00`),
  pins: new Map(),
  routines: null,
  showsEarlier: true,
  open: new Set(),
  allEarlier: false,
}

const todo = (id: string, fields: Partial<Todo> = {}) =>
  ({ id, title: id, dueOn: null, dueTime: null, status: 'open', doneAt: null, createdAt: '', ...fields }) as Todo

/** "(" and ")" stand where a card begins and ends, "-" where a rule parts two rows. */
const drawn = (todos: Todo[], view: Partial<ListView> = {}) =>
  rowsOf(todos, { ...VIEW, ...view }).map((row) => {
    if (row.kind === 'label') return row.text
    const words =
      row.kind === 'todo' ? [row.id, row.words].filter(Boolean).join(' ') : 'text' in row ? row.text : row.kind
    return `${row.first ? '(' : ''}${row.kind === 'todo' && row.ruled ? '- ' : ''}${words}${row.last ? ')' : ''}`
  })

test('each group has its card, and each coming day its heading', () => {
  const todos = [
    todo('a', { dueOn: TODAY, dueTime: '09:00' }),
    todo('b', { dueOn: '2025-03-11', dueTime: '18:00' }),
    todo('c', { dueOn: '2025-03-11' }),
    todo('d', { dueOn: '2025-03-14' }),
    todo('e', { dueOn: '2025-04-14', dueTime: '07:00' }),
    todo('f'),
    todo('g', { status: 'done', doneAt: '2025-03-09T09:00:00Z' }),
  ]
  expect(drawn(todos, { open: new Set(['done']) })).toEqual([
    'Today',
    '(a 9 am)',
    'Anytime',
    '(f)',
    'Upcoming',
    '(Tomorrow, Tue 11 Mar',
    'b 6 pm',
    '- c',
    'Fri 14 Mar',
    'd)',
    'Later',
    '(e Mon 14 Apr, 7 am)',
    'Done',
    '(g Done yesterday)',
  ])
})

test('old ones stay folded, come a few at a time, and not at all on a heavy day', () => {
  const todos = ['01', '02', '03', '04'].map((day) => todo(day, { dueOn: `2025-03-${day}` }))
  const today = ['Today', '(nothing today)']
  expect(drawn(todos)).toEqual([...today, 'From earlier'])
  const open = new Set(['earlier'] as const)
  const few = ['(04 Tue 4 Mar', '- 03 Mon 3 Mar', '- 02 Sun 2 Mar']
  expect(drawn(todos, { open })).toEqual([...today, 'From earlier', ...few, 'older)'])
  expect(drawn(todos, { open, allEarlier: true })).toEqual([...today, 'From earlier', ...few, '- 01 Sat 1 Mar)'])
  expect(drawn(todos, { open, showsEarlier: false })).toEqual(today)
  expect(drawn([])).toEqual([])
})

test('a to-do that was just ticked or opened again stays in its place with new words', () => {
  const pins = new Map([
    ['a', 'today'],
    ['b', 'done'],
  ] as const)
  const todos = [
    todo('a', { dueOn: TODAY, status: 'done', doneAt: '2025-03-10T09:00:00Z' }),
    todo('b', { dueOn: TODAY }),
  ]
  expect(drawn(todos, { pins, open: new Set(['done']) })).toEqual(['Today', '(a Done today)', 'Done', '(b Today)'])
})
