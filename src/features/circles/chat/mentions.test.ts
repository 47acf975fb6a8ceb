import { activeMention, applyMention, matchMembers, mentionedUsernames, mentionsUser, splitMentions } from './mentions'

test.each([
  ['hi @Milo_7', true],
  ['(@milo_7)', true],
  ['x@milo_7', false],
  ['@milo_72', false],
  ['@milo_7@milo_7', true],
  [null, false],
])('%s names milo_7: %s', (text, named) => expect(mentionsUser(text, 'MILO_7')).toBe(named))

test('names are found once, in their order, and short ones are none', () => {
  expect(mentionedUsernames('@amy @AMY,@bob @ab')).toEqual(['amy', 'bob'])
})

test.each([
  ['hey @amy and @zed', ['hey ', '@amy*', ' and @zed']],
  ['@Amy @amy', ['@Amy*', ' ', '@amy*']],
  ['@zed', ['@zed']],
  ['', ['']],
])('"%s" is cut at the names that are known', (text, pieces) => {
  const cut = splitMentions(text, new Set(['amy']))
  expect(cut.map((piece) => (piece.mention ? `${piece.text}*` : piece.text))).toEqual(pieces)
})

test.each([
  ['hello @Am', 99, { start: 6, query: 'am' }],
  ['hello @Amy there', 8, { start: 6, query: 'a' }],
  ['@', 1, { start: 0, query: '' }],
  ['a@b', 3, null],
  ['@amy ', 5, null],
])('in "%s" at %i the mention is %j', (text, caret, found) => expect(activeMention(text, caret)).toEqual(found))

test.each([
  ['hi @am there', 3, 6, 'hi @amy there'],
  ['hi @amber', 3, 6, 'hi @amy '],
  ['@', 0, 1, '@amy '],
])('"%s" becomes a whole name', (text, start, end, whole) => {
  const caret = whole.indexOf('@amy ') + 5
  expect(applyMention(text, start, end, 'amy')).toEqual({ text: whole, caret })
})

test('a name that begins so comes before a later word, and that before a part', () => {
  const people = [
    ['1', 'Dan', 'dan'],
    ['2', 'Jo Anders', 'jo'],
    ['3', 'Zoe', 'anna'],
    ['4', 'Andy', null],
    ['me', 'Anton', 'anton'],
  ] as const
  const members = people.map(([id, displayName, username]) => ({ id, displayName, username }))
  const found = (query: string, max?: number) => matchMembers(members, query, 'me', max).map(({ id }) => id)
  expect(matchMembers([{ id: '5', displayName: 'José', username: 'pepe' }], 'jose', 'me')).toHaveLength(1)
  expect([found('AN'), found(''), found('', 1), found('x')]).toEqual([['3', '2', '1'], ['1', '2', '3'], ['1'], []])
})
