import { store } from '@/platform/store'
import { newPerson } from '../../../backend/testing'

/** The app's code, as it is started: nothing is left of an earlier run's memory. */
async function launch() {
  jest.resetModules()
  const { backend } = require('../data/backend') as typeof import('../data/backend')
  const { comeIn, keptSession } = require('./kept-session') as typeof import('./kept-session')
  await backend.auth.stopAutoRefresh()
  return { backend, comeIn, keptSession }
}

const reload = jest.fn()
const realFetch = globalThis.fetch
let asked: string[] = []
const wait = (ms = 100) => new Promise((done) => setTimeout(done, ms))

beforeEach(async () => {
  await store.remove('wendlow.session')
  Object.defineProperty(globalThis, 'location', { value: { reload }, configurable: true })
  reload.mockClear()
  asked = []
  globalThis.fetch = (input, init) => {
    asked.push(String(input))
    return realFetch(input, init)
  }
})
afterEach(() => {
  globalThis.fetch = realFetch
  Reflect.deleteProperty(globalThis, 'location')
})

test('for somebody else the app starts anew, before it hears of them or asks for anything in their name', async () => {
  const [ann, ben] = await Promise.all([newPerson(), newPerson()])
  const app = await launch()
  await app.backend.auth.signInWithPassword(ann)
  await app.backend.auth.signOut()
  await app.backend.auth.signInWithPassword(ann)
  await app.backend.auth.signOut()
  expect(reload).not.toHaveBeenCalled()

  const heard: (string | undefined)[] = []
  app.backend.auth.onAuthStateChange((_event, session) => void heard.push(session?.user.id))
  void app.backend.auth.signInWithPassword(ben)
  while (reload.mock.calls.length === 0) await wait(10)
  // The old page runs on for a moment, with what waited in it.
  asked = []
  void app.backend.from('day_settings').select().then()
  await wait()
  expect([asked, heard.filter(Boolean), reload.mock.calls.length]).toEqual([[], [], 1])

  const next = await launch()
  expect((await next.keptSession())?.user.id).toBe(ben.id)
  expect(reload).toHaveBeenCalledTimes(1)
})

test('what belongs to a sign-in is done before that', async () => {
  const [ann, ben] = await Promise.all([newPerson(), newPerson()])
  const app = await launch()
  await app.backend.auth.signInWithPassword(ann)
  await app.backend.auth.signOut()
  void app.comeIn(async () => {
    await app.backend.auth.signInWithPassword(ben)
    // What the last person had begun goes on just then.
    void app.backend.from('day_settings').select().then()
    await app.backend.auth.updateUser({ password: 'a quiet room' })
    expect(reload).not.toHaveBeenCalled()
  })
  while (reload.mock.calls.length === 0) await wait(10)
  await wait()
  expect(asked.filter((url) => url.includes('day_settings'))).toEqual([])
  const next = await launch()
  const { error } = await next.backend.auth.signInWithPassword({ email: ben.email, password: 'a quiet room' })
  expect(error).toBeNull()
})

test('whoever is the first waits for none of it', async () => {
  const [ann, app] = await Promise.all([newPerson(), launch()])
  await app.comeIn(async () => {
    await app.backend.auth.signInWithPassword(ann)
    expect((await app.backend.from('day_settings').select()).error).toBeNull()
  })
})
