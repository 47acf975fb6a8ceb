import { backend } from '@/core/data/backend'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { loadBotChats, markBotChatRead, setBotChat } from './bot-chats-store'
import { MOST, type Talk } from './talk-rules'
import { loadLive, loadNews, loadTalk, pressButton, sendToBot } from './talk-store'

let me: Person
let maker: Person
let chat: string

beforeAll(async () => {
  ;[me, maker] = await Promise.all([newPerson(), newPerson(undefined, 'Mia')])
  await backend.auth.signInWithPassword({ email: me.email, password: me.password })
})
afterAll(() => backend.auth.stopAutoRefresh())

beforeEach(async () => {
  const _username = `c${crypto.randomUUID().slice(0, 8)}_bot`
  await maker.client.rpc('create_bot', { _username, _name: 'Tea' })
  chat = (await me.client.rpc('bot_open_chat', { _username })).data
})
afterEach(() => operate('delete from bots where owner_id = $1', [maker.id]))

const botSays = (count: number, more = 'null') =>
  operate(
    `insert into bot_messages (chat_id, user_id, from_bot, body, buttons)
     select $1, $2, true, 'No. ' || n, ${more}::jsonb from generate_series(1, $3::int) n returning id`,
    [chat, me.id, count],
  )
async function now(): Promise<Talk> {
  const talk = await loadTalk(chat)
  if (talk.state !== 'ready') throw new Error(talk.state)
  return talk.value
}
async function after(talk: Talk): Promise<Talk> {
  const news = await loadNews(chat, talk.until)
  if (news.state !== 'ready') throw new Error(news.state)
  return news.value ? news.value(talk) : talk
}

test('a chat goes on after its bot has tidied up more than one answer holds', async () => {
  await botSays(260)
  const before = await now()
  expect([before.messages.length, before.messages.at(-1)?.body]).toEqual([MOST, 'No. 260'])
  await operate("update bot_messages set deleted_at = now(), body = '' where chat_id = $1", [chat])
  await botSays(1)
  const tidied = await after(before)
  expect(tidied.messages.filter(({ deletedAt }) => !deletedAt).map(({ body }) => body)).toEqual(['No. 1'])
  expect(await after(tidied)).toBe(tidied)
  await sendToBot(chat, { id: crypto.randomUUID(), content: 'Thanks', replyToId: null })
  expect((await after(tidied)).messages.at(-1)).toMatchObject({ fromBot: false, body: 'Thanks' })
})

test('a press is answered once', async () => {
  const [said] = await botSays(1, `'[[{"text":"Yes","data":"y"}]]'`)
  const id = String(said?.id)
  const press = { id: crypto.randomUUID(), messageId: id, data: 'y' }
  expect(await pressButton(press)).toMatchObject({ state: 'ready' })
  await operate("update bot_presses set answered_at = now(), text = 'Noted' where message_id = $1", [id])
  const answer = { messageId: id, data: 'y', text: 'Noted', isAlert: false }
  expect(await loadLive(chat)).toEqual({ state: 'ready', value: { busy: null, answers: [answer] } })
  expect(await loadLive(chat)).toEqual({ state: 'ready', value: { busy: null, answers: [] } })
  // Sent again, because its own answer was lost, it is the same press.
  expect(await pressButton(press)).toMatchObject({ state: 'ready' })
  expect(await operate('select id from bot_presses where message_id = $1', [id])).toEqual([{ id: press.id }])
})

test('the list tells of what is new, until it was read', async () => {
  const mine = async () => {
    const chats = await loadBotChats()
    return chats.state === 'ready' ? chats.value.find(({ chatId }) => chatId === chat) : chats
  }
  expect(await mine()).toMatchObject({ name: 'Tea', ownerName: 'Mia', lastBody: null, unread: false })
  await botSays(1)
  expect(await mine()).toMatchObject({ lastBody: 'No. 1', lastFromBot: true, unread: true })
  const seen = (await now()).messages.at(-1)?.createdAt ?? ''
  await botSays(1)
  await markBotChatRead(chat, seen)
  expect(await mine()).toMatchObject({ unread: true })
  await markBotChatRead(chat, (await now()).messages.at(-1)?.createdAt ?? '')
  await setBotChat(chat, { muted: true })
  expect(await mine()).toMatchObject({ unread: false, muted: true, blocked: false })
})
