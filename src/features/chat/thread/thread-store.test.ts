import { backend } from '@/core/data/backend'
import { isDraftOf } from '@/core/data/drafts'
import { uuidv4 } from '@/core/ids'
import { setFeatures } from '@/core/joins'
import { store } from '@/platform/store'
import { openComposer } from '@/ui/chat/composer-store'
import { hangingUp } from '../../../../backend/realtime/hanging-up'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { composerKey } from '../composer/use-composer'
import type { ChatMessage, ThreadKey } from './chat-message'
import { reach } from './jump'
import { edit, hide, react, unsend } from './message-actions'
import { readOpening } from './opening'
import { readMessages } from './rows'
import { discard, send } from './sending'
import { listenToChat } from './thread-live'
import {
  clearChat,
  closeThread,
  loadOlder,
  onThread,
  openThread,
  refresh,
  setThinned,
  shownOf,
  threadOf,
} from './thread-store'
import { readUnsent } from './unsent'

// What draws nothing has no app that comes and goes.
jest.mock('@/platform/app-state', () => ({ onAppState: () => () => {}, isInFront: () => true }))

let me: Person
let ann: Person
let circle: string
beforeAll(async () => {
  ;[me, ann] = await Promise.all([newPerson(undefined, 'Me'), newPerson(undefined, 'Ann')])
  await backend.auth.signInWithPassword(me)
  const { data } = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await me.client.rpc('join_circle', { code: data?.join_code })
  circle = data?.id ?? ''
})
afterAll(async () => {
  await hangingUp(() => backend.removeAllChannels())
  await backend.auth.stopAutoRefresh()
})

const crew = (): ThreadKey => ({ uid: me.id, kind: 'circle', id: circle, channelId: null })
const words = (key: ThreadKey) => shownOf(key).messages.map(({ content }) => content)
const words1 = (content: string, replyToId: string | null = null) => ({ id: uuidv4(), content, replyToId })

async function until(isSo: () => boolean, ms = 5000) {
  for (const end = Date.now() + ms; !isSo() && Date.now() < end; ) await new Promise((done) => setTimeout(done, 20))
}

test('what is sent stands there once, also when its answer got lost and it is sent again', async () => {
  await openThread(crew())
  expect(shownOf(crew())).toMatchObject({ state: 'ready', messages: [], older: 'none' })
  const hello = words1('Hello')
  const going = send(crew(), hello)
  expect(shownOf(crew()).messages).toMatchObject([{ content: 'Hello', sending: 'under way' }])
  expect((await going).state).toBe('ready')
  expect((await send(crew(), hello)).state).toBe('ready')
  expect((await send(crew(), words1('Again', hello.id))).state).toBe('ready')
  expect(words(crew())).toEqual(['Hello', 'Again'])
  const { data } = await backend.from('circle_messages').select('content').eq('circle_id', circle)
  expect(data).toHaveLength(2)

  const plans = await ann.client.rpc('create_circle_channel', { _circle: circle, _name: 'plans' })
  const there = { ...crew(), channelId: plans.data }
  expect((await send(there, hello)).state).toBe('ready')
  expect(words(there)).toEqual(['Hello'])
  const elsewhere = await backend
    .from('circle_messages')
    .select('content')
    .eq('channel_id', plans.data ?? '')
  expect(elsewhere.data).toEqual([{ content: 'Hello' }])
  await operate('delete from circle_messages where channel_id = $1', [plans.data])
})

test('sent once more, words stay as another phone has left them, and of quick edits the last one stays', async () => {
  const [changed, gone] = [words1('Tea at five?'), words1('Never mind')]
  for (const message of [changed, gone]) await send(crew(), message)
  const stored = () =>
    backend.from('circle_messages').select('content').in('id', [changed.id, gone.id]).order('content')
  await backend.from('circle_messages').update({ content: 'Tea at six?' }).eq('id', changed.id)
  await backend.from('circle_messages').update({ deleted_at: new Date().toISOString() }).eq('id', gone.id)
  for (const message of [changed, gone]) expect((await send(crew(), message)).state).toBe('ready')
  expect(words(crew())).toEqual(['Hello', 'Again', 'Tea at six?'])
  expect((await stored()).data).toEqual([{ content: 'Tea at six?' }, { content: null }])

  const usual = globalThis.fetch
  const slow = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (input, init) => {
    await new Promise((done) => setTimeout(done, 300))
    return usual(input, init)
  })
  await Promise.all(['Seven?', 'Eight?', 'Nine?'].map((content) => edit(crew(), changed.id, content, ['Tea at six?'])))
  slow.mockRestore()
  expect((await stored()).data?.[0]).toEqual({ content: 'Nine?' })
  expect(words(crew()).at(-1)).toBe('Nine?')
})

