import { awaited, whenAtRest } from './at-rest'

test('what can wait begins a second after the last answer', async () => {
  jest.useFakeTimers()
  const rested = jest.fn()
  const answer = (ms: number) => awaited(new Promise((done) => setTimeout(done, ms)))
  answer(3000)
  whenAtRest(rested)
  await jest.advanceTimersByTimeAsync(2500)
  answer(2000)
  await jest.advanceTimersByTimeAsync(2900)
  expect(rested).not.toHaveBeenCalled()
  await jest.advanceTimersByTimeAsync(600)
  expect(rested).toHaveBeenCalledTimes(1)
  jest.useRealTimers()
})
