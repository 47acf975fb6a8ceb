import { CLASH, merged } from './merged'

test.each<[name: string, now: unknown, seen: unknown[], stored: unknown, comesOf: unknown]>([
  ['what was seen is written over', 'b', ['a'], 'a', 'b'],
  ['words from both sides clash', 'b', ['a'], 'c', CLASH],
  ['what wasn’t changed here stays', 'a', ['a'], 'c', 'c'],
  ['one adds, the other adds', ['a', 'b'], [['a']], ['a', 'c'], ['a', 'c', 'b']],
  ['one removes, the other adds', [], [['a']], ['a', 'c'], ['c']],
  ['an order is taken as it is', ['b', 'a'], [['a', 'b']], ['a', 'b'], ['b', 'a']],
  ['taken back after an answer that got lost', ['a'], [['a'], ['a', 'b']], ['a', 'b', 'c'], ['a', 'c']],
  ['into a list that nobody had seen', ['b'], [null], ['a'], ['a', 'b']],
  ['objects by the field', { a: 1, b: 2 }, [{ a: 1 }], { a: 3 }, { a: 3, b: 2 }],
  ['the same field on both sides', { a: 2 }, [{ a: 1 }], { a: 3 }, CLASH],
])('%s', (_name, now, seen, stored, comesOf) => {
  expect(merged(now, seen, stored)).toEqual(comesOf)
})