const say = async (content: string) => {
  const id = uuidv4()
  const row = { id, circle_id: circle, user_id: ann.id, content }
  const { error } = await ann.client.from('circle_messages').insert(row)
  if (error) throw error
  return id
}

test('words go out once the phone keeps their id: a new start would say them again under another', async () => {
  const place = composerKey(crew())
  const composer = openComposer<ChatMessage>(place)
  await composer.open()
  composer.type('Good night')
  const { set } = store
  const slowly = jest.spyOn(store, 'set').mockImplementation(async (...entry) => {
    await new Promise((done) => setTimeout(done, 100))
    await set(...entry)
  })
  const realFetch = globalThis.fetch
  let kept: string | null = null
  globalThis.fetch = async (input, init) => {
    if (init?.method === 'POST') kept = await store.get(place)
    return realFetch(input, init)
  }
  const taken = composer.take()
  const answer = taken && (await send(crew(), taken))
  globalThis.fetch = realFetch
  slowly.mockRestore()
  composer.settle(true)
  expect([answer?.state, kept]).toEqual(['ready', expect.stringContaining(taken?.id ?? 'none')])
})

test('what others wrote, changed and took back while the phone heard nothing stands right after it asks again', async () => {
  const [first, second] = [await say('One'), await say('Two')]
  await refresh(crew())
  await ann.client.from('circle_messages').update({ content: 'First' }).eq('id', first)
  await ann.client.from('circle_messages').update({ deleted_at: new Date().toISOString() }).eq('id', second)
  for (const content of ['Three', 'Four']) await say(content)
  await ann.client.from('circle_message_reactions').insert({ message_id: first, emoji: '👍' })
  await Promise.all([refresh(crew()), refresh(crew())])
  expect(words(crew()).slice(-3)).toEqual(['First', 'Three', 'Four'])
  const held = shownOf(crew()).messages.find(({ id }) => id === first)
  expect(held).toMatchObject({ reactions: [{ userId: ann.id, emoji: '👍' }], row: { author: { display_name: 'Ann' } } })
})

test('what was said while the line was dead comes also when one has written in the meantime', async () => {
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Quiet' })
    .single<{ id: string; join_code: string }>()
  await me.client.rpc('join_circle', { code: made.data?.join_code })
  const key = { ...crew(), id: made.data?.id ?? '' }
  const said = (content: string, ago: string) =>
    operate(
      `insert into circle_messages (circle_id, user_id, content, created_at, changed_at)
       values ($1, $2, $3, now() - $4::interval, now() - $4::interval)`,
      [key.id, ann.id, content, ago],
    )
  await operate('update circle_members set history_from = null where circle_id = $1', [key.id])
  await said('Heard', '5 minutes')
  await openThread(key)
  await said('Unheard', '1 minute')
  await send(key, words1('Mine'))
  await refresh(key)
  expect(words(key)).toEqual(['Heard', 'Unheard', 'Mine'])
})

/** What a new start of the app finds: what the phone keeps, and nothing in memory. */
const startAnew = () => void shownOf({ ...crew(), uid: ann.id })
const keptOnPhone = () => new Promise((done) => setTimeout(done, 800))

test('what was taken back stays away also where the live line is quicker than the phone', async () => {
  await say('Good morning')
  const gone = await say('Something cruel')
  await openThread(crew())
  await keptOnPhone()
  startAnew()
  await ann.client.from('circle_messages').update({ deleted_at: new Date().toISOString() }).eq('id', gone)
  await operate(
    `insert into circle_messages (circle_id, user_id, content, changed_at) values ($1, $2, 'Later', now() + '20 s')`,
    [circle, ann.id],
  )
  // The live line asks for what is new, and the phone finds its copy while the answer is on its way.
  const { get } = store
  const found = jest.spyOn(store, 'get').mockImplementation(async (key) => {
    await new Promise((done) => setTimeout(done, 100))
    return get(key)
  })
  const usual = globalThis.fetch
  const answered = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await usual(input, init)
    await new Promise((done) => setTimeout(done, 300))
    return answer
  })
  await Promise.all([openThread(crew()), refresh(crew())])
  found.mockRestore()
  answered.mockRestore()
  expect(words(crew()).slice(-1)).toEqual(['Later'])
  expect(words(crew())).not.toContain('Something cruel')
  await operate(`delete from circle_messages where content = 'Later'`)
  await closeThread(crew())
  await openThread(crew())
})

