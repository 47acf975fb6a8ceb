import { store } from '@/platform/store'
import { newPerson, operate } from '../../../backend/testing'
import { backend } from '../data/backend'
import { isOffline } from '../data/copies'
import { keptSession, SESSION_KEY, stopGoodbye } from './kept-session'

/** Somebody who closed the app some hours ago. */
async function comeBack(): Promise<string> {
  const person = await newPerson()
  await backend.auth.signInWithPassword(person)
  await store.set(
    SESSION_KEY,
    JSON.stringify({ ...(await keptSession()), expires_at: Math.floor(Date.now() / 1000) - 1 }),
  )
  return person.id
}

const signedIn = async () => (await backend.auth.getSession()).data.session?.user.id

test('without a connection an old session stays, and requests fail at once', async () => {
  const id = await comeBack()
  const network = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  const began = Date.now()
  expect(isOffline(await backend.from('day_settings').select())).toBe(true)
  expect(await signedIn()).toBe(id)
  expect(Date.now() - began).toBeLessThan(1000)
  network.mockRestore()
})

test('a server in trouble signs nobody out, and one that refuses the session does', async () => {
  for (const [text, status] of [
    ['{}', 503],
    // A gateway that turns the phone away, and a hotel's own page.
    ['<h1>Access denied</h1>', 403],
    ['{"message":"Invalid API key"}', 401],
    ['<h1>Welcome to our Wi-Fi</h1>', 200],
  ] as const) {
    const id = await comeBack()
    const network = jest.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(text, { status }))
    expect([text, await signedIn()]).toEqual([text, id])
    network.mockRestore()
  }

  await comeBack()
  await store.set(SESSION_KEY, JSON.stringify({ ...(await keptSession()), refresh_token: 'unknown' }))
  expect(await signedIn()).toBeUndefined()
})

const HOUR_MS = 3_600_000
const renewals = (requests: jest.SpyInstance) =>
  requests.mock.calls.filter(([input]) => String(input).includes('grant_type=refresh_token')).length

test('a token that the server takes no more is renewed once, and nobody notices', async () => {
  const person = await newPerson()
  await backend.auth.signInWithPassword(person)
  const { access_token, ...kept } = (await keptSession()) ?? { access_token: '' }
  await store.set(SESSION_KEY, JSON.stringify({ ...kept, access_token: `${access_token.slice(0, -9)}tooLate00` }))
  const requests = jest.spyOn(globalThis, 'fetch')
  const answers = await Promise.all([
    backend.from('day_settings').upsert({ user_id: person.id, suggestions: false }),
    backend.from('users').select('id').eq('id', person.id),
    backend.functions.invoke('delete-account', { body: { probe: true } }),
  ])
  expect(answers.map(({ error }) => error)).toEqual([null, null, null])
  expect(answers[1].data).toHaveLength(1)
  expect(renewals(requests)).toBe(1)
  requests.mockRestore()
})

test('a phone whose clock is two hours ahead does not renew at every request', async () => {
  const person = await newPerson()
  const real = Date.now
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => real() + 2 * HOUR_MS)
  await backend.auth.signInWithPassword(person)
  const requests = jest.spyOn(globalThis, 'fetch')
  for (let n = 0; n < 3; n += 1) expect((await backend.from('day_settings').select()).error).toBeNull()
  expect(renewals(requests)).toBe(0)
  requests.mockRestore()
  clock.mockRestore()
})

test('a phone whose session was ended elsewhere lets go at its next request, and never for a server in trouble', async () => {
  const person = await newPerson()
  await backend.auth.signInWithPassword(person)
  await operate('delete from auth.sessions where user_id = $1', [person.id])
  const real = globalThis.fetch
  for (const trouble of [
    async () => new Response('<h1>Bad gateway</h1>', { status: 502 }),
    () => Promise.reject(new TypeError('Failed to fetch')),
  ]) {
    const network = jest
      .spyOn(globalThis, 'fetch')
      .mockImplementation((input, init) => (String(input).includes('/auth/v1/') ? trouble() : real(input, init)))
    expect((await backend.from('day_settings').select()).error).not.toBeNull()
    expect(await signedIn()).toBe(person.id)
    network.mockRestore()
  }
  expect((await backend.from('day_settings').select()).error).not.toBeNull()
  expect(await signedIn()).toBeUndefined()
})

