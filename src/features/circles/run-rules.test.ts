import { board, boardSummary, streakEndingNow } from './run-rules'

const day = (n: number) => `2024-05-0${n}`

test.each([
  [[1, 2, 2, 4], 4, 1],
  [[1, 2, 2, 4], 5, 1],
  [[1, 2, 2, 4], 6, 0],
  [[2, 3, 4], 4, 3],
  [[3, 4], 3, 0],
  [[], 4, 0],
])('ticked on May %j, the run on May %i is %i', (days, today, run) => {
  expect(streakEndingNow(days.map(day), day(today))).toBe(run)
})

test('the board tells of everybody, also of a friend whose tomorrow has begun', () => {
  const ticks = ['a2', 'a3', 'a4', 'b2', 'z3'].map((tick) => ({ userId: tick[0] ?? '', date: day(Number(tick[1])) }))
  const rows = board(['a', 'b', 'c'], ticks, day(3))
  expect(rows).toEqual([
    { userId: 'a', doneToday: true, streak: 2 },
    { userId: 'b', doneToday: false, streak: 1 },
    { userId: 'c', doneToday: false, streak: 0 },
  ])
  const summaries = [rows, rows.slice(0, 1), rows.slice(1), []].map((some) => boardSummary(some, 'a'))
  expect(summaries).toEqual([
    '1 of 3 have done it today',
    'You have done it today',
    'Nobody has yet today',
    'Nobody here yet',
  ])
  expect(boardSummary(rows.slice(0, 1), 'b')).toBe('Everyone has done it today')
})
