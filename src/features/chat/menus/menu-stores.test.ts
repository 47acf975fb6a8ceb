import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate, type Person, writeLately } from '../../../../backend/testing'
import type { ThreadKey } from '../thread/chat-message'
import { edit, unsend } from '../thread/message-actions'
import { openThread, shownOf } from '../thread/thread-store'
import { deleteTalk, renameTalk } from './chat-store'
import { loadForwardTargets, makeForwarding } from './forward-store'
import { loadEarlierWords, saveToDay, setPinned } from './message-store'

let me: Person
let ann: Person
let circle: string
let talk: string
beforeAll(async () => {
  ;[me, ann] = await Promise.all([newPerson(undefined, 'Me'), newPerson(undefined, 'Ann')])
  await backend.auth.signInWithPassword(me)
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  circle = made.data?.id ?? ''
  await me.client.rpc('join_circle', { code: made.data?.join_code })
  await writeLately(me, ann)
  talk = (await me.client.rpc('start_dm', { _peer: ann.id })).data
})
afterAll(() => backend.auth.stopAutoRefresh())

const crew = (): ThreadKey => ({ uid: me.id, kind: 'circle', id: circle, channelId: null })

async function say(who: Person, content: string): Promise<string> {
  const id = uuidv4()
  const { error } = await who.client.from('circle_messages').insert({ id, circle_id: circle, user_id: who.id, content })
  if (error) throw error
  return id
}

test('what somebody wrote before their edits is theirs alone', async () => {
  const id = await say(me, 'At five')
  await edit(crew(), id, 'At six', ['At five'])
  await edit(crew(), id, 'At seven', ['At six'])
  expect(await loadEarlierWords(id)).toMatchObject({ value: [{ content: 'At six' }, { content: 'At five' }] })
  expect((await ann.client.from('circle_message_edits').select('id').eq('message_id', id)).data).toEqual([])
})

test('only who leads a circle pins, and takes back what its host said without changing it', async () => {
  const id = await say(ann, 'Rules')
  expect(await setPinned(id, true)).toMatchObject({ message: expect.stringContaining('only the circle owner') })
  const [post] = await operate<{ id: string }>(
    `insert into circle_messages (circle_id, content, bot_payload) values ($1, 'Who is in?', '{}') returning id`,
    [circle],
  )
  expect(await unsend(crew(), post?.id ?? '')).toMatchObject({ state: 'failed', why: 'gone' })

  await operate(`update circle_members set role = 'admin' where (circle_id, user_id) = ($1, $2)`, [circle, me.id])
  expect((await setPinned(id, true)).state).toBe('ready')
  const words = await backend
    .from('circle_messages')
    .update({ content: 'Mine' })
    .eq('id', post?.id ?? '')
    .select('id')
  expect(words.data ?? []).toEqual([])
  expect((await unsend(crew(), post?.id ?? '')).state).toBe('ready')
})

test('a message is kept on the day, unless it was taken back', async () => {
  const id = await say(ann, 'Well done')
  expect((await saveToDay(id)).state).toBe('ready')
  await ann.client.from('circle_messages').update({ deleted_at: new Date().toISOString() }).eq('id', id)
  expect(await saveToDay(id)).toMatchObject({ message: expect.stringContaining('save:not_found') })
})

test('a message goes to each chat once, with a copy of its file', async () => {
  const path = `${ann.id}/1.txt`
  await ann.client.storage.from('chat-media').upload(path, 'milk', { contentType: 'text/plain' })
  const row = { id: uuidv4(), circle_id: circle, user_id: ann.id, media_url: path }
  await ann.client.from('circle_messages').insert(row)

  await me.client.rpc('create_circle_v2', { circle_name: 'book club' })
  const targets = await loadForwardTargets()
  expect(targets).toMatchObject({
    value: [
      { kind: 'dm', id: talk, label: 'Ann' },
      { kind: 'circle', label: 'book club' },
      { kind: 'circle', label: 'Crew' },
    ],
  })
  const [toAnn] = targets.state === 'ready' ? targets.value : []
  if (!toAnn) throw new Error('No chat')
  const forward = () => makeForwarding(me.id, { id: row.id, mediaUrl: path })('', toAnn)
  const send = globalThis.fetch
  const losing = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init)
    if (init?.method === 'POST' && /rest\/v1\/messages/.test(String(input))) throw new TypeError('fetch failed')
    return answer
  })
  expect(await forward()).toMatchObject({ why: 'offline' })
  losing.mockRestore()
  expect((await forward()).state).toBe('ready')
  const { data } = await ann.client.from('messages').select('media_url').eq('conversation_id', talk)
  expect(data).toEqual([{ media_url: expect.stringMatching(`^${me.id}/fwd-`) }])
  const copy = await ann.client.storage.from('chat-media').download(data?.[0]?.media_url)
  expect(await copy.data?.text()).toBe('milk')
})

test('a chat of two is called and deleted by each for themselves', async () => {
  expect((await renameTalk(me.id, talk, 'Annie', ['Ann'])).state).toBe('ready')
  // Another phone still shows the first name.
  expect(await renameTalk(me.id, talk, 'My friend', ['Ann'])).toMatchObject({ why: 'newer' })
  expect((await renameTalk(me.id, talk, 'My friend', ['Ann', 'Annie'])).state).toBe('ready')
  const titles = async (who: Person) =>
    ((await who.client.rpc('inbox_rows')).data as { id: string; title: string }[])
      .filter(({ id }) => id === talk)
      .map(({ title }) => title)
  expect([await titles(me), await titles(ann)]).toEqual([['My friend'], ['Me']])

  const thread: ThreadKey = { uid: me.id, kind: 'dm', id: talk, channelId: null }
  const write = (content: string) =>
    ann.client.from('messages').insert({ conversation_id: talk, user_id: ann.id, content })
  const held = async () => {
    await openThread(thread)
    return shownOf(thread).messages.map(({ content }) => content)
  }
  await write('Before')
  expect(await held()).toContain('Before')
  expect((await deleteTalk(me.id, talk)).state).toBe('ready')
  expect([await titles(me), await titles(ann)]).toEqual([[], ['Me']])
  await write('Since')
  expect([await titles(me), await held()]).toEqual([['My friend'], ['Since']])
  // Another phone of theirs may hold the old words, and learns up to when.
  const [opening] = (await me.client.rpc('chat_opening', { _kind: 'dm', _id: talk })).data
  const { data } = await ann.client.from('messages').select('content').lte('created_at', opening.history_from)
  expect(data?.map(({ content }) => content)).toContain('Before')
})
