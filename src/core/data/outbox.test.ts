import { store as phone } from '@/platform/store'
import { uuidv4 } from '../ids'
import type { OutboxSender, SenderAnswer } from './outbox'

type Outbox = typeof import('./outbox')
type Store = typeof phone

/** The app started anew: nothing of its memory is left, only what the phone has stored. */
function launch(): Outbox & { store: Store } {
  let app: (Outbox & { store: Store }) | undefined
  jest.isolateModules(() => {
    app = { ...require('./outbox'), ...require('@/platform/store') }
  })
  return app as Outbox & { store: Store }
}

const signIn = (id: string, visit: string, run = 1) => {
  const token = `.${btoa(JSON.stringify({ sub: id, session_id: visit, run }))}.`
  return phone.set('wendlow.session', JSON.stringify({ access_token: token, refresh_token: `${run}`, user: { id } }))
}
/** Signed in here, as whoever writes is. */
const somebody = () => {
  const id = uuidv4()
  void signIn(id, 'first')
  return id
}
const waiting = async (app: Outbox, uid: string) => (await app.outboxOf(uid)).map((item) => `${item.key}:${item.data}`)
const answers = (...list: (SenderAnswer | Error)[]) =>
  jest.fn(async () => {
    const answer = list.shift() ?? { status: 'sent' }
    if (answer instanceof Error) throw answer
    return answer
  })

/** A queued write starts a pass by itself, a moment later. */
async function idle(app: Outbox, uid: string) {
  for (let n = 0; n === 0 || (n < 100 && app.isSending(uid)); n += 1) await new Promise((done) => setTimeout(done, 5))
}

/** Queues without sending: no kind has a sender yet. */
async function queued(app: Outbox, uid: string, ...keys: string[]) {
  for (const key of keys) await app.queueWrite(uid, 'page', key, `${key}1`)
  await idle(app, uid)
}

test('a newer write takes the place of the older one, with its hold and tries gone', async () => {
  const [app, uid] = [launch(), somebody()]
  await queued(app, uid, 'a', 'b')
  app.registerSender('page', answers({ status: 'held' }, { status: 'retry' }))
  await app.flushOutbox(uid)
  const [before] = await app.outboxOf(uid)
  expect(before).toMatchObject({ held: true, tries: 0 })
  app.registerSender('page', answers({ status: 'offline' }, { status: 'offline' }))
  await app.queueWrite(uid, 'page', 'a', 'a2')
  const [after, other] = await app.outboxOf(uid)
  expect(after).toMatchObject({ key: 'a', data: 'a2', held: false, tries: 0 })
  expect(after?.id).not.toBe(before?.id)
  expect(other).toMatchObject({ key: 'b', tries: 1 })
})

test('each answer does to its write what it says, and offline ends the pass', async () => {
  const [app, uid] = [launch(), somebody()]
  await queued(app, uid, 'sent', 'partly', 'crash', 'offline', 'after')
  const sender = answers({ status: 'sent' }, { status: 'partly', data: 'rest' }, new Error('crash'), {
    status: 'offline',
  })
  app.registerSender('page', sender)
  await app.flushOutbox(uid)
  expect(sender).toHaveBeenCalledTimes(4)
  expect((await app.outboxOf(uid)).map(({ key, data, tries }) => [key, data, tries])).toEqual([
    ['partly', 'rest', 1],
    ['crash', 'crash1', 1],
    ['offline', 'offline1', 0],
    ['after', 'after1', 0],
  ])
  await app.flushOutbox(uid)
  expect(await phone.keys(`wendlow:outbox:draft:${uid}`)).toEqual([])
})

test('a recording for which the line is too slow holds nothing else back for ever, and those of its kind keep their order', async () => {
  const [app, uid] = [launch(), somebody()]
  const sent: string[] = []
  const note: OutboxSender = async (_uid, { key }) => ({ status: sent.push(key) > 0 ? 'offline' : 'sent' })
  for (const key of ['first', 'second']) await app.queueWrite(uid, 'note', key, null)
  await app.queueWrite(uid, 'mood', 'calm', null)
  await idle(app, uid)
  app.registerSender('note', note)
  app.registerSender('mood', async (_uid, { key }) => ({ status: sent.push(key) > 0 ? 'sent' : 'retry' }))
  for (const _ of ['once', 'twice', 'thrice']) await app.flushOutbox(uid)
  expect(sent).toEqual(['first', 'calm', 'first', 'first'])
})

test('what is dropped or replaced during a pass is not sent, and no late answer touches its successor', async () => {
  const [app, uid] = [launch(), somebody()]
  await queued(app, uid, 'a', 'b', 'c')
  const sent: unknown[] = []
  app.registerSender('page', async (_uid, item) => {
    sent.push(item.data)
    if (item.data === 'a1') {
      await app.queueWrite(uid, 'page', 'a', 'a2')
      await app.dropWrite(uid, 'page', 'b')
    }
    return { status: 'sent' }
  })
  await app.flushOutbox(uid)
  expect(sent).toEqual(['a1', 'c1'])
  expect(await waiting(app, uid)).toEqual(['a:a2'])
  await idle(app, uid)
  expect(sent).toEqual(['a1', 'c1', 'a2'])
})

