import type { ChatMessage } from '../thread/chat-message'
import { besides, matchesOf } from './matches'

const said = (...texts: string[]) => texts.map((content, at) => ({ id: `${at}`, content }) as ChatMessage)

test.each([
  ['Ok', ['0', '2']],
  ['  HELLO ', ['1']],
  ['   ', []],
  ['nothing of it', []],
])('the words "%s" are found whatever their case', (words, found) => {
  expect(matchesOf(said('ok', 'hello there', 'It is oK'), words)).toEqual(found)
})

test('the steps go round at both ends', () => {
  const matches = ['a', 'b', 'c']
  expect(besides(matches, 'a', -1)).toBe('c')
  expect(besides(matches, 'c', 1)).toBe('a')
  expect(besides([], null, 1)).toBe(null)
})
