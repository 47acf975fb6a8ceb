import { store } from '@/platform/store'
import { newPerson, operate } from '../../../backend/testing'
import { backend } from '../data/backend'
import { isOffline } from '../data/copies'
import { keptSession, SESSION_KEY } from './kept-session'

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
