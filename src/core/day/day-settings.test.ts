import { newPerson, type Person } from '../../../backend/testing'
import { backend } from '../data/backend'
import {
  type DaySettings,
  DEFAULT_DAY_SETTINGS,
  knownDaySettings,
  loadDaySettings,
  saveDaySettings,
} from './day-settings'

let ann: Person

beforeAll(async () => {
  ann = await newPerson()
  await backend.auth.signInWithPassword({ email: ann.email, password: ann.password })
})
afterEach(() => jest.restoreAllMocks())
afterAll(() => backend.auth.stopAutoRefresh())

const answer = (status: number, body: object) => async () => new Response(JSON.stringify(body), { status })

test('settings are kept on the server, and what was last known stands in for it', async () => {
  expect(await loadDaySettings(ann.id)).toEqual({ available: true, settings: DEFAULT_DAY_SETTINGS, error: false })
  const quiet: DaySettings = { hidden_kinds: ['meal'], suggestions: false, support_card: true }
  expect(await saveDaySettings(ann.id, quiet)).toBe(true)
  expect(await loadDaySettings(ann.id)).toEqual({ available: true, settings: quiet, error: false })

  const request = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
  expect(await saveDaySettings(ann.id, DEFAULT_DAY_SETTINGS)).toBe(false)
  expect(await loadDaySettings(ann.id)).toEqual({ available: true, settings: quiet, error: true })
  expect(await knownDaySettings(ann.id)).toEqual(quiet)
  // On a phone that knows nothing of somebody, nothing they may have hidden is shown.
  await expect(knownDaySettings('bea')).rejects.toThrow()

  request.mockImplementation(answer(404, { code: 'PGRST205', message: 'no such table' }))
  expect(await loadDaySettings(ann.id)).toEqual({ available: false, settings: DEFAULT_DAY_SETTINGS, error: false })
})
