import type { Community, Membership } from '../types'
import { groupsOf, isNamed, slugOf } from './list-rules'

const make = (id: string, kind: 'topic' | 'support' = 'topic', niche: string | null = null) =>
  ({ id, kind, niche }) as Community
const all = [
  make('a'),
  make('b', 'topic', 'Books'),
  make('c', 'support'),
  make('d', 'support'),
  make('e', 'topic', 'books'),
]
const member = (banned_at: string | null) => ({ banned_at }) as Membership
const known = {
  list: {
    all,
    mine: new Map([
      ['a', member(null)],
      ['e', member('2026-01-01')],
    ]),
    unread: new Set(''),
    active: new Set(''),
  },
  niches: new Set(['books']),
  supportOk: false,
  isUnder16: false,
  kind: 'all' as const,
}
const ids = ({ yours, suggested, all }: ReturnType<typeof groupsOf>) =>
  [yours, suggested, all].map((group) => group.map(({ id }) => id).join(''))

test.each([
  [{}, ['a', 'b', 'abcde']],
  [{ supportOk: true, isUnder16: true }, ['a', 'bcd', 'abcde']],
  [{ isUnder16: true }, ['a', 'b', 'abe']],
  [{ kind: 'support' as const }, ['a', 'b', 'cd']],
])('%o shows %o', (part, groups) => {
  expect(ids(groupsOf({ ...known, ...part }))).toEqual(groups)
})

test('peer support is no suggestion of the library', () => {
  const told = [false, true].map((supportOk) => groupsOf({ ...known, supportOk }).isFromLibrary)
  expect(told).toEqual([true, false])
})

test('a name suggests its short name', () => {
  expect([' Night Owls! ', 'Ночь'].map(slugOf)).toEqual(['night_owls', ''])
  const named = [
    ['Owls', 'owls'],
    ['Owls', 'new'],
    ['Owls', 'ow'],
    [' Ow ', 'owls'],
  ] as const
  expect(named.map(([name, slug]) => isNamed(name, slug))).toEqual([true, false, false, false])
})