test('however often it is asked for while a pass runs, one more pass follows', async () => {
  const [app, uid] = [launch(), somebody()]
  await queued(app, uid, 'a')
  const sender = answers(...Array(9).fill({ status: 'retry' }))
  app.registerSender('page', sender)
  const pass = app.flushOutbox(uid)
  for (let n = 0; n < 3; n += 1) app.flushOutbox(uid)
  await pass
  await idle(app, uid)
  expect(sender).toHaveBeenCalledTimes(2)
})

test('a full phone says that nothing was kept, and a sent write whose answer it refused is not sent again', async () => {
  const [app, uid] = [launch(), somebody()]
  await queued(app, uid, 'a')
  const full = () => Promise.reject(new Error('disk full'))
  const set = jest.spyOn(app.store, 'set').mockImplementation(full)
  expect(await app.queueWrite(uid, 'page', 'b', 'b1')).toBe(false)
  set.mockRestore()

  const sender = answers()
  app.registerSender('page', sender)
  const remove = jest.spyOn(app.store, 'remove').mockImplementation(full)
  await app.flushOutbox(uid)
  remove.mockRestore()
  expect(await waiting(app, uid)).toEqual(['a:a1'])
  await app.flushOutbox(uid)
  expect(await waiting(app, uid)).toEqual([])
  expect(sender).toHaveBeenCalledTimes(1)
})

test.each([
  ['a text cut off in the middle', '[{"id":"1","kind":"page","key":"a","data":"my wo', []],
  ['an entry that is no write', '[{"id":"1","kind":"page","key":"a","data":"a1"},{"words":"mine"}]', ['a:a1']],
])('%s is set aside', async (_name, text, left) => {
  const [app, uid] = [launch(), somebody()]
  await phone.set(`wendlow:outbox:draft:${uid}`, text)
  expect(await waiting(app, uid)).toEqual(left)
  await app.queueWrite(uid, 'page', 'b', 'b1')
  expect(await waiting(app, uid)).toEqual([...left, 'b:b1'])
  const aside = (await phone.keys('wendlow:unreadable:')).filter((key) => key.includes(uid))
  expect(aside).toHaveLength(1)
  expect(await phone.get(aside[0] ?? '')).toBe(text)
})

test('a store that can not be read now is not written over', async () => {
  const [app, uid] = [launch(), somebody()]
  await queued(app, uid, 'a')
  const get = jest.spyOn(app.store, 'get').mockRejectedValue(new Error('busy'))
  expect(await app.queueWrite(uid, 'page', 'b', 'b1')).toBe(false)
  get.mockRestore()
  expect(await waiting(app, uid)).toEqual(['a:a1'])
})

describe('two tabs of a browser', () => {
  // As browsers have them: who asks for a name that is taken waits.
  const taken = new Map<string, Promise<unknown>>()
  const request = (name: string, step: () => Promise<unknown>) => {
    const turn = (taken.get(name) ?? Promise.resolve()).then(step)
    taken.set(
      name,
      turn.catch(() => {}),
    )
    return turn
  }
  beforeAll(() => void Object.defineProperty(globalThis.navigator, 'locks', { value: { request }, configurable: true }))
  afterAll(() => void Object.defineProperty(globalThis.navigator, 'locks', { value: undefined, configurable: true }))

  test('lose none of each other’s writes, and send each once', async () => {
    const [one, other, uid] = [launch(), launch(), somebody()]
    const keys = ['a', 'b', 'c', 'd', 'e', 'f']
    await Promise.all(keys.map((key, at) => (at % 2 ? one : other).queueWrite(uid, 'page', key, `${key}1`)))
    await Promise.all([idle(one, uid), idle(other, uid)])
    expect((await waiting(one, uid)).sort()).toEqual(keys.map((key) => `${key}:${key}1`))

    const sent: string[] = []
    for (const tab of [one, other]) {
      tab.registerSender('page', async (_uid, { key }) => {
        sent.push(key)
        await new Promise((done) => setTimeout(done, 5))
        return { status: 'sent' }
      })
    }
    await Promise.all([one.flushOutbox(uid), other.flushOutbox(uid)])
    expect(sent.sort()).toEqual(keys)
  })
})

test('without a person nothing is kept', async () => {
  const app = launch()
  expect(await app.queueWrite('', 'page', 'a', 'a1')).toBe(false)
  expect(await app.outboxOf('')).toEqual([])
})

// The app dies at its nth step outside its own memory, before the step has any effect or before it hears of it.
const deaths = Array.from({ length: 12 }, (_, n) => n + 1).flatMap((step): [number, string][] => [
  [step, 'before'],
  [step, 'after'],
])

