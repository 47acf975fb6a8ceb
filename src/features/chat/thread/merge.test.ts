import type { ChatMessage } from './chat-message'
import { merge, mergeNews, newestChange } from './merge'
import { messageOf, quoteOf } from './rows'

const at = (minute: number) => `2026-05-01T10:${String(minute).padStart(2, '0')}:00.5+00:00`

/** A message of that minute, as it was after a change in another one. */
const said = (id: string, minute: number, content = id, changed = minute, more: object = {}): ChatMessage =>
  messageOf({ id, user_id: 'ann', content, created_at: at(minute), changed_at: at(changed), ...more })
const unsent = (id: string, sending: 'under way' | 'failed' = 'under way'): ChatMessage => ({
  ...messageOf({ id, user_id: 'me', content: id, created_at: '2026-05-01T03:00:00.000Z' }),
  sending,
})
const words = (messages: readonly ChatMessage[]) => messages.map(({ content }) => content)

test('of each message the newest state stays, whichever answer came last', () => {
  const edited = said('a', 1, 'edited', 5)
  expect(words(merge([edited, said('b', 2)], [said('a', 1, 'first'), said('c', 3)]))).toEqual(['edited', 'b', 'c'])
  expect(words(merge([said('a', 1, 'first')], [edited]))).toEqual(['edited'])
  const [taken] = merge([said('a', 1, '', 6, { deleted_at: at(6) })], [edited])
  expect(taken?.row.deleted_at).toBe(at(6))
})

test('what is on its way stands last whatever the phone says of the time, and is replaced once by what was stored', () => {
  const waiting = merge([said('a', 1)], [unsent('photo'), unsent('mine')])
  expect(words(waiting)).toEqual(['a', 'mine', 'photo'])
  const stored = merge(waiting, [said('mine', 2)])
  expect(words(stored)).toEqual(['a', 'mine', 'photo'])
  expect(stored.map(({ sending }) => sending)).toEqual([undefined, undefined, 'under way'])
  // Its answer got lost: that the phone gives up on it changes nothing.
  expect(merge(stored, [unsent('mine', 'failed')])).toEqual(stored)
})

test('a row that was told alone keeps what had been read along with it', () => {
  const read = said('a', 1, 'a', 1, { reactions: [{ user_id: 'ben', emoji: '👍' }], author: { id: 'ann' } })
  const [told] = merge([read], [said('a', 1, 'edited', 2)])
  expect(told).toMatchObject({ content: 'edited', reactions: [{ userId: 'ben', emoji: '👍' }] })
  expect(told?.row.author).toEqual({ id: 'ann' })
})

test('a message that is read once more as it was stays the same one', () => {
  const read = (emoji: string) =>
    said('a', 1, 'a', 1, { reactions: [{ user_id: 'ben', emoji }], author: { id: 'ann' } })
  const [known] = merge([], [read('👍')])
  const held = merge([known as ChatMessage], [said('b', 2)])
  expect(merge(held, [read('👍')])[0]).toBe(known)
  expect(merge(held, [said('a', 1)])[0]).toBe(known)
  expect(merge(held, [read('🔥')])[0]?.reactions).toEqual([{ userId: 'ben', emoji: '🔥' }])
  // The late answer to a press has put one there that is gone.
  const late = { ...(known as ChatMessage), reactions: [{ userId: 'ann', emoji: '🔥' }] }
  expect(merge([late], [read('👍')])[0]?.reactions).toEqual([{ userId: 'ben', emoji: '👍' }])
})

test('a change of a message that stands above the pages on the phone leaves no gap', () => {
  const held = [said('c', 3), said('d', 4), unsent('mine')]
  const changes = [said('a', 1, 'old', 9), said('c', 3, 'edited', 9), said('e', 5)]
  expect(words(mergeNews(held, changes, false))).toEqual(['edited', 'd', 'e', 'mine'])
  expect(words(mergeNews(held, changes, true))).toEqual(['old', 'edited', 'd', 'e', 'mine'])
  expect(newestChange(mergeNews(held, changes, false))).toBe(at(9))
  expect(newestChange([unsent('mine')])).toBeNull()
  // It had arrived long ago, though nobody answered the phone.
  expect(words(mergeNews([...held, unsent('late', 'failed')], [said('late', 1)], false))).toEqual(['c', 'd', 'mine'])
})

test('an answer quotes what was edited or taken back as it is now', () => {
  const quoted = { id: 'a', content: 'Wrong', deleted_at: null }
  const held = [said('b', 2, 'Why?', 2, { reply_to_message_id: 'a', quoted })]
  const quotes = (messages: readonly ChatMessage[]) => messages.map((message) => quoteOf(message)?.content ?? null)
  expect(quotes(mergeNews(held, [said('a', 1, 'Right', 5)], false))).toEqual(['Right'])
  expect(quotes(mergeNews(held, [said('a', 1, '', 6, { deleted_at: at(6) })], false))).toEqual([null])
  expect(quotes(merge([said('a', 1, 'Right', 5), ...held], [said('a', 1, 'Wrong', 1)]))).toEqual([null, 'Right'])
})
