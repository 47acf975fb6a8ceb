import { store } from '@/platform/store'
import { newPerson } from '../../../backend/testing'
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
  const id = await comeBack()
  const network = jest.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('{}', { status: 503 }))
  expect(await signedIn()).toBe(id)
  network.mockRestore()

  await comeBack()
  await store.set(SESSION_KEY, JSON.stringify({ ...(await keptSession()), refresh_token: 'unknown' }))
  expect(await signedIn()).toBeUndefined()
})
