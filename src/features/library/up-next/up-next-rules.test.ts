import { applyUpNext, moved, reordered, upNextIds } from './up-next-rules'

test('places follow the order that was saved', () => {
  const items = [
    { id: 'a', up_next_pos: 2 },
    { id: 'b', up_next_pos: null },
    { id: 'c', up_next_pos: 1 },
  ]
  expect(upNextIds(items)).toEqual(['c', 'a'])
  const saved = applyUpNext(items, ['b', 'a', 'gone'])
  expect(saved.map(({ up_next_pos }) => up_next_pos)).toEqual([2, 1, null])
  expect(saved[0]).toBe(items[0])
})

test.each([
  ['another phone put one in', ['b', 'a'], ['a', 'b'], ['a', 'b', 'c'], ['b', 'a', 'c']],
  ['another phone took one out', ['b', 'a'], ['a', 'b'], ['b'], ['b']],
  ['one was sent back here', ['b'], ['a', 'b'], ['a', 'b'], ['b']],
  ['one was put in here', ['a', 'c'], ['a'], ['a', 'b'], ['a', 'c', 'b']],
])('%s', (_what, wanted, seen, stored, order) => {
  expect(reordered(wanted, { seen, stored })).toEqual(order)
})

test('a thing moves by one place, and never out of the list', () => {
  expect(moved(['a', 'b', 'c'], 'c', -1)).toEqual(['a', 'c', 'b'])
  expect(moved(['a', 'b', 'c'], 'c', 1)).toEqual(['a', 'b', 'c'])
  expect(moved(['a', 'b', 'c'], 'a', -1)).toEqual(['a', 'b', 'c'])
})
