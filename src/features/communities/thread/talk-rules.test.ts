import type { CommunityReply } from '../types'
import { talkRows } from './talk-rules'

/** "B<A" answers A; the oldest first. */
const replies = (text: string) =>
  text.split(' ').map((word, at) => {
    const [id, parent_id = null] = word.split('<')
    return { id, parent_id, created_at: `2026-05-01T10:0${at}:00Z` } as CommunityReply
  })

const shown = (text: string, folded: string[] = []) =>
  talkRows(replies(text), new Set(folded))
    .map(({ id, top, answered, folded }) =>
      [id === top ? id : `(${id}`, answered && `>${answered.id}`, id !== top && ')', folded > 0 && `+${folded}`]
        .filter(Boolean)
        .join(''),
    )
    .join(' ')

test.each([
  ['an answer to an answer stands beside it, and names it', 'A B<A C<B D', [], 'A (B) (C>B) D'],
  ['later conversations stay below earlier ones', 'A B C<A', [], 'A (C) B'],
  ['one whose parent is gone begins its own', 'A C<gone D<C', [], 'A C (D)'],
  ['a folded one tells how much is in it', 'A B<A C<B D', ['A', 'D'], 'A+2 D'],
])('%s', (_name, text, folded, expected) => {
  expect(shown(text, folded)).toBe(expected)
})

test('answers that lead round in a circle hang nothing', () => {
  expect(shown('A B<C C<B')).toBe('A')
})
