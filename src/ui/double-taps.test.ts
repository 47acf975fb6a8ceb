import { doubleTapOn } from './double-taps'

/** Each tap: the control, when it came, and how far down. One with a mark makes one more of something with each press. */
const cases = [
  { says: 'another row', taps: ['first 0 0', 'second 180 3'], begun: [null, 'first'] },
  { says: 'the first of several', taps: ['first 0 0', 'second 250 0', 'third 500 0'], begun: [null, 'first', 'first'] },
  { says: 'the same control', taps: ['more 0 0', 'more 120 0'], begun: [null, 'more'] },
  { says: 'what has moved there', taps: ['egg! 0 0', 'rice! 650 0', 'rice! 1300 0'], begun: [null, 'egg!', null] },
  { says: 'nothing, once more of the same', taps: ['egg! 0 0', 'egg! 650 0'], begun: [null, null] },
  { says: 'nothing, after a look', taps: ['first 0 0', 'second 420 0'], begun: [null, null] },
  { says: 'nothing, on the row below', taps: ['first 0 0', 'second 100 40'], begun: [null, null] },
  {
    says: 'nothing, after a tap elsewhere',
    taps: ['first 0 0', 'far 90 300', 'second 180 0'],
    begun: [null, null, null],
  },
]

test.each(cases)('a tap ends a double tap on $says', ({ taps, begun }) => {
  // Long after the taps of the case before.
  const start = 10_000 * (1 + cases.findIndex((one) => one.taps === taps))
  const found = taps.map((tap) => {
    const [control = '', at, y] = tap.split(' ')
    return doubleTapOn({ x: 0, y: Number(y), at: start + Number(at) }, control, control.endsWith('!'))
  })
  expect(found).toEqual(begun)
})
