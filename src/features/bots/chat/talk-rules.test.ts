/*
 * Checks the rules of a bot chat as plain functions, without screen or server. Messages are made
 * by `say` from one empty row that passes through `messageOf`, so the reading of rows is exercised
 * along the way. Time is counted in seconds from a fixed moment, and ids carry the same number,
 * which lets the expectations name messages by when they were written.
 */
import type { BotMessage } from '../records'
import { type MessageRow, messageOf } from './message-rows'
import { activeKeyboard, choicesFor, commandsFor, MOST, previewOf, ratioOf, withChanges } from './talk-rules'

/**
 * Takes negative seconds too, for messages older than the first.
 */
const at = (second: number) => new Date(Date.UTC(2026, 0, 5, 12) + second * 1000).toISOString()
const row: MessageRow = {
  id: 'm',
  from_bot: true,
  body: '',
  buttons: null,
  created_at: at(0),
  changed_at: at(0),
  edited_at: null,
  deleted_at: null,
  reply_to: null,
  reply_keyboard: null,
  media: null,
}
/**
 * From the bot and empty unless `more` says otherwise. `changedAt` equals `createdAt`, so a later
 * change has to be given.
 */
const say = (second: number, more: Partial<BotMessage> = {}): BotMessage => ({
  ...messageOf(row),
  id: `m${second}`,
  createdAt: at(second),
  changedAt: at(second),
  ...more,
})
/**
 * Seconds 0 to count - 1, oldest first.
 */
const many = (count: number) => Array.from({ length: count }, (_, n) => say(n))

test('what changed is laid into a chat, and its mark moves on even where nothing of it shows', () => {
  // Handed over newest first to show that the order of the answer doesn't matter: m0 still comes
  // out on top, and the mark is the latest change.
  const talk = withChanges({ messages: [], until: null }, many(MOST).reverse())
  expect([talk.messages[0]?.id, talk.until]).toEqual(['m0', at(MOST - 1)])
  // `toBe` asks for the very same object, so an answer without news gives no reason to draw again.
  expect(withChanges(talk, [say(3)])).toBe(talk)

  // Three changes at once: a new message, new words for one already there, and one too old to be
  // kept.
  const edited = withChanges(talk, [
    say(300),
    say(5, { body: 'new', changedAt: at(400) }),
    say(-9, { changedAt: at(500) }),
  ])
  // m300 makes one too many, so m0 falls out and m1 leads. m-9 never shows, yet its change at 500
  // moves the mark; otherwise it would be asked for again.
  expect(edited.messages).toHaveLength(MOST)
  expect(edited.messages.find(({ id }) => id === 'm5')?.body).toBe('new')
  expect([edited.messages[0]?.id, edited.messages.at(-1)?.id, edited.until]).toEqual(['m1', 'm300', at(500)])
  // An answer that was long on its way brings nothing back.
  expect(withChanges(edited, [say(5)])).toBe(edited)
})

test('the quick replies in force', () => {
  const keyboard = (labels: string[], oneTime = false) => ({ rows: [labels], oneTime, placeholder: null })
  // `asks` offers its replies for one use, and `mine` is the person's answer to it.
  const [asks, mine] = [say(1, { keyboard: keyboard(['Yes'], true) }), say(2, { fromBot: false })]
  // A one-time keyboard ends with the person's next message, a lasting one doesn't. A bot message
  // without a keyboard leaves the earlier one in force, while a newer keyboard or a removal
  // replaces it.
  const cases: [BotMessage[], string | undefined][] = [
    [[], undefined],
    [[asks], 'Yes'],
    [[asks, say(2)], 'Yes'],
    [[asks, mine], undefined],
    [[say(1, { keyboard: keyboard(['Yes']) }), mine], 'Yes'],
    [[asks, say(3, { keyboard: keyboard(['No']) })], 'No'],
    [[asks, say(3, { keyboard: { remove: true } })], undefined],
  ]
  for (const [messages, label] of cases) expect(activeKeyboard(messages)?.rows[0]?.[0]).toBe(label)
})

