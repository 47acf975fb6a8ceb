const mockKept = new Map<string, string>()
jest.mock('./store', () => ({
  store: {
    get: async (key: string) => mockKept.get(key) ?? null,
    set: async (key: string, value: string) => void mockKept.set(key, value),
    remove: async (key: string) => void mockKept.delete(key),
  },
}))
const mockReload = jest.fn(async () => {})
jest.mock('expo', () => ({ reloadAppAsync: mockReload }))
jest.mock('./links', () => ({ initialUrl: async () => LETTER }))

/** The app's code, as it is started. */
function launch() {
  jest.resetModules()
  return require('./new-start') as typeof import('./new-start')
}

const LETTER = 'wendlownative://letters?letter=5e1f'
const INVITATION = 'wendlownative://join/ABCD12'
const opened = ({ redirectSystemPath }: ReturnType<typeof launch>, path = LETTER, initial = true) =>
  redirectSystemPath({ path, initial })

test('the link that had opened the app for the last person opens nothing for the next one', async () => {
  const before = launch()
  expect(await opened(before)).toBe(LETTER)
  void before.startAnew()
  while (mockReload.mock.calls.length === 0) await null

  const next = launch()
  expect(await opened(next, LETTER, false)).toBe(LETTER)
  expect(await opened(next)).toBe('/')
  // The phone may close the app's window and keep its code: the next link opens a new one.
  expect([await opened(next, INVITATION), await opened(next)]).toEqual([INVITATION, LETTER])
})

test('a start without a link waits for no store', async () => {
  const app = launch()
  require('./store').store.get = () => new Promise(() => {})
  expect([await opened(app, 'wendlownative:///'), await opened(app, '/')]).toEqual(['wendlownative:///', '/'])
})
