/** @jest-environment jsdom */
import { act } from 'react'
import { endsPressOver, type Tap, useOwnTaps } from './double-taps'
import { RecycledRow } from './recycled-row'

const { createRoot } = require('react-dom/client')

const control: { press?: (tap: Tap) => void } = {}
const nothing = () => {}
function Control() {
  control.press = useOwnTaps(nothing, (tap: Tap) => tap, {})
  return null
}

test('a message hears nothing of the double tap on what lay over it, and all of those on what it holds', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const root = createRoot(document.createElement('div'))
  const pressIn = async (row: string | null) => {
    const shown = (
      <RecycledRow value={row}>
        <Control />
      </RecycledRow>
    )
    await act(async () => root.render(shown))
    control.press?.({ x: 200, y: 600, at: 0 })
  }
  await pressIn(null)
  expect([endsPressOver('photo', 205, 604), endsPressOver('photo', 205, 300)]).toEqual([true, false])
  await pressIn('photo')
  expect(endsPressOver('photo', 205, 604)).toBe(false)
  act(() => root.unmount())
})
