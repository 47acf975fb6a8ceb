import { newPerson } from '../../../backend/testing'
import { uuidv4 } from '../ids'
import { backend } from './backend'
import { onChanged, type TableName } from './changed'
import { addOnce, deleteOne, updateOne } from './writes'

const realFetch = globalThis.fetch
let me: Awaited<ReturnType<typeof newPerson>>
let heard: TableName[][] = []
const stop = onChanged((tables) => heard.push([...tables]))

beforeAll(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterEach(() => {
  globalThis.fetch = realFetch
  heard = []
})
afterAll(() => {
  stop()
  return backend.auth.stopAutoRefresh()
})

/** The next insert arrives, and its answer doesn't. */
function loseAnswer() {
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    if (init?.method !== 'POST') return answer
    globalThis.fetch = realFetch
    throw new TypeError('fetch failed')
  }
}

const told = () => new Promise((done) => setTimeout(done, 60))
const habitsOfMine = async () => (await me.client.from('habits').select('id, name, icon').order('name')).data

test('a form that is sent again is one row, with the newest words', async () => {
  const id = uuidv4()
  const save = (name: string) =>
    addOnce('habits', { id, user_id: me.id, name, icon: '🚶' }, { again: 'update', back: ['name'] })
  loseAnswer()
  expect(await save('Walk')).toMatchObject({ state: 'failed', why: 'offline' })
  expect(await save('Walk')).toEqual({ state: 'ready', value: { name: 'Walk' } })
  expect(await save('Long walk')).toMatchObject({ state: 'ready', value: { name: 'Long walk' } })
  expect(await habitsOfMine()).toEqual([{ id, name: 'Long walk', icon: '🚶' }])
  await told()
  expect(new Set(heard.flat())).toEqual(new Set(['habits']))
})

test('the next entry of a line never writes over the last, and is itself stored once', async () => {
  const page = uuidv4()
  await addOnce('friend_pages', { id: page, name: 'Ada' }, { again: 'update' })
  const client_id = uuidv4()
  const say = (body: string) =>
    addOnce(
      'friend_notes',
      { client_id, friend_id: page, kind: 'note', body, local_date: '2026-05-01' },
      { by: 'client_id', again: 'new', tells: ['body'], back: ['id', 'body'] },
    )
  loseAnswer()
  await say('one')
  const answers = [await say('two'), await say('two'), await say('one')]
  expect(answers).toMatchObject(['two', 'two', 'one'].map((body) => ({ state: 'ready', value: { body } })))
  const { data } = await me.client.from('friend_notes').select('body').order('body')
  expect(data).toEqual([{ body: 'one' }, { body: 'two' }])
})

test('what rules refuse is told from what is done', async () => {
  const other = await newPerson()
  const id = uuidv4()
  await other.client.from('habits').insert({ id, user_id: other.id, name: 'Theirs' })
  expect(await updateOne('habits', id, { name: 'Mine' })).toMatchObject({ state: 'failed', why: 'gone' })
  expect(await deleteOne('habits', uuidv4())).toMatchObject({ state: 'ready' })
  expect(await addOnce('habits', { id, name: 'Mine' }, { again: 'update' })).toMatchObject({ why: 'taken' })
  expect(await addOnce('habits', { id: uuidv4(), name: '' }, { again: 'update' })).toMatchObject({ why: 'refused' })
  expect((await other.client.from('habits').select('name').eq('id', id)).data).toEqual([{ name: 'Theirs' }])
})
