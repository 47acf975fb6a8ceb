/** @jest-environment jsdom */
import { act, createElement } from 'react'
import { useNow, useToday } from './use-today'

const { createRoot } = require('react-dom/client')
const Clock = () => `${useToday()} ${new Date(useNow()).getMinutes()}`

test('what is on the screen turns with the minute and the day', () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  jest.useFakeTimers({ now: new Date(2025, 2, 1, 23, 58, 30) })
  const page = document.createElement('div')
  const root = createRoot(page)
  act(() => root.render(createElement(Clock)))
  expect(page.textContent).toBe('2025-03-01 58')
  act(() => jest.advanceTimersByTime(30_000))
  expect(page.textContent).toBe('2025-03-01 59')
  act(() => jest.advanceTimersByTime(60_000))
  expect(page.textContent).toBe('2025-03-02 0')

  // A phone asleep runs no timers: the screen catches up when the app comes back.
  jest.setSystemTime(new Date(2025, 2, 5, 8, 7))
  act(() => void document.dispatchEvent(new Event('visibilitychange')))
  expect(page.textContent).toBe('2025-03-05 7')
  act(() => root.unmount())
  expect(jest.getTimerCount()).toBe(0)
  jest.useRealTimers()
})
