import type { ChatMessage } from '../thread/chat-message'
import { besides, matchesOf, placeOf } from './matches'

const said = (...texts: string[]) => texts.map((content, at) => ({ id: `${at}`, content }) as ChatMessage)

test.each([
  ['Ok', ['0', '2']],
  ['  HELLO ', ['1']],
  ['   ', []],
  ['nothing of it', []],
])('the words "%s" are found whatever their case', (words, found) => {
  expect(matchesOf(said('ok', 'hello there', 'It is oK'), words)).toEqual(found)
})

const talk = ['a', 'b', 'c', 'd'].map(
  (id, at) => ({ id, content: 'ok', createdAt: `2026-03-0${at + 1}` }) as ChatMessage,
)

test.each([
  ['none was chosen yet', null, 'abcd', 'a', 1, 'd', 'b'],
  ['the last is lit', 'd', 'abcd', 'd', 4, 'c', 'a'],
  ['the lit one was deleted', 'c', 'abd', null, 2, 'b', 'd'],
  ['the first was deleted', 'a', 'bcd', null, 0, 'd', 'b'],
  ['the last was deleted', 'd', 'abc', null, 3, 'c', 'a'],
  ['nothing is left', 'a', '', null, 0, null, null],
])('where %s, the steps go on from there, and round at both ends', (_, chosen, left, current, at, before, after) => {
  const messages = talk.filter(({ id }) => left.includes(id))
  const matches = matchesOf(messages, 'ok')
  const place = placeOf(messages, matches, talk.find(({ id }) => id === chosen) ?? null)
  expect(place).toEqual({ current, at })
  expect([besides(matches, place, -1), besides(matches, place, 1)]).toEqual([before, after])
})
