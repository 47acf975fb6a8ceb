import { backend } from '@/core/data/backend'
import { copiesOf } from '@/core/data/copies'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { newPerson, type Person, writeLately } from '../../../../backend/testing'
import { startChat } from '../direct/start-chat'
import type { ThreadKey } from '../thread/chat-message'
import { openThread, shownOf } from '../thread/thread-store'
import type { Chat } from './inbox-rules'
import { loadChats, moveChat } from './inbox-store'

// What draws nothing has no app that comes and goes.
jest.mock('@/platform/app-state', () => ({ onAppState: () => () => {}, isInFront: () => true }))

let me: Person
let other: Person

beforeAll(async () => {
  ;[me, other] = await Promise.all([newPerson(undefined, 'Ada'), newPerson(undefined, 'Bo')])
  await writeLately(me, other)
  await backend.auth.signInWithPassword(me)
})
afterAll(() => backend.auth.stopAutoRefresh())

async function chats(): Promise<Chat[]> {
  const answer = await loadChats(me.id)
  return answer.state === 'ready' ? answer.value : []
}
const say = (who: Person, conversation_id: string, content: string) =>
  who.client.from('messages').insert({ id: uuidv4(), conversation_id, user_id: who.id, content })

test('an archived chat comes back with the next word, and with none before', async () => {
  const started = await startChat(other.id)
  const id = started.state === 'ready' ? started.value : ''
  await say(other, id, 'Hello')
  const [chat] = await chats()
  expect(chat).toMatchObject({ id, kind: 'dm', title: 'Bo', last: 'Hello', unread: 1, isArchived: false })
  if (!chat) return

  expect(await moveChat(me.id, chat, 'pin')).toMatchObject({ state: 'ready' })
  expect((await chats())[0]?.pinnedAt).toBeTruthy()
  expect(await moveChat(me.id, chat, 'archive')).toMatchObject({ state: 'ready' })
  expect((await chats())[0]).toMatchObject({ isArchived: true, pinnedAt: null })
  await say(other, id, 'Are you there?')
  expect((await chats())[0]).toMatchObject({ isArchived: false, unread: 2, last: 'Are you there?' })

  // It came while the list still showed the word before it.
  expect(await moveChat(me.id, chat, 'archive')).toMatchObject({ state: 'ready' })
  expect((await chats())[0]).toMatchObject({ isArchived: false, last: 'Are you there?' })
})

test('there is room for five pinned chats', async () => {
  const circles = await Promise.all(
    Array.from({ length: 6 }, (_, place) => me.client.rpc('create_circle_v2', { circle_name: `Circle ${place}` })),
  )
  expect(circles.every(({ error }) => !error)).toBe(true)
  const mine = (await chats()).filter(({ kind }) => kind === 'circle')
  const answers = []
  for (const chat of mine) answers.push(await moveChat(me.id, chat, 'pin'))
  expect(answers.map(({ state }) => state)).toEqual([...Array(5).fill('ready'), 'failed'])
  expect(answers.at(-1)).toMatchObject({ message: 'too_many_pins' })
})

test('a chat that was deleted on another phone leaves no old words on this one', async () => {
  const started = await startChat(other.id)
  const id = started.state === 'ready' ? started.value : ''
  const key: ThreadKey = { uid: me.id, kind: 'dm', id, channelId: null }
  const kept = async () => (await store.get(`${copiesOf(me.id)}chat:dm:${id}:`)) ?? ''
  const until = async (isSo: (copy: string) => boolean) => {
    for (let tries = 0; !isSo(await kept()) && tries < 100; tries += 1)
      await new Promise((done) => setTimeout(done, 50))
    return { copy: isSo(await kept()), shown: shownOf(key).messages.map(({ content }) => content) }
  }
  const deleteElsewhere = () =>
    me.client.from('conversation_members').delete().match({ conversation_id: id, user_id: me.id })

  await say(other, id, 'Our secret')
  await openThread(key)
  expect(await until((copy) => copy.includes('Our secret'))).toMatchObject({ copy: true })
  await deleteElsewhere()
  // It is back in the list before this phone has looked at that.
  await say(other, id, 'A new word')
  await openThread(key)
  await chats()
  expect(await until((copy) => !copy.includes('Our secret') && copy.includes('A new word'))).toEqual({
    copy: true,
    shown: ['A new word'],
  })
  await deleteElsewhere()
  await chats()
  expect(await until((copy) => !copy)).toEqual({ copy: true, shown: [] })
})