test.each([
  ['has the chat open', false],
  ['opens the chat later', true],
])('messages go with their writer’s account, also for whoever %s', async (_, isLater) => {
  const eve = await newPerson(undefined, 'Eve')
  await operate(`insert into circle_members (circle_id, user_id) values ($1, $2)`, [circle, eve.id])
  const row = { id: uuidv4(), circle_id: circle, user_id: eve.id, content: 'I was never here' }
  await eve.client.from('circle_messages').insert(row)
  await send(crew(), words1('Were you?', row.id))
  const tell = async () => {
    const opening = await readOpening('circle', circle)
    if (opening.state === 'ready') setThinned(crew(), opening.value?.thinnedAt ?? null)
  }
  await tell()
  const stop = onThread(crew(), () => {})
  await refresh(crew())
  expect(words(crew()).slice(-2)).toEqual(['I was never here', 'Were you?'])
  await keptOnPhone()
  if (isLater) startAnew()

  await operate('delete from auth.users where id = $1', [eve.id])
  await tell()
  if (isLater) await openThread(crew())
  await until(() => !words(crew()).includes('I was never here'))
  expect(words(crew())).not.toContain('I was never here')
  expect(shownOf(crew()).messages.at(-1)).toMatchObject({ content: 'Were you?', row: { quoted: null } })
  stop()
})

test('what could not be read is asked for again while somebody looks at it', async () => {
  const stop = onThread(crew(), () => {})
  await say('Over a broken line')
  const broken = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
  await refresh(crew())
  broken.mockRestore()
  expect([words(crew()).at(-1), shownOf(crew()).isCutOff]).not.toContain('Over a broken line')
  await until(() => !shownOf(crew()).isCutOff)
  expect(words(crew()).at(-1)).toBe('Over a broken line')
  stop()
})

test('a live word comes at once, with what it answers', async () => {
  onThread(crew(), () => {})
  listenToChat(crew())
  const [{ id } = { id: '' }] = shownOf(crew()).messages
  await until(() => backend.getChannels().some(({ state }) => state === 'joined'))
  const row = { id: uuidv4(), circle_id: circle, user_id: ann.id, content: 'Live', reply_to_message_id: id }
  await ann.client.from('circle_messages').insert(row)
  const last = () => shownOf(crew()).messages.at(-1)
  await until(() => !!last()?.row.quoted)
  expect(last()).toMatchObject({ content: 'Live', replyToId: id, row: { quoted: { content: 'Hello' } } })
})

test('older pages miss nothing of what was written in one moment', async () => {
  await operate(
    `insert into circle_messages (circle_id, user_id, content, created_at)
     select $1, $2, n::text, now() - case when n <= 100 then interval '2 days' else interval '1 day' end
     from generate_series(1, 150) n`,
    [circle, ann.id],
  )
  const key = { ...crew(), channelId: await general(), isGeneral: true }
  await openThread(key)
  expect(shownOf(key)).toMatchObject({ older: 'more', messages: { length: 40 } })
  while (shownOf(key).older === 'more') await loadOlder(key)
  const numbers = words(key).filter((content) => /^\d+$/.test(content))
  expect(new Set(numbers).size).toBe(150)
  expect(numbers).toHaveLength(150)
})

