import { backend } from './backend'
import { isOffline } from './copies'

test('a request that nobody answers ends as one made offline', async () => {
  const silence = (_input: unknown, init?: RequestInit) =>
    new Promise<Response>((_resolve, reject) => {
      init?.signal?.addEventListener('abort', () => reject(new DOMException('Aborted', 'AbortError')))
    })
  const request = jest.spyOn(globalThis, 'fetch').mockImplementation(silence)
  jest.useFakeTimers()
  const answer = backend
    .from('day_settings')
    .insert({ suggestions: true })
    .then((result) => result)
  await jest.advanceTimersByTimeAsync(31_000)
  expect(isOffline(await answer)).toBe(true)
  expect(request).toHaveBeenCalledTimes(1)
  jest.useRealTimers()
  request.mockRestore()
})