test('what somebody began goes on in no other name, though its first request was answered after they had left', async () => {
  const [ann, ben] = [await newPerson(), await newPerson()]
  await backend.auth.signInWithPassword(ann)
  const ask = globalThis.fetch
  const slow = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await ask(...request)
    await backend.auth.signInWithPassword(ben)
    return answer
  })
  const first = await backend.from('day_settings').select()
  const own = await backend.from('day_settings').select()
  slow.mockRestore()
  expect([isOffline(first), own.error]).toEqual([true, null])
})

test('a goodbye on its way is stopped for whoever is back, and for nobody else who comes in another tab', async () => {
  const [ann, ben] = [await newPerson(), await newPerson()]
  await backend.auth.signInWithPassword(ann)
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(() => new Promise(() => {}))
  await backend.auth.signOut()
  const isStopped = () => line.mock.calls.at(-1)?.[1]?.signal?.aborted
  stopGoodbye(ben.id)
  expect(isStopped()).toBe(false)
  stopGoodbye(ann.id)
  expect(isStopped()).toBe(true)
  line.mockRestore()
})

describe('on a phone without room', () => {
  const real = Date.now
  let ahead = 0
  const storedNow = async () => JSON.parse((await store.get(SESSION_KEY)) ?? 'null')

  async function whenItHasEnded() {
    ahead += 2 * HOUR_MS
    await operate(`update auth.sessions set refreshed_at = refreshed_at - interval '2 hours'`)
  }

  beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => real() + ahead))
  afterEach(() => jest.restoreAllMocks())

  test('a session is renewed again and again until there is room, and ends where another tab signs out', async () => {
    const id = await comeBack()
    const old = await storedNow()
    const writes = jest.spyOn(store, 'set').mockRejectedValue(new Error('QuotaExceededError'))
    for (let time = 0; time < 3; time += 1) {
      expect((await backend.from('day_settings').upsert({ user_id: id })).error).toBeNull()
      expect((await keptSession())?.expires_at).toBeGreaterThan(Date.now() / 1000)
      await whenItHasEnded()
    }
    expect(await storedNow()).toEqual(old)
    // All that another tab has, or this one once it is loaded anew.
    expect((await backend.auth.refreshSession(old)).error).toBeNull()

    writes.mockRestore()
    await whenItHasEnded()
    expect(await signedIn()).toBe(id)
    expect((await storedNow()).refresh_token).not.toBe(old.refresh_token)

    await whenItHasEnded()
    jest.spyOn(store, 'set').mockRejectedValue(new Error('QuotaExceededError'))
    expect(await signedIn()).toBe(id)
    await store.remove(SESSION_KEY)
    expect([await signedIn(), await keptSession()]).toEqual([undefined, null])
  })

  test('whoever can’t sign out is still signed in on the server, too', async () => {
    const id = await comeBack()
    jest.spyOn(store, 'remove').mockRejectedValue(new Error('QuotaExceededError'))
    const requests = jest.spyOn(globalThis, 'fetch')
    await backend.auth.signOut().catch(() => {})
    expect(await signedIn()).toBe(id)
    expect(requests.mock.calls.filter(([input]) => String(input).includes('/logout'))).toEqual([])
  })

  test('a session renewed twice in a row still goes on with the stored token', async () => {
    const person = await newPerson()
    await backend.auth.signInWithPassword(person)
    const kept = await storedNow()
    // The server refuses it, and by then its last 90 seconds have begun, in which the client renews by itself.
    const refused = { access_token: `${kept.access_token.slice(0, -9)}tooLate00`, expires_at: Date.now() / 1000 + 95 }
    await store.set(SESSION_KEY, JSON.stringify({ ...kept, ...refused }))
    jest.spyOn(store, 'set').mockRejectedValue(new Error('QuotaExceededError'))
    const send = globalThis.fetch
    jest.spyOn(globalThis, 'fetch').mockImplementationOnce((input, init) => {
      ahead += 10_000
      return send(input, init)
    })
    expect((await backend.from('day_settings').select()).error).toBeNull()

    await whenItHasEnded()
    expect(await signedIn()).toBe(person.id)
  })
})
