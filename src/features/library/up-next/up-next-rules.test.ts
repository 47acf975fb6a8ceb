import { applyUpNext, reordered, upNextIds } from './up-next-rules'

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
