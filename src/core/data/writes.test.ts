import { newPerson } from '../../../backend/testing'
import { uuidv4 } from '../ids'
import { backend } from './backend'
import { hasRead, onChanged, type TableName } from './changed'
import { beginTry, onTakenBack, recall, sentSomething } from './unanswered'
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

/** The next insert that is done arrives, or what else is named, and its answer doesn't. */
function loseAnswer(method = 'POST') {
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    if (init?.method !== method || !answer.ok) return answer
    globalThis.fetch = realFetch
    throw new TypeError('fetch failed')
  }
}

/** As after a new start: the phone remembers so many tries and no more, and the draft is of an older version. */
function forgetTries(id: string) {
  for (let other = 0; other < 200; other += 1) beginTry('habits', other, {})({ state: 'ready', value: null })
  recall(sentSomething('habits', id))
}

const told = () => new Promise((done) => setTimeout(done, 60))
const habitsOfMine = async () => (await me.client.from('habits').select('id, name, icon').order('name')).data

test('sent again, words write nothing over what another phone has changed, and others correct them', async () => {
  const id = uuidv4()
  const save = (name: string) => addOnce('habits', { id, user_id: me.id, name, icon: '🚶' }, { back: ['name'] })
  loseAnswer()
  expect(await save('Walk')).toMatchObject({ state: 'failed', why: 'offline' })
  await me.client.from('habits').update({ name: 'Stroll' }).eq('id', id)
  expect(await save('Walk')).toEqual({ state: 'ready', value: { name: 'Stroll' } })
  await told()
  expect(new Set(heard.flat())).toEqual(new Set(['habits']))

  const next = uuidv4()
  const correct = (name: string) => addOnce('habits', { id: next, user_id: me.id, name, icon: '🏊' })
  loseAnswer()
  await correct('Swm')
  await me.client.from('habits').update({ icon: '🌊' }).eq('id', next)
  expect(await correct('Swim')).toMatchObject({ state: 'ready' })
  expect(await habitsOfMine()).toEqual([
    { id, name: 'Stroll', icon: '🚶' },
    { id: next, name: 'Swim', icon: '🌊' },
  ])
})

test.each([
  ['its table', () => backend.from('friend_notes').select('id')],
  ['another with it', () => backend.from('friend_pages').select('id, notes:friend_notes!inner(id)')],
  ['a procedure, by a load that follows it', async () => hasRead('friend_notes')],
])('once somebody has read %s, other words are another entry, which is itself stored once', async (_, read) => {
  const { data: page } = await me.client
    .from('friend_pages')
    .insert({ owner_id: me.id, name: 'Ada' })
    .select('id')
    .single()
  const client_id = uuidv4()
  const say = (body: string) =>
    addOnce(
      'friend_notes',
      { client_id, friend_id: page?.id, kind: 'note', body, local_date: '2026-05-01' },
      { by: 'client_id', tells: ['body'], back: ['id', 'body'] },
    )
  loseAnswer()
  await say('one')
  await read()
  loseAnswer()
  await say('two')
  expect(await say('two!')).toMatchObject({ state: 'ready', value: { body: 'two!' } })
  const { data } = await me.client.from('friend_notes').select('body').eq('friend_id', page?.id).order('body')
  expect(data).toEqual([{ body: 'one' }, { body: 'two!' }])
})

test('words of an earlier run of the app are never written over', async () => {
  const id = uuidv4()
  await me.client.from('habits').insert({ id, user_id: me.id, name: 'Read' })
  await addOnce('habits', { id, user_id: me.id, name: 'Run' }, { tells: ['name'] })
  expect((await habitsOfMine())?.map(({ name }) => name)).toEqual(expect.arrayContaining(['Read', 'Run']))
})

test('words that took the place of others whose answer got lost stand there once, also after a new start', async () => {
  const id = uuidv4()
  const save = (name: string) =>
    addOnce(
      'habits',
      { id, user_id: me.id, name },
      { tells: ['name'], withdraw: (first) => deleteOne('habits', first) },
    )
  for (const name of ['Sew', 'Knit']) {
    loseAnswer()
    expect(await save(name)).toMatchObject({ why: 'offline' })
  }
  // The second one is withdrawn, and then the answer to the next gets lost.
  forgetTries(id)
  expect(await save('Knit')).toMatchObject({ state: 'ready' })
  expect((await habitsOfMine())?.filter(({ name }) => /Sew|Knit/.test(name))).toHaveLength(1)
})

test.each([
  ['other words', 'Day 12 without sugar', null, ['Day 11 without sugar']],
  ['other words, also where the answer to that gets lost,', 'Day 12 without sugar', 'DELETE', ['Day 11 without sugar']],
  ['the same words', 'Day 11 without sugar', null, []],
])('whoever posts %s without a name hears what was taken back for that', async (_, next, lost, told) => {
  const id = uuidv4()
  const post = (content: string, is_anonymous: boolean) =>
    addOnce(
      'thoughts',
      { id, user_id: me.id, content, is_anonymous },
      {
        tells: ['content', 'is_anonymous'],
        apart: ['is_anonymous'],
        withdraw: (first) => deleteOne('thoughts', first),
      },
    )
  const heard: string[] = []
  const stop = onTakenBack((_table, before) => heard.push(`${before.content}`))
  loseAnswer()
  await post('Day 11 without sugar', false)
  if (lost) loseAnswer(lost)
  expect(await post(next, true)).toMatchObject({ state: 'ready' })
  stop()
  const { data } = await me.client.from('thoughts').select('content, is_anonymous').eq('user_id', me.id)
  expect([heard, data]).toEqual([told, [{ content: next, is_anonymous: true }]])
  await me.client.from('thoughts').delete().eq('user_id', me.id)
})

test('what rules refuse is told from what is done', async () => {
  const other = await newPerson()
  const id = uuidv4()
  await other.client.from('habits').insert({ id, user_id: other.id, name: 'Theirs' })
  expect(await updateOne('habits', id, { name: 'Mine' })).toMatchObject({ state: 'failed', why: 'gone' })
  expect(await deleteOne('habits', uuidv4())).toMatchObject({ state: 'ready' })
  expect(await addOnce('habits', { id, name: 'Mine' })).toMatchObject({ why: 'taken' })
  expect(await addOnce('habits', { id: uuidv4(), name: '' })).toMatchObject({ why: 'refused' })
  expect((await other.client.from('habits').select('name').eq('id', id)).data).toEqual([{ name: 'Theirs' }])
})
