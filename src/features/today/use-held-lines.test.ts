/** @jest-environment jsdom */
import { act, createElement, useEffect } from 'react'
import { changed } from '@/core/data/changed'
import type { DayItem } from '@/core/day/day-lines'
import { notePress } from '@/ui/once-still'
import { useHeldLines } from './use-held-lines'

jest.mock('expo-router', () => ({ useIsFocused: () => true }))
const { createRoot } = require('react-dom/client')

type Props = { lines: string[]; day: string }
let release = () => {}
function Card({ lines, day }: Props) {
  const held = useHeldLines(
    lines.map((text) => ({ id: text, text }) as DayItem),
    day,
  )
  useEffect(() => {
    release = held.release
  })
  return held.items.map(({ text }) => text).join()
}

test('what is ticked on Today adds no line under the finger, until one comes back to it or another day begins', () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  jest.useFakeTimers({ now: new Date(2025, 2, 1, 22) })
  const page = document.createElement('div')
  const root = createRoot(page)
  const show = (day: string, ...lines: string[]) => {
    act(() => root.render(createElement(Card, { lines, day })))
    return page.textContent
  }
  const store = () =>
    act(() => {
      jest.advanceTimersByTime(5000)
      changed('habit_logs')
      jest.advanceTimersByTime(1000)
    })
  const tick = () => {
    notePress()
    store()
  }
  // On a slow line, what was done on the page before is stored only now.
  expect(show('2025-03-01')).toBe('')
  store()
  expect(show('2025-03-01', 'page')).toBe('page')
  tick()
  expect(show('2025-03-01', 'page', 'habit')).toBe('page')
  // What was taken back goes once nobody presses.
  expect(show('2025-03-01', 'habit')).toBe('page')
  act(() => jest.advanceTimersByTime(5000))
  expect(page.textContent).toBe('')
  expect(show('2025-03-02')).toBe('')
  tick()
  expect(show('2025-03-02', 'walk')).toBe('')
  act(() => {
    Object.defineProperty(document, 'visibilityState', { configurable: true, value: 'visible' })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  expect(page.textContent).toBe('walk')
  // What was added in a sheet above it shows once that is closed, also where the write is told later. The next tick holds again.
  tick()
  expect(show('2025-03-02', 'walk', 'run')).toBe('walk')
  act(() => release())
  expect(page.textContent).toBe('walk,run')
  store()
  expect(show('2025-03-02', 'walk', 'run', 'swim')).toBe('walk,run,swim')
  act(() => {
    release()
    notePress()
    changed('habit_logs')
    jest.advanceTimersByTime(1000)
  })
  expect(show('2025-03-02', 'walk', 'run', 'swim', 'habit')).toBe('walk,run,swim')
  act(() => root.unmount())
  jest.useRealTimers()
})
