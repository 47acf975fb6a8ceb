import { isDraftOf, readDraft, writeDraft } from '@/core/data/drafts'
import { hold } from '@/core/data/use-held'
import { store } from '@/platform/store'
import { openComposer } from '@/ui/chat/composer-store'
import type { ChatMessage } from '../thread/chat-message'
import { clock } from './composer-rules'
import { composerKey } from './use-composer'

let chats = 0
const nextChat = () => ({ uid: 'me', kind: 'dm' as const, id: `chat-${++chats}` })
async function opened(key = nextChat()) {
  const composer = openComposer<ChatMessage>(composerKey(key))
  await composer.open()
  return composer
}
const message = (content: string) => ({ id: 'm', userId: 'me', content }) as ChatMessage
const [ann, ben] = [message('From Ann'), message('From Ben')]
const other = { ...ben, id: 'o' }

test('words that were not sent are back before those typed meanwhile, with whom they answer', async () => {
  const composer = await opened()
  composer.type('  Tea? ')
  composer.reply(ann)
  const first = composer.take()
  expect([first, composer.text()]).toEqual([{ id: first?.id, content: 'Tea?', replyToId: 'm' }, ''])
  composer.type('Or coffee')
  expect(composer.take()).toBeNull()
  composer.settle(false)
  expect(composer.state()).toMatchObject({ text: 'Tea?\nOr coffee', replyTo: ann, isGoing: false })
})

describe('Enter while words are on their way', () => {
  const writing = async (key = nextChat()) => {
    const composer = await opened(key)
    composer.type('hey')
    composer.take()
    for (const text of ['ok', 'yes']) {
      composer.type(text)
      if (text === 'yes') composer.reply(ann)
      composer.enter()
      expect(composer.state()).toMatchObject({ text: '', replyTo: null })
    }
    composer.type('an')
    composer.caretAt(1)
    return composer
  }

  test('sends each line by itself, to whom it answers, and leaves what is typed next as it stands', async () => {
    const composer = await writing()
    const sent = [1, 2, 3].map(() => composer.settle(true) ?? composer.takeEntered())
    expect(sent).toMatchObject([{ content: 'ok', replyToId: null }, { content: 'yes', replyToId: 'm' }, null])
    expect(composer.state()).toMatchObject({ text: 'an', caret: 1, isPut: false, isGoing: false })
  })

  test.each([
    ['where the words before it fail', false],
    ['where the app has ended', true],
  ])('sends nothing more %s', async (_, isEnded) => {
    const key = nextChat()
    const first = await writing(key)
    if (isEnded) {
      await first.keep()
      const kept = await readDraft(composerKey(key))
      first.settle(false)
      await first.keep()
      await writeDraft(composerKey(key), kept)
    } else first.settle(false)
    const composer = isEnded ? await opened(key) : first
    expect([composer.takeEntered(), composer.text()]).toEqual([null, 'hey\nok\nyes\nan'])
  })
})

test('a chat that is opened once more above itself has one field, until its last screen is left', async () => {
  const key = nextChat()
  const below = await opened(key)
  const leaves = [hold(composerKey(key), below)]
  below.type('Tea?')
  below.edit(ann, 'From Anna')
  const above = await opened(key)
  leaves.push(hold(composerKey(key), above))
  expect(above.state()).toMatchObject({ text: 'From Anna', editing: ann, replyTo: null })
  above.edit(null)
  above.take()
  above.settle(true)
  leaves.pop()?.()
  expect([below.text(), await opened(key)]).toEqual(['', below])
  leaves.pop()?.()
  expect(await opened(key)).not.toBe(below)
})

test('the same words go under the same id until others have them, also after the app has ended', async () => {
  const key = nextChat()
  const composer = await opened(key)
  composer.type('Home at six')
  const first = composer.take()
  composer.settle(false)
  expect(composer.take()?.id).toBe(first?.id)
  // Left and opened again while they are on their way, it is still this one.
  expect(openComposer<ChatMessage>(composerKey(key))).toBe(composer)
  composer.settle(false)
  await composer.keep()

  const later = await opened(key)
  expect(later.text()).toBe('Home at six')
  expect(later.take()?.id).toBe(first?.id)
  later.settle(true)
  later.type('Home at six')
  expect(later.take()?.id).not.toBe(first?.id)
  later.settle(true)
})

