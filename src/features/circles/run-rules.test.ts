import { board, boardSummary, type Runs } from './run-rules'

const TODAY = '2024-05-04'
const tick = (userId: string, date = TODAY) => ({ userId, date })
const runs = (together: number, byMember: Record<string, number> = {}): Runs => ({
  together,
  byMember: new Map(Object.entries(byMember)),
})

test.each([
  ['nobody yet', '', '', 'Nobody has yet today', 4],
  ['some', 'a', '', '1 of 2 have done it today', 4],
  ['everybody', 'ab', '', 'Everyone has done it today', 5],
  ['everybody who is here: oneself', 'a', 'b', 'You have done it today', 5],
  ['everybody who is here: the other one', 'b', 'a', 'Everyone has done it today', 5],
  ['everybody is away, and a day without anybody counts neither way', '', 'ab', 'Everyone is away today', 4],
])('%s', (_, done, away, summary, run) => {
  const today = board(
    ['a', 'b'],
    done.split('').map((id) => tick(id)),
    TODAY,
    new Set(away),
    runs(4),
  )
  expect([boardSummary(today.rows, 'a'), today.run]).toEqual([summary, run])
})

test("each one's own run takes in today, but not the tomorrow of a friend who is ahead", () => {
  const ticks = [tick('a'), tick('b', '2024-05-05'), tick('stranger')]
  const { rows } = board(['a', 'b', 'c'], ticks, TODAY, new Set(), runs(0, { a: 2, b: 120 }))
  expect(rows.map(({ doneToday, streak }) => [doneToday, streak])).toEqual([
    [true, 3],
    [false, 120],
    [false, 0],
  ])
  expect(boardSummary([], 'a')).toBe('Nobody here yet')
})
