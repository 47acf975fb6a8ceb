/*
 * Presses a privacy switch in one start of the app and lets sendLeftPresses deal with it in the
 * next. Every launch() gives fresh modules, so the two starts share only what was stored, the
 * session included. The cases vary the age of the press, the connection and a newer press. Each
 * compares three things: the column on the server, how many presses are still kept, and what the
 * person saw.
 */
import { newPerson } from '../../../../backend/testing'

/** What the person gets to see: open Settings load again, and notes. */
const mockSeen: string[] = []
// Jest lifts this call above the imports and lets its factory use outside variables only if their
// names start with "mock".
jest.mock('@/ui/motion/toast', () => ({ toast: { show: ({ text }: { text: string }) => mockSeen.push(text) } }))

/** The app started anew: nothing of its memory is left, only what the phone has stored. */
function launch() {
  // This has to come before the requires, or they would return the earlier modules with their
  // pressedAnew and openSettings still filled.
  jest.resetModules()
  const { backend } = require('@/core/data/backend') as typeof import('@/core/data/backend')
  const { store } = require('@/platform/store') as typeof import('@/platform/store')
  return { ...(require('./left-presses') as typeof import('./left-presses')), backend, store }
}

/**
 * Taken before any test replaces it, so that afterEach can put it back even where an expectation
 * failed halfway.
 */
const { fetch } = globalThis
afterEach(() => {
  globalThis.fetch = fetch
  jest.restoreAllMocks()
})

/**
 * A rejected fetch means that no answer came, so the press waits. The 403 below is an answer, so
 * the press is lost.
 */
const cut = async () => Promise.reject(new TypeError('fetch failed'))
const refuse = async () => new Response('{"code":"42501","message":"no"}', { status: 403 })
const LOST = expect.stringMatching(/^Your privacy choice didn't save/)

type Case = {
  /** How many minutes ago it was pressed. */
  ago?: number
  /** Whether it had arrived, and only the answer was lost. */
  arrived?: true
  /** What comes of the first requests; the line is good from then on. */
  line?: () => Promise<Response>
  /** The switch is pressed once more, the other way. */
  anew?: 'before' | 'meanwhile'
  stored: boolean
  seen: unknown[]
}

test.each<[string, Case]>([
  ['where the app was closed before it went', { stored: true, seen: ['Settings'] }],
  ['without a connection at the start', { line: cut, stored: true, seen: ['Settings'] }],
  ['that the server refuses', { line: refuse, stored: false, seen: [LOST] }],
  ['that is too old', { ago: 11, stored: false, seen: [LOST] }],
  ['that is too old, where the server cannot be asked at first', { ago: 11, line: cut, stored: false, seen: [LOST] }],
  ['that is old and had arrived', { ago: 11, arrived: true, stored: true, seen: ['Settings'] }],
  ['before a newer one', { anew: 'before', stored: false, seen: [] }],
  ['and a newer one while it is sent', { anew: 'meanwhile', line: refuse, stored: false, seen: [] }],
])('a press on "Private account" %s', async (_, { ago = 0, arrived = false, line, anew, stored, seen }) => {
  mockSeen.length = 0
  const { client, id, email, password } = await newPerson()
  const isPrivate = async () => (await client.from('users').select('is_private').eq('id', id).single()).data?.is_private
  await client.from('users').update({ is_private: arrived }).eq('id', id)

  const before = launch()
  // The second launch never signs in. It finds the session that this leaves in storage, without
  // which sendLeftPresses would send nothing.
  await before.backend.auth.signInWithPassword({ email, password })
  await before.backend.auth.stopAutoRefresh()
  const now = Date.now()
  // With ago at 11 the press is stamped 660,000 ms back, past the 600,000 of SAME_MS, so send()
  // compares with the profile instead of writing.
  jest.spyOn(Date, 'now').mockReturnValue(now - ago * 60_000)
  await before.keepPress(id, 'is_private', true)
  jest.restoreAllMocks()

  const app = launch()
  await app.backend.auth.stopAutoRefresh()
  const kept = async () => (await app.store.keys(`wendlow:privacy:pressed:${id}`)).length
  // Counts the kept presses at the moment of loading: they must be dropped before open Settings
  // ask the server again.
  app.openSettings.add(async () => mockSeen.push((await kept()) === 0 ? 'Settings' : 'Settings too early'))
  if (anew === 'before') await app.keepPress(id, 'is_private', false)
  if (line) {
    globalThis.fetch = async () => {
      // The newer press lands while the older one is under way, so settle() must throw away the
      // refusal and leave the new press kept.
      if (anew === 'meanwhile') await app.keepPress(id, 'is_private', false)
      return line()
    }
  }
  await app.sendLeftPresses(id)
  globalThis.fetch = fetch
  if (line === cut) {
    // After a cut line nothing has changed, the press is still there and no note was shown. The
    // second call has a good line and settles it.
    expect([await isPrivate(), await kept(), mockSeen]).toEqual([false, 1, []])
    await app.sendLeftPresses(id)
  }
  expect([await isPrivate(), await kept(), mockSeen]).toEqual([stored, anew ? 1 : 0, seen])
})

test('a press that opens the account is not sent over what another phone may have closed since', async () => {
  mockSeen.length = 0
  const { client, id, email, password } = await newPerson()
  const before = launch()
  await before.backend.auth.signInWithPassword({ email, password })
  await before.backend.auth.stopAutoRefresh()
  // It had arrived, and another phone has made the account private again.
  await before.keepPress(id, 'is_private', false)
  // The kept press says false and the server now says true. As opening is never sent again, the
  // two are only compared, and the difference counts as lost.
  await client.from('users').update({ is_private: true }).eq('id', id)

  const app = launch()
  await app.backend.auth.stopAutoRefresh()
  await app.sendLeftPresses(id)
  const { data } = await client.from('users').select('is_private').eq('id', id).single()
  expect([data?.is_private, mockSeen]).toEqual([true, [LOST]])
})