test('what is typed behind words that may have arrived is the next message, and they go again as they were', async () => {
  const composer = await opened()
  composer.type('Tea?')
  composer.reply(ann)
  const first = composer.take()
  composer.settle(false)
  composer.type('Tea?\nBring cake')
  composer.reply(other)
  expect(composer.take()).toEqual(first)
  composer.type('Or')
  // Lost again: all of it is back in its order.
  expect(composer.settle(false)).toBeNull()
  expect(composer.state()).toMatchObject({ text: 'Tea?\nBring cake\nOr', replyTo: other })
  expect(composer.take()).toEqual(first)
  const next = composer.settle(true)
  expect(next).toEqual({ id: expect.not.stringMatching(first?.id ?? ''), content: 'Bring cake\nOr', replyToId: 'o' })
  expect([composer.settle(true), composer.state()]).toMatchObject([null, { text: '', replyTo: null, isGoing: false }])
})

test('who types in the moment in which words come back to the empty field writes something new', async () => {
  const composer = await opened()
  composer.type('Tea?')
  composer.take()
  composer.settle(false)
  composer.type('Tea?, please')
  expect(composer.text()).toBe('Tea?, please')
  composer.type('Tea?A')
  expect(composer.state()).toMatchObject({ text: 'Tea?\nA', caret: 6, isPut: true })
  composer.type('Tea?\nAs')
  expect(composer.text()).toBe('Tea?\nAs')
})

test('whoever writes after words that came back have arrived has only what they write', async () => {
  const composer = await opened()
  composer.type('Ok')
  const { id = '' } = composer.take() ?? {}
  composer.settle(false)
  composer.arrived(id)
  // A whole word at once, as a finger draws it over the keys.
  composer.type('Okay')
  expect(composer.text()).toBe('Okay')
  composer.type('')
  composer.type('Ok')
  composer.type('Oka')
  expect(composer.text()).toBe('Oka')
})

test.each([
  ['Ok', 'Okay', 'Okay'],
  ['Ok', 'Not ok', 'Not ok'],
  ['Ok', 'Ok then', 'then'],
])('"%s" may have arrived, and "%s" is in the field: once others have it, "%s" is left', async (sent, typed, left) => {
  const composer = await opened()
  composer.type(sent)
  const { id = '' } = composer.take() ?? {}
  composer.settle(false)
  const seen = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 1000)
  composer.type(typed)
  seen.mockRestore()
  const isApart = left !== typed
  expect(composer.take()).toMatchObject({ content: isApart ? sent : typed })
  composer.settle(false)
  if (isApart) composer.arrived(id)
  expect(composer.text()).toBe(left)
  composer.type(typed)
  expect(composer.take('whole')).toMatchObject({ content: typed })
  composer.settle(true)
})

test('what is left in the field waits there while the words above it go', async () => {
  const composer = await opened()
  composer.type('Tea?')
  const first = composer.take()
  composer.settle(false)
  composer.write('Tea?\nBring cake\n/remind me')
  expect([composer.take('next', '\n/remind me'), composer.text()]).toEqual([first, '/remind me'])
  expect([composer.settle(true), composer.settle(true)]).toMatchObject([{ content: 'Bring cake' }, null])
  expect(composer.text()).toBe('/remind me')
})

test('words that were on their way when the app ended still answer whom they did', async () => {
  const key = nextChat()
  const composer = await opened(key)
  composer.type('With milk')
  composer.reply(ann)
  composer.take()
  composer.settle(false)
  await composer.keep()
  const later = await opened(key)
  expect(later.state()).toMatchObject({ text: 'With milk', replyTo: ann })
  expect(later.take()).toMatchObject({ content: 'With milk', replyToId: 'm' })
  later.settle(true)
  expect((await opened(key)).state()).toMatchObject({ text: '', replyTo: null })
})

