import type { SkinPhoto } from '../records'
import { type Chosen, pairOf, photoRows } from './photo-rules'

/** "front 2026-03-08", newest first. */
const photos = (...said: string[]): SkinPhoto[] =>
  said.map((id) => ({ id, area: id.split(' ')[0], localDate: id.split(' ')[1] }) as SkinPhoto)

const three = photos('front 2026-03-08', 'left 2026-03-08', 'front 2026-03-01', 'left 2026-02-22', 'front 2026-02-01')

test.each<[string, SkinPhoto[], string, Chosen, [string, string] | null]>([
  ['one photo', photos('front 2026-03-08'), 'front', {}, null],
  ['an area', three, 'left', {}, ['left 2026-02-22', 'left 2026-03-08']],
  ['an area with too few', three, 'right', {}, ['front 2026-02-01', 'front 2026-03-08']],
  ['a chosen one', three, 'left', { left: 'front 2026-03-01' }, ['front 2026-03-01', 'left 2026-03-08']],
  ['one that is gone', three, 'front', { right: 'deleted' }, ['front 2026-02-01', 'front 2026-03-08']],
])('compares %s', (_, list, area, chosen, expected) => {
  const pair = pairOf(list, area, chosen)
  expect(pair && [pair.left.id, pair.right.id]).toEqual(expected)
})

test('months stand in rows of three, each under its name', () => {
  const march = ['08', '07', '06', '05'].map((day) => `front 2026-03-${day}`)
  const rows = photoRows(photos(...march, 'front 2026-02-01'))
  expect(rows.map(({ month, photos: { length } }) => [month, length])).toEqual([
    ['2026-03', 3],
    [null, 1],
    ['2026-02', 1],
  ])
})
