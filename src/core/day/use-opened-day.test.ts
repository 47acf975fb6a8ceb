/** @jest-environment jsdom */
import { act, createElement } from 'react'
import { useOpenedDay, useSheetDay } from './use-opened-day'

const { createRoot } = require('react-dom/client')
const unfinished = async (day: string) => day === '2025-03-03'
const Screen = () => useOpenedDay(unfinished)
const Form = ({ isOpen }: { isOpen: boolean }) => useSheetDay(isOpen)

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

  await wait(9 * 3_600_000)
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

test('a sheet that is opened after midnight is about the new day, and an open one goes on with its own', () => {
  jest.useFakeTimers({ now: new Date(2025, 2, 1, 23, 58) })
  const page = document.createElement('div')
  const root = createRoot(page)
  const shown = (isOpen: boolean) => {
    act(() => root.render(createElement(Form, { isOpen })))
    return page.textContent
  }
  expect(shown(true)).toBe('2025-03-01')
  act(() => jest.advanceTimersByTime(5 * 60_000))
  expect(shown(true)).toBe('2025-03-01')
  expect(shown(false)).toBe('2025-03-02')
  expect(shown(true)).toBe('2025-03-02')
  act(() => root.unmount())
  jest.useRealTimers()
})