test('unsent words that the phone finds late lose nothing of what was typed or sent by then, and keep their id', async () => {
  const visit = async () => {
    const key = nextChat()
    const before = await opened(key)
    before.type('Tea?')
    const first = before.take()
    before.settle(false)
    before.type('Tea?\nOr coffee')
    await before.keep()
    const now = openComposer<ChatMessage>(composerKey(key))
    const found = now.open()
    now.type('Hi')
    return { now, found, first }
  }
  const typed = await visit()
  await typed.found
  expect(typed.now.state()).toMatchObject({ text: 'Tea?\nOr coffee\nHi', caret: 17 })
  // The field of a phone tells one more letter before it hears of them.
  typed.now.type('Hi!')
  expect(typed.now.text()).toBe('Tea?\nOr coffee\nHi!')
  expect(typed.now.take()).toEqual(typed.first)
  typed.now.settle(true)
  typed.now.settle(true)

  const sent = await visit()
  expect(sent.now.take()).toMatchObject({ content: 'Hi' })
  await sent.found
  expect(sent.now.text()).toBe('Tea?\nOr coffee')
  sent.now.settle(true)
  expect(sent.now.take()).toEqual(sent.first)
  sent.now.settle(true)
  sent.now.settle(true)

  const lost = await visit()
  const hi = lost.now.take()
  await lost.found
  lost.now.settle(false)
  expect(lost.now.text()).toBe('Hi\nTea?\nOr coffee')
  expect([lost.now.take(), lost.now.settle(true)]).toEqual([hi, lost.first])
  expect(lost.now.settle(true)).toMatchObject({ content: 'Or coffee' })
  lost.now.settle(true)
})

test("what a phone's field tells before it has heard of the words that are back takes none of them away", async () => {
  const composer = await opened()
  composer.type('Tea?')
  composer.take()
  composer.settle(false)
  for (const typed of ['O', 'Or', 'Tea?\nOr c']) composer.type(typed)
  expect(composer.text()).toBe('Tea?\nOr c')

  // The app had ended between two messages.
  const key = nextChat()
  const last = { id: 'first', text: 'Tea?' }
  await writeDraft(composerKey(key), { text: 'Or coffee', last, next: null, below: null, isGoing: true })
  const later = openComposer<ChatMessage>(composerKey(key))
  const found = later.open()
  later.type('Hi')
  await found
  later.type('Hi!')
  expect(later.text()).toBe('Tea?\nOr coffee\nHi!')
})

test('where the newest words go over the first, they keep their id', async () => {
  const composer = await opened()
  composer.type('Home at six')
  const first = composer.take('same')
  composer.settle(false)
  composer.type('Home at seven')
  expect(composer.take('same')).toMatchObject({ id: first?.id, content: 'Home at seven' })
  composer.settle(false)
  composer.type('Home at eight')
  expect(composer.take()?.id).not.toBe(first?.id)
  composer.settle(true)
})

test('what shows among the messages needs no second sending', async () => {
  const composer = await opened()
  composer.type('Hi')
  composer.reply(ann)
  const { id = '' } = composer.take() ?? {}
  composer.type('How are you?')
  expect(composer.last()).toBeNull()
  composer.settle(false)
  expect([composer.last()?.id, composer.state().replyTo]).toEqual([id, ann])
  composer.arrived(id)
  expect([composer.text(), composer.last(), composer.state().replyTo]).toEqual(['How are you?', null, null])
})

test('who deletes words that came back has nothing unsaved when they leave', async () => {
  const key = nextChat()
  const composer = await opened(key)
  composer.type('Never mind')
  composer.take()
  composer.settle(false)
  await composer.keep()
  const kept = () => readDraft(composerKey(key))
  expect(await kept()).toMatchObject({ text: 'Never mind' })
  composer.type('')
  await composer.keep()
  expect(await kept()).toBeNull()
})

test('an edit leaves what was being written alone, and is no draft', async () => {
  const key = nextChat()
  const composer = await opened(key)
  composer.type('Half a sent')
  composer.reply(ann)
  composer.edit(ben)
  composer.type('From Ben himself')
  expect(composer.unsent.text()).toBe('Half a sent')
  expect(composer.state()).toMatchObject({ text: 'From Ben himself', replyTo: null })
  composer.reply(other)
  expect(composer.state()).toMatchObject({ text: 'From Ben himself', editing: ben, replyTo: other })
  await composer.keep()
  expect(await readDraft(`wendlow:chat:draft:dm:${key.id}:me`)).toMatchObject({ text: 'Half a sent' })
  composer.edit(null)
  expect(composer.state()).toMatchObject({ text: 'Half a sent', replyTo: other })
  const keys = await store.keys()
  expect(keys.filter(isDraftOf('me'))).toContain(`wendlow:chat:draft:dm:${key.id}:me`)
})

