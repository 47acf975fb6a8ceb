import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson, type Person, writeLately } from '../../../../backend/testing'
import { startChat } from '../direct/start-chat'
import type { Chat } from './inbox-rules'
import { loadChats, moveChat } from './inbox-store'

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
