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

/** The app's code, as it is started. */
function launch() {
  jest.resetModules()
  return require('./new-start') as typeof import('./new-start')
}

const LETTER = 'wendlownative://letters?letter=5e1f'
const opened = ({ redirectSystemPath }: ReturnType<typeof launch>, initial = true) =>
  redirectSystemPath({ path: LETTER, initial })

test('the link that had opened the app for the last person opens nothing for the next one', async () => {
  const before = launch()
  expect(await opened(before)).toBe(LETTER)
  void before.startAnew()
  while (mockReload.mock.calls.length === 0) await null

  const next = launch()
  expect([await opened(next), await opened(next)]).toEqual(['/', '/'])
  expect(await opened(next, false)).toBe(LETTER)
  expect(await opened(launch())).toBe(LETTER)
})
