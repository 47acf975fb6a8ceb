import { endsDoubleTap } from './double-taps'

/** Each tap: the control, when it came, and how far down. */
const cases = [
  { says: 'a tap that follows on the next row', taps: ['first 0 0', 'second 180 3'], lost: [1] },
  {
    says: 'all of an impatient finger',
    taps: ['first 0 0', 'second 250 0', 'second 500 0', 'third 750 0'],
    lost: [1, 2, 3],
  },
  { says: 'nothing of two on one control', taps: ['more 0 0', 'more 120 0', 'more 240 0'], lost: [] },
  { says: 'nothing of a row that was looked at first', taps: ['first 0 0', 'second 420 0'], lost: [] },
  { says: 'nothing of one control below the other', taps: ['first 0 0', 'second 100 40'], lost: [] },
  { says: 'nothing after a tap elsewhere', taps: ['first 0 0', 'far 100 300', 'second 200 0'], lost: [] },
]

test.each(cases)('loses $says', ({ taps, lost }) => {
  // Long after the taps of the case before.
  const begun = 10_000 * (1 + cases.findIndex((one) => one.taps === taps))
  const isLost = taps.map((tap) => {
    const [control = '', at, y] = tap.split(' ')
    return endsDoubleTap({ x: 0, y: Number(y), at: begun + Number(at) }, control)
  })
  expect(isLost.flatMap((one, place) => (one ? [place] : []))).toEqual(lost)
})
