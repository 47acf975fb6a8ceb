/** @jest-environment jsdom */
import { act, createElement } from 'react'
import { useBegunDay, useOpenedDay } from './use-opened-day'

const { createRoot } = require('react-dom/client')
const unfinished = async (day: string) => day === '2025-03-03'
const Screen = () => useOpenedDay(unfinished)
const Form = ({ words }: { words: string }) => useBegunDay(words !== '')

beforeAll(() => Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true }))

test('a screen keeps its day past midnight, and gives it up after a night, unless something is unfinished', async () => {
  jest.useFakeTimers({ now: new Date(2025, 2, 1, 23, 58) })
  const page = document.createElement('div')
  const root = createRoot(page)
  act(() => root.render(createElement(Screen)))

  const turnTo = (visibilityState: string) =>
    act(async () => {
      Object.defineProperty(document, 'visibilityState', { configurable: true, value: visibilityState })
      document.dispatchEvent(new Event('visibilitychange'))
    })
  const awayUntil = async (date: number, hour: number, minute = 0) => {
    await turnTo('hidden')
    jest.setSystemTime(new Date(2025, 2, date, hour, minute))
    await turnTo('visible')
    return page.textContent
  }
  expect(await awayUntil(2, 0, 5)).toBe('2025-03-01')
  expect(await awayUntil(2, 7)).toBe('2025-03-02')
  expect(await awayUntil(3, 7)).toBe('2025-03-03')
  expect(await awayUntil(4, 7)).toBe('2025-03-03')
  act(() => root.unmount())
  jest.useRealTimers()
})

test('a page in front has its own day while the clock runs, and the new one once a laptop has slept', async () => {
  jest.useFakeTimers({ now: new Date(2025, 2, 1, 22) })
  const page = document.createElement('div')
  const root = createRoot(page)
  act(() => root.render(createElement(Screen)))
  const wait = (ms: number) => act(async () => void (await jest.advanceTimersByTimeAsync(ms)))

  await wait(3 * 3_600_000)
  expect(page.textContent).toBe('2025-03-01')
  // Its timers go on from where they stood, and nothing else tells of the sleep.
  jest.setSystemTime(new Date(2025, 2, 2, 9))
  await wait(1000)
  expect(page.textContent).toBe('2025-03-02')
  // A clock that was wrong is put back.
  jest.setSystemTime(new Date(2025, 2, 1, 9))
  await wait(1000)
  expect(page.textContent).toBe('2025-03-01')
  act(() => root.unmount())
  jest.useRealTimers()
})

test('words keep the day on which they were begun, also over a night, and the next ones are about the new day', () => {
  jest.useFakeTimers({ now: new Date(2025, 2, 1, 23, 58) })
  const page = document.createElement('div')
  const root = createRoot(page)
  const shown = (words: string) => {
    act(() => root.render(createElement(Form, { words })))
    return page.textContent
  }
  const sleepUntil = (date: number, hour: number) => {
    jest.setSystemTime(new Date(2025, 2, date, hour))
    act(() => jest.advanceTimersByTime(1000))
  }
  expect(shown('She sang')).toBe('2025-03-01')
  sleepUntil(2, 9)
  expect(shown('She sang tonight')).toBe('2025-03-01')
  expect(shown('')).toBe('2025-03-02')
  expect(shown('Call her')).toBe('2025-03-02')
  // They were begun by a wrong clock, which is put back.
  sleepUntil(1, 9)
  expect(shown('Call her')).toBe('2025-03-01')
  act(() => root.unmount())
  jest.useRealTimers()
})
