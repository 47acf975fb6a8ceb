import { awaited, whenAtRest } from './at-rest'

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test("nothing begins before the first screen's code had time to come", () => {
  const begin = jest.fn()
  whenAtRest(begin)
  jest.advanceTimersByTime(2000)
  expect(begin).not.toHaveBeenCalled()
  jest.advanceTimersByTime(1500)
  expect(begin).toHaveBeenCalledTimes(1)
})

test('what nobody sees yet waits for answers, and for a phone that is still drawing', async () => {
  const begin = jest.fn()
  let answer = () => {}
  const asked = awaited(
    new Promise<void>((done) => {
      answer = done
    }),
  )
  whenAtRest(begin)
  jest.advanceTimersByTime(5000)
  answer()
  await asked
  jest.advanceTimersByTime(750)
  // For half a second no timer had its turn.
  jest.setSystemTime(Date.now() + 500)
  jest.advanceTimersByTime(1000)
  expect(begin).not.toHaveBeenCalled()
  jest.advanceTimersByTime(500)
  expect(begin).toHaveBeenCalledTimes(1)
})

test('whatever waits begins together, though the first of it asks for something', () => {
  const begun: string[] = []
  const ask = (name: string) => () => {
    begun.push(name)
    void awaited(new Promise(() => {}))
  }
  whenAtRest(ask('reminders'))
  jest.advanceTimersByTime(400)
  whenAtRest(ask('menu'))
  const stop = whenAtRest(ask('left by now'))
  stop()
  // The clock of the tests before was ahead.
  jest.advanceTimersByTime(30_000)
  expect(begun).toEqual(['reminders', 'menu'])
})
