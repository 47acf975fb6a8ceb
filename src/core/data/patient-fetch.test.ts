import { backend } from './backend'
import { isOffline } from './copies'

type Signal = AbortSignal | null | undefined

const aborted = (signal: Signal) =>
  new Promise<never>((_resolve, reject) => {
    signal?.addEventListener('abort', () => reject(new DOMException('Aborted', 'AbortError')))
  })

/** The head and the first words come, and then the line is dead. */
function half(signal: Signal) {
  const body = new ReadableStream({
    start(stream) {
      stream.enqueue(new TextEncoder().encode('[{"sugg'))
      aborted(signal).catch((error) => stream.error(error))
    },
  })
  return Promise.resolve(new Response(body, { status: 201 }))
}

test.each([
  ['nobody answers', aborted],
  ['is answered by half', half],
])('a request that %s ends as one made offline', async (_name, answer) => {
  const request = jest.spyOn(globalThis, 'fetch').mockImplementation((_input, init) => answer(init?.signal))
  jest.useFakeTimers()
  const asked = backend
    .from('day_settings')
    .insert({ suggestions: true })
    .then((result) => result)
  await jest.advanceTimersByTimeAsync(31_000)
  expect(isOffline(await asked)).toBe(true)
  expect(request).toHaveBeenCalledTimes(1)
  jest.useRealTimers()
  request.mockRestore()
})
