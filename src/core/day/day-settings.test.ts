/*
 * Runs a new person's day settings against a backend, and replaces fetch where a lost connection,
 * a missing table or a late answer is needed. Choices go into the outbox, are laid over what the
 * server says when settings are loaded, and leave the outbox at a flush. The tests share that
 * person and run in order: the second registers no sender and follows the first, which does.
 */
import { newPerson, type Person } from '../../../backend/testing'
import { backend } from '../data/backend'
import { flushOutbox, outboxOf, queueWrite, registerSender } from '../data/outbox'
import {
  chooseForDay,
  type DaySettings,
  DEFAULT_DAY_SETTINGS,
  knownDaySettings,
  loadDaySettings,
  sendDayChoice,
} from './day-settings'

let ann: Person

beforeAll(async () => {
  ann = await newPerson()
  await backend.auth.signInWithPassword({ email: ann.email, password: ann.password })
})
// The first test ends with fetch still answering 404, and the second needs the real one.
afterEach(() => jest.restoreAllMocks())
afterAll(() => backend.auth.stopAutoRefresh())

/**
 * Builds a new Response at each call, because a body can be read only once.
 */
const answer = (status: number, body: object) => async () => new Response(JSON.stringify(body), { status })

test('what is turned off shows at once, waits for a connection, and leaves what another phone has chosen', async () => {
  expect(await loadDaySettings(ann.id)).toEqual({ available: true, settings: DEFAULT_DAY_SETTINGS, error: false })
  const request = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
  for (const choice of ['meal', 'habit', 'suggestions'] as const) await chooseForDay(ann.id, choice, false)
  // The later choice for a kind wins, so "habit" is missing from the hidden kinds below though it
  // was turned off before.
  await chooseForDay(ann.id, 'habit', true)
  const quiet: DaySettings = { hidden_kinds: ['meal'], suggestions: false, support_card: true }
  expect(await loadDaySettings(ann.id)).toEqual({ available: true, settings: quiet, error: true })
  expect(await knownDaySettings(ann.id)).toEqual(quiet)
  // On a phone that knows nothing of somebody, nothing they may have hidden is shown.
  await expect(knownDaySettings('bea')).rejects.toThrow()

  request.mockRestore()
  // Written through her other client, past this phone's outbox. The load must then keep "money"
  // and the support card from the server and add the waiting "meal" and suggestions.
  await ann.client.from('day_settings').upsert({ user_id: ann.id, hidden_kinds: ['money'], support_card: false })
  const both = { hidden_kinds: ['money', 'meal'], suggestions: false, support_card: false }
  expect((await loadDaySettings(ann.id)).settings).toEqual(both)
  registerSender('day_choice', sendDayChoice)
  await flushOutbox(ann.id)
  expect(await outboxOf(ann.id)).toEqual([])
  // The outbox is empty by now, so the same settings show that the flush stored the choices
  // without dropping "money".
  expect((await loadDaySettings(ann.id)).settings).toEqual(both)

  jest.spyOn(globalThis, 'fetch').mockImplementation(answer(404, { code: 'PGRST205', message: 'no such table' }))
  expect(await loadDaySettings(ann.id)).toEqual({ available: false, settings: DEFAULT_DAY_SETTINGS, error: false })
})

test('a choice that is stored while a slow answer is on its way is not taken back by that', async () => {
  const { fetch } = globalThis
  let arrive = () => {}
  const held = new Promise<void>((done) => {
    arrive = done
  })
  await queueWrite(ann.id, 'day_choice', 'habit', false)
  // Holds back one request only. Were the flush's requests held too, it would wait for arrive(),
  // which is called after it.
  jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...asked) => {
    const old = await fetch(...asked)
    await held
    return old
  })
  const slow = loadDaySettings(ann.id)
  await flushOutbox(ann.id)
  expect(await outboxOf(ann.id)).toEqual([])
  arrive()
  // When the old answer arrives the outbox no longer holds the choice, so looking there at that
  // moment alone would lose it.
  expect((await slow).settings.hidden_kinds).toContain('habit')
})