test('what a bot sent along counts as far as it is whole', () => {
  const read = (more: Partial<MessageRow>) => messageOf({ ...row, ...more })
  // Wraps the value as a keyboard's rows, so the cases below differ only in those.
  const rows = (value: unknown) => read({ reply_keyboard: { rows: value } }).keyboard
  // The empty label, the empty row, the number and the bare string all go; one label is left.
  expect(rows([['Yes', ''], [], [5], 'No'])).toEqual({ rows: [['Yes']], oneTime: false, placeholder: null })
  expect([rows([['']]), rows(undefined), read({ reply_keyboard: 'Yes' }).keyboard]).toEqual([null, null, null])
  // "Lost" has no data and is dropped, while its neighbour stays.
  expect(read({ buttons: [[{ text: 'Go', data: 'g' }, { text: 'Lost' }], 'x', [null]] }).buttons).toEqual([
    [{ text: 'Go', data: 'g' }],
  ])
  // A size of 0 counts as not told and is read as null.
  const file = { kind: 'document', path: 'a/b/c.pdf', size: 0 }
  expect(read({ media: file }).media).toMatchObject({ kind: 'document', size: null, name: null, mime: '' })
  expect([read({ media: { ...file, kind: 'video' } }).media, read({ media: { kind: 'photo' } }).media]).toEqual([
    null,
    null,
  ])
})

// Case is ignored and a lone slash finds all. No match gives an empty list, but words after the
// command, or no slash, give nothing at all; the composer relies on that difference.
test('commands are found by how they begin', () => {
  const all = ['help', 'hello', 'stop'].map((command) => ({ command, description: '' }))
  const found = (typed: string) => commandsFor(all, typed)?.map(({ command }) => command)
  expect(['/', '/HE', '/x', '/help me', 'help'].map(found)).toEqual([
    ['help', 'hello', 'stop'],
    ['help', 'hello'],
    [],
    undefined,
    undefined,
  ])
})

test('what can be done with a message', () => {
  // Hours after the message was sent, in milliseconds, as `choicesFor` takes the present.
  const hours = (n: number) => Date.parse(at(0)) + n * 3_600_000
  const mine = say(0, { fromBot: false, body: 'Hi' })
  expect(choicesFor(mine, false, hours(47))).toEqual(['reply', 'change', 'share'])
  // The limit itself is already too late: 47 hours still allow a change, 48 don't.
  expect(choicesFor(mine, false, hours(48))).toEqual(['reply', 'share'])
  // Blocking takes away whatever would reach the bot and leaves sharing.
  expect(choicesFor(mine, true, hours(1))).toEqual(['share'])
  // No sharing here, since the message has no words, and no changing, since it is the bot's.
  expect(choicesFor(say(0), false, hours(1))).toEqual(['reply'])
  expect(choicesFor(say(0, { deletedAt: at(1), body: 'Hi' }), false, hours(1))).toEqual([])
})

test('a message in one line, and a photo’s shape', () => {
  // The path stays empty because neither the line nor the shape depends on it.
  const media = (kind: 'photo' | 'document', name: string | null = null) =>
    say(0, { media: { kind, name, path: '', mime: '', size: null, width: null, height: null } })
  const lines = [say(0, { deletedAt: at(1) }), media('photo'), media('document', 'a.pdf'), media('document')].map(
    previewOf,
  )
  expect(lines).toEqual(['Message deleted', 'Photo', 'a.pdf', 'File'])
  const size = (width: number | null, height: number | null) => ({ width, height })
  // 300 by 100 is 3 and is held to 2. Without a width the shape is 4 to 3. A measured 0.1 wins
  // over the told size and is raised to 0.5.
  expect([ratioOf(size(300, 100)), ratioOf(size(null, 5)), ratioOf(size(300, 100), 0.1)]).toEqual([2, 4 / 3, 0.5])
})