test.each(deaths)('killed at step %i, %s it took effect: nothing is lost or written twice', async (step, moment) => {
  const uid = somebody()
  const rows = new Map<string, string[]>()
  // The server knows a write by its id, as the tables do by their keys.
  const seen = new Set<string>()
  const receive: OutboxSender = async (_uid, item) => {
    if (!seen.has(item.id)) rows.set(item.key, [...(rows.get(item.key) ?? []), item.data])
    seen.add(item.id)
    return { status: 'sent' }
  }

  const app = launch()
  let steps = 0
  let die = () => {}
  const death = new Promise<void>((done) => {
    die = done
  })
  const mortal =
    <Args extends unknown[], T>(act: (...args: Args) => Promise<T>) =>
    async (...args: Args): Promise<T> => {
      steps += 1
      if (steps === step && moment === 'after') await act(...args)
      if (steps >= step) {
        Object.assign(app, { isSending: () => false })
        die()
        return new Promise<T>(() => {})
      }
      return act(...args)
    }
  Object.assign(app.store, { set: mortal(app.store.set), remove: mortal(app.store.remove) })
  app.registerSender('page', mortal(receive))

  const promised = new Map<string, string>()
  const life = async () => {
    for (const data of ['a1', 'b1', 'a2', 'c1']) {
      const key = data.charAt(0)
      if (await app.queueWrite(uid, 'page', key, data)) promised.set(key, data)
    }
    await idle(app, uid)
  }
  await Promise.race([life(), death])

  const next = launch()
  next.registerSender('page', receive)
  await next.flushOutbox(uid)
  expect(await next.outboxOf(uid)).toEqual([])
  for (const [key, data] of promised) expect(rows.get(key)?.some((version) => version >= data)).toBe(true)
  for (const versions of rows.values()) expect(versions).toEqual([...new Set(versions)].sort())
})

describe('whoever is signed in', () => {
  const signOut = () => phone.remove('wendlow.session')
  afterEach(signOut)

  test.each([
    ['has a new token by then', (uid: string) => signIn(uid, 'first', 2), []],
    ['has signed out', signOut, ['a:a1', 'b:b1']],
    ['is somebody else', () => signIn(somebody(), 'other'), ['a:a1', 'b:b1']],
    ['was away and is back', (uid: string) => signIn(uid, 'second'), ['a:a1', 'b:b1']],
  ])('%s: only what was answered to the one who wrote it is settled', async (_name, meanwhile, left) => {
    const [app, uid] = [launch(), somebody()]
    await queued(app, uid, 'a', 'b')
    await signIn(uid, 'first')
    app.registerSender('page', async () => {
      await meanwhile(uid)
      return { status: 'sent' }
    })
    await app.flushOutbox(uid)
    expect(await waiting(app, uid)).toEqual(left)
  })

  test.each([
    ['is somebody else', () => signIn(somebody(), 'other')],
    ['has just left', signOut],
  ])('%s: nothing is sent that another one wrote', async (_name, before) => {
    const [app, uid] = [launch(), somebody()]
    await queued(app, uid, 'a')
    await before()
    const sender = answers()
    app.registerSender('page', sender)
    await app.flushOutbox(uid)
    expect(sender).not.toHaveBeenCalled()
    expect(await waiting(app, uid)).toEqual(['a:a1'])
  })
})

describe('somebody who leaves this phone in the middle of a write', () => {
  const onItsWay = async () => {
    const [app, uid] = [launch(), somebody()]
    await queued(app, uid, 'a', 'b')
    let answer: (answer: SenderAnswer) => void = () => {}
    const sender = jest.fn(() => new Promise<SenderAnswer>((resolve) => (answer = resolve)))
    app.registerSender('page', sender)
    const pass = app.flushOutbox(uid)
    while (sender.mock.calls.length === 0) await new Promise((done) => setTimeout(done, 1))
    return { app, uid, sender, pass, answer: (status: 'sent' | 'retry') => answer({ status }) }
  }

  test('gets the answer first, and nothing more is sent until they are back', async () => {
    const { app, uid, sender, answer } = await onItsWay()
    const rested = app.restOutbox(uid)
    answer('sent')
    await rested
    expect(await waiting(app, uid)).toEqual(['b:b1'])
    await app.flushOutbox(uid)
    expect(sender).toHaveBeenCalledTimes(1)
    app.wakeOutbox(uid)
    app.registerSender('page', answers({ status: 'sent' }))
    await app.flushOutbox(uid)
    expect(await waiting(app, uid)).toEqual([])
  })

  test('is not written down again by an answer that comes too late', async () => {
    const { app, uid, pass, answer } = await onItsWay()
    await app.restOutbox(uid)
    const key = `wendlow:outbox:draft:${uid}`
    const written = jest.spyOn(app.store, 'set')
    await app.store.remove(key)
    answer('retry')
    await pass
    expect(written).not.toHaveBeenCalled()
    expect(await app.store.get(key)).toBeNull()
  })
})