test('an older page that comes after the newest one was read anew leaves no gap', async () => {
  const key = { ...crew(), channelId: await general(), isGeneral: true }
  await closeThread(key)
  await openThread(key)
  const send = globalThis.fetch
  let answerOlder = () => {}
  const waiting = new Promise<void>((done) => {
    answerOlder = done
  })
  const slowly = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (/created_at=lte/.test(String(input))) await waiting
    return send(input, init)
  })
  const older = loadOlder(key)
  await operate(
    `insert into circle_messages (circle_id, user_id, content, created_at)
     select $1, $2, 'New ' || n, now() - (250 - n) * interval '1 second' from generate_series(1, 240) n`,
    [circle, ann.id],
  )
  await refresh(key)
  answerOlder()
  await older
  slowly.mockRestore()
  while (shownOf(key).older === 'more') await loadOlder(key)
  const sql = 'select id from circle_messages where circle_id = $1 and deleted_at is null'
  const stored = await operate(sql, [circle])
  expect(shownOf(key).messages.length).toBe(stored.length)

  // So much changed at once that it isn't read one by one: who reads far up stays there, without what was taken back.
  const [top, gone] = shownOf(key).messages
  await operate('update circle_messages set deleted_at = now() where id = $1', [gone?.id])
  await operate("update circle_messages set view_once = false where circle_id = $1 and content like 'New %'", [circle])
  await refresh(key)
  expect(shownOf(key).messages[0]?.id).toBe(top?.id)
  expect(shownOf(key).messages.length).toBe(stored.length - 1)
})

const general = async () => {
  const found = await operate<{ id: string }>('select id from circle_channels where circle_id = $1', [circle])
  return found[0]?.id ?? ''
}

test('changes show at once, and go back where the server refuses them', async () => {
  const mine = words1('Mine')
  await send(crew(), mine)
  const theirs = await say('Theirs')
  await refresh(crew())
  const now = (id: string) => shownOf(crew()).messages.find((message) => message.id === id)

  const editing = edit(crew(), mine.id, 'Mine, better', [mine.content])
  expect(now(mine.id)?.content).toBe('Mine, better')
  await editing
  expect(now(mine.id)).toMatchObject({ content: 'Mine, better', editedAt: expect.any(String) })
  const usual = globalThis.fetch
  let isLost = false
  const lost = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await usual(input, init)
    if (isLost || init?.method !== 'PATCH') return answer
    isLost = true
    await refresh(crew())
    throw new TypeError('fetch failed')
  })
  expect((await edit(crew(), mine.id, 'Mine, best', ['Mine, better'])).state).toBe('ready')
  lost.mockRestore()
  const refused = edit(crew(), theirs, 'Not mine', ['Theirs'])
  expect(now(theirs)?.content).toBe('Not mine')
  expect(await refused).toMatchObject({ state: 'failed', why: 'gone' })
  expect(now(theirs)?.content).toBe('Theirs')

  // A page that is read anew is late, and doesn't know of what was pressed since it was asked for.
  threadOf(crew()).pagedAt = 0
  const late = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await usual(input, init)
    if (!`${input}`.includes('/circle_messages?select')) return answer
    late.mockRestore()
    await react(crew(), theirs, '🔥')
    return answer
  })
  const counts: unknown[] = []
  const stop = onThread(crew(), () => counts.push(now(theirs)?.reactions.length))
  await refresh(crew())
  stop()
  expect(counts.join('')).toMatch(/^0*1+$/)
  await react(crew(), theirs, '🔥')

  const reacting = [react(crew(), theirs, '❤️'), react(crew(), theirs, '👍')]
  expect(now(theirs)?.reactions.map(({ emoji }) => emoji)).toEqual(['❤️', '👍'])
  await Promise.all(reacting)
  await react(crew(), theirs, '👍')
  expect(now(theirs)?.reactions).toEqual([{ userId: me.id, emoji: '❤️' }])
  await Promise.all([react(crew(), theirs, '❤️'), react(crew(), theirs, '❤️'), react(crew(), theirs, '❤️')])
  expect(now(theirs)?.reactions).toEqual([])
  const { data } = await backend.from('circle_message_reactions').select('emoji').eq('message_id', theirs)
  expect(data).toEqual([])

  await hide(crew(), theirs)
  await unsend(crew(), mine.id)
  await refresh(crew())
  expect([now(theirs), now(mine.id)]).toEqual([undefined, undefined])
})

