/*
 * Checks that `cleanPhoto` redraws a readable photo only for its size, with a mock in place of the
 * real drawing.
 */
import { redraw } from '@/platform/redraw'
import { cleanPhoto } from './clean-photo'

jest.mock('@/platform/redraw', () => ({ canRedraw: true, redraw: jest.fn() }))

const photo = (...picture: number[]) => Uint8Array.of(0xff, 0xd8, 0xff, 0xda, 0, 2, ...picture, 0xff, 0xd9)

test('a photo with more bytes than its folder takes is drawn anew, and any other stays as it is', async () => {
  const [large, small] = [photo(7, 7, 7, 7), photo(7)]
  jest.mocked(redraw).mockResolvedValue(small)
  // `large` has 12 bytes and `small` 9. A limit of 12 still lets 12 through; at 11 the mock's
  // photo comes instead.
  expect((await cleanPhoto('a.jpg', large, large.length))?.bytes).toEqual(large)
  expect((await cleanPhoto('a.jpg', large, large.length - 1))?.bytes).toEqual(small)
})