test.each([
  ['after its chat was left', null],
  ['while another message is being edited', other],
])('the words of an edit that fails %s are back', async (_, meanwhile) => {
  const key = nextChat()
  const composer = await opened(key)
  let fail = () => {}
  const failing = new Promise<void>((done) => {
    fail = done
  })
  const saving = composer.saveEdit(async () => {
    await failing
    composer.editAgain(ann, 'From Anna')
  })
  composer.type('Hi')
  composer.take()
  composer.settle(true)
  if (meanwhile) composer.edit(meanwhile, 'From Benny')
  fail()
  await saving
  const now = await opened(key)
  if (meanwhile) {
    expect(now.state()).toMatchObject({ editing: meanwhile, text: 'From Benny' })
    now.edit(null)
  }
  expect(now.state()).toMatchObject({ editing: ann, text: 'From Anna' })
  // Seen there, it goes with the screen.
  const leave = hold(composerKey(key), now)
  await now.open()
  leave()
  expect(await opened(key)).not.toBe(now)
})

test('an edit that fails takes the field from nobody who is writing the next message, however long they think', async () => {
  const composer = await opened(nextChat())
  jest.useFakeTimers()
  composer.type('Com')
  composer.editAgain(ann, 'From Anna')
  jest.advanceTimersByTime(60_000)
  composer.type('Coming')
  expect(composer.state()).toMatchObject({ editing: null, text: 'Coming' })
  // Some send one line after another.
  composer.take()
  composer.settle(true)
  jest.advanceTimersByTime(1500)
  composer.type('So')
  jest.advanceTimersByTime(60_000)
  expect(composer.state()).toMatchObject({ editing: null, text: 'So' })
  composer.type('')
  jest.advanceTimersByTime(2100)
  expect(composer.state()).toMatchObject({ editing: ann, text: 'From Anna' })
  composer.edit(null)
  expect(composer.state()).toMatchObject({ editing: null, text: '' })
  // Whoever opens the same message before that finds those words.
  composer.type('Coming soon')
  composer.editAgain(ann, 'From Anna')
  composer.edit(ann, 'From Ann')
  expect(composer.text()).toBe('From Anna')
  composer.edit(null)
  expect(composer.state()).toMatchObject({ editing: null, text: 'Coming soon' })
  jest.useRealTimers()
})

test('an edit that fails is back also over words that had been left half written before it', async () => {
  const composer = await opened(nextChat())
  jest.useFakeTimers()
  composer.type('Half a th')
  composer.edit(ann, 'From Ann')
  composer.type('From Anna')
  composer.edit(null)
  composer.editAgain(ann, 'From Anna')
  jest.advanceTimersByTime(2100)
  expect(composer.state()).toMatchObject({ editing: ann, text: 'From Anna' })
  composer.edit(null)
  expect(composer.state()).toMatchObject({ editing: null, text: 'Half a th' })
  jest.useRealTimers()
})

test('the caret stands behind what was typed, put in or picked', async () => {
  const composer = await opened()
  composer.type('abcd')
  composer.caretAt(2)
  composer.insert('😀')
  expect(composer.state()).toMatchObject({ text: 'ab😀cd', caret: 4, isPut: true })
  composer.type('ab')
  expect(composer.state()).toMatchObject({ caret: 2, isPut: false })
  composer.write('see @ri', 4)
  expect(composer.state()).toMatchObject({ text: 'see @ri', caret: 4, isPut: true })
  composer.write('thanks')
  composer.append('@night_owl')
  expect(composer.text()).toBe('thanks @night_owl ')
})

test('a length in minutes and seconds', () => expect([7.9, 65, 750].map(clock)).toEqual(['0:07', '1:05', '12:30']))
