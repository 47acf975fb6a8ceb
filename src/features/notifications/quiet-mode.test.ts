import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { setFeatures } from '@/core/joins'
import { tellSession } from '@/core/session/follow'
import { settings } from '@/core/settings'
import { laidNotices, layNotice } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../backend/testing'
import { followPhone, registerPushToken, takePhoneBack } from './push-token'
import { quietServerReady, setQuiet } from './quiet-mode'

let mockToken: string | null = 'phone-1'

// A browser takes no messages: here it is a phone that does.
jest.mock('@/platform/push', () => ({
  canReceivePush: true,
  pushToken: async () => mockToken,
}))

async function signIn(): Promise<Person> {
  const person = await newPerson()
  await backend.auth.signInWithPassword(person)
  return person
}

const phonesOf = async ({ client }: Person) => (await client.from('push_tokens').select('token, quiet')).data

beforeEach(async () => {
  settings.pushProjectId = 'project'
  await store.set('wendlow.browser.notices', 'granted')
})

test('the phone belongs to whoever signed in last, and stays as quiet as it was', async () => {
  const ann = await signIn()
  await registerPushToken(ann.id)
  expect(await phonesOf(ann)).toEqual([{ token: 'phone-1', quiet: false }])
  expect(await setQuiet(true)).toBe(true)
  expect(await phonesOf(ann)).toEqual([{ token: 'phone-1', quiet: true }])

  const bob = await signIn()
  const realFetch = globalThis.fetch
  globalThis.fetch = (input, init) =>
    `${input}`.includes('set_push_quiet') ? Promise.reject(new TypeError('fetch failed')) : realFetch(input, init)
  await takePhoneBack()
  await registerPushToken(bob.id)
  globalThis.fetch = realFetch
  expect([await phonesOf(ann), await phonesOf(bob)]).toEqual([[], [{ token: 'phone-1', quiet: true }]])
  expect(await quietServerReady()).toBe(true)
  expect(await setQuiet(false)).toBe(true)
})

test('the last word of how quiet a phone is stays with the server, whatever is late or gets lost', async () => {
  const ann = await signIn()
  const { fetch } = globalThis
  const line = jest.spyOn(globalThis, 'fetch')
  // Each answer is late: the switch is turned while the phone is being registered as it was before.
  line.mockImplementation(async (input, init) => {
    const answer = await fetch(input, init)
    await new Promise((done) => setTimeout(done, 200))
    return answer
  })
  for (const after of [50, 250]) {
    const registered = registerPushToken(ann.id)
    await new Promise((done) => setTimeout(done, after))
    expect(await setQuiet(true)).toBe(true)
    await registered
    expect(await phonesOf(ann)).toEqual([{ token: 'phone-1', quiet: true }])
    await setQuiet(false)
  }
  await setQuiet(true)
  // Turned off, it arrives, and the phone never hears so: it stays quiet, and says so again.
  line.mockImplementation(async (input, init) => {
    const answer = await fetch(input, init)
    if (String(input).includes('set_push_quiet')) throw new TypeError('Failed to fetch')
    return answer
  })
  expect(await setQuiet(false)).toBe(false)
  line.mockRestore()
  expect(await phonesOf(ann)).toEqual([{ token: 'phone-1', quiet: false }])
  await followPhone(ann.id, ann.id)
  expect(await phonesOf(ann)).toEqual([{ token: 'phone-1', quiet: true }])
  expect(await setQuiet(false)).toBe(true)
})

test('nothing changes while the phone has no answer from the push service', async () => {
  mockToken = null
  expect(await setQuiet(true)).toBe(false)
  expect(await store.get('wendlow:quiet:on')).toBe('0')
  // A build without a push project never gets one, and has nobody to tell.
  settings.pushProjectId = ''
  expect([await setQuiet(true), await setQuiet(false)]).toEqual([true, true])
  mockToken = 'phone-1'
})

test('what is laid already is hidden in its place, and its features lay the rest anew', async () => {
  const date = new Date(`${shiftDay(isoDay(new Date()), 1)}T09:00`)
  const content = { title: 'Read', body: 'Ready when you are.', data: { url: '/habit/1' } }
  await layNotice({ identifier: 'habit:1', content, trigger: { date } })
  await layNotice({ identifier: 'routine', content, trigger: { date, channelId: 'routine-running' } })
  const layAnew = jest.fn()
  setFeatures({ joins: () => [{ session: layAnew }], daySources: async () => [] })
  tellSession('ann')

  await setQuiet(true)
  const hidden = { title: 'Wendlow', body: 'Something new', data: { url: '/habit/1' } }
  const laid = (await laidNotices()).sort((a, b) => a.identifier.localeCompare(b.identifier))
  expect(laid).toMatchObject([
    { identifier: 'habit:1', content: hidden, trigger: { date, channelId: 'quiet' } },
    { identifier: 'routine', content: hidden, trigger: { date, channelId: 'routine-running' } },
  ])
  expect(layAnew.mock.calls).toEqual([
    ['ann', null],
    ['ann', 'ann'],
  ])
  await setQuiet(false)
})

test('a phone that was left belongs to nobody', async () => {
  const ann = await signIn()
  await registerPushToken(ann.id)
  // The app was only opened again.
  await takePhoneBack()
  expect(await phonesOf(ann)).toHaveLength(1)
  await backend.auth.signOut({ scope: 'local' })
  await takePhoneBack()
  expect([await phonesOf(ann), await store.keys('wendlow:push:')]).toEqual([[], []])
})
