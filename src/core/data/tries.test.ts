import { makeTries } from './tries'

test('an action tried again within ten minutes has the same ids, one a part', () => {
  let made = 0
  const tries = makeTries(() => `id${made++}`)
  const first = tries.begin('a', 0)
  expect([first('x'), first('y'), first('x')]).toEqual(['id0', 'id1', 'id0'])
  expect(tries.begin('a', 600_000)('x')).toBe('id0')
  expect(tries.begin('b', 0)('x')).toBe('id2')
  expect(tries.begin('a', 600_001)('x')).toBe('id3')
  tries.done('a')
  expect(tries.begin('a', 600_002)('x')).toBe('id4')
})