test('a far message comes with all that stands between, and what was cleared stays away', async () => {
  const key = { ...crew(), channelId: await general(), isGeneral: true }
  const [oldest] = shownOf(key).messages
  await closeThread(key)
  await openThread(key)
  expect(shownOf(key).messages.length).toBeLessThanOrEqual(40)
  expect(await reach(key, oldest?.id ?? '')).toBeNull()
  expect(shownOf(key).messages[0]?.createdAt).toBe(oldest?.createdAt)
  expect(await reach(key, uuidv4())).toBe('That message is no longer here')

  // Also in a channel whose newer words this phone hasn't read, and from one in which nothing was said.
  const [plans, quiet] = await Promise.all(
    ['later', 'quiet'].map((_name) => ann.client.rpc('create_circle_channel', { _circle: circle, _name })),
  )
  const there = { ...crew(), channelId: plans?.data ?? '' }
  const row = { circle_id: circle, user_id: ann.id, content: 'Elsewhere', channel_id: there.channelId }
  await ann.client.from('circle_messages').insert(row)
  const empty = { ...crew(), channelId: quiet?.data ?? '' }
  await clearChat(empty)
  await openThread(there)
  expect([words(key), words(there)]).toEqual([[], []])
  expect(await reach(key, oldest?.id ?? '')).toBe('You cleared that message from this phone')
  await say('After')
  await refresh(key)
  expect(words(key)).toEqual(['After'])
})

test('what is said while a chat is being cleared stays, also where the phone has a fast clock', async () => {
  const key = { ...crew(), channelId: await general(), isGeneral: true }
  await say('Before')
  await refresh(key)
  const usual = globalThis.fetch
  const slow = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...asked) => {
    await say('Meanwhile')
    return usual(...asked)
  })
  const fast = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 300_000)
  const clearing = clearChat(key)
  fast.mockRestore()
  await clearing
  slow.mockRestore()
  await refresh(key)
  expect(words(key)).toEqual(['Meanwhile'])
})

test('whoever signs in next finds nothing of it, and signing out asks about what did not go out', async () => {
  const file = { kind: 'voice' as const, uri: 'wendlow-files:///gone.m4a', name: null }
  const answer = await send(crew(), { ...words1(''), file })
  expect(answer).toMatchObject({ state: 'failed' })
  expect(shownOf(crew()).messages.at(-1)).toMatchObject({ sending: 'failed', file })
  await new Promise((done) => setTimeout(done, 1000))
  const keys = (await store.keys()).filter((key) => /chat/.test(key))
  expect(keys.length).toBeGreaterThan(2)
  expect(keys.filter((key) => !key.includes(me.id))).toEqual([])
  expect(keys.filter(isDraftOf(me.id))).toHaveLength(1)
  expect(shownOf({ ...crew(), uid: ann.id })).toMatchObject({ state: 'loading', messages: [] })
})

test('what was thrown away is nowhere on the phone any more, should the app end right then', async () => {
  const file = { kind: 'voice' as const, uri: 'wendlow-files:///away.m4a', name: null }
  const voice = { ...words1(''), file }
  await send(crew(), voice)
  const kept = async () => (await readUnsent(crew())).map(({ id }) => id)
  expect(await kept()).toContain(voice.id)
  await discard(crew(), voice.id)
  expect(await kept()).not.toContain(voice.id)
})

test('words wait for what was sent before them, but not for ever', async () => {
  const usual = globalThis.fetch
  const { promise: isBack, resolve: goOn } = Promise.withResolvers<void>()
  const stalled = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementationOnce((...asked) => isBack.then(() => usual(...asked)))
  const ago = jest.spyOn(Date, 'now').mockReturnValue(Date.now() - 9000)
  const first = send(crew(), words1('Our boat'))
  ago.mockRestore()
  const second = send(crew(), words1('I wait at the gate'))
  await new Promise((done) => setTimeout(done, 500))
  expect(stalled).toHaveBeenCalledTimes(1)
  expect((await second).state).toBe('ready')
  goOn()
  expect((await first).state).toBe('ready')
  stalled.mockRestore()
})

test('a chat can be read where the server lacks what a card wants to know', async () => {
  const cardOf = (columns: string) => ({ columns, card: () => Promise.reject() })
  const cards = { games: cardOf('circle_games(id)'), polls: cardOf('circle_polls(id)') }
  setFeatures({ joins: () => [{ cards: { 'chat message': cards } }], daySources: async () => [] })
  const id = await say('Here')
  const read = await readMessages(crew(), { most: 1 })
  expect(read).toMatchObject({ state: 'ready', value: [{ id, row: { circle_polls: null } }] })
})
