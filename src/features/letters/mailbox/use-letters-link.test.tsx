/** @jest-environment jsdom */
import { act, useState } from 'react'
import { type LettersLink, useLettersLink } from './use-letters-link'

const mockScreen = { setParams: (_: LettersLink) => {} }
jest.mock('expo-router', () => ({ useNavigation: () => mockScreen }))
const { createRoot } = require('react-dom/client')

const letter = 'ab'.repeat(16)
const openLink = jest.fn()
let tap = () => {}

function Screen({ isReady }: { isReady: boolean }) {
  const [link, setLink] = useState<LettersLink>({ letter })
  tap = () => setLink({ letter })
  mockScreen.setParams = (params) => setLink((before) => ({ ...before, ...params }))
  const does = { showTab: () => {}, write: () => {}, writeToFuture: null, isWriting: false }
  useLettersLink(link, { uid: 'noor', ...does, openLink: isReady ? openLink : null })
  return null
}

test("a letter's link opens it with every tap, and never by itself", async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const root = createRoot(document.createElement('div'))
  for (const isReady of [false, true, false, true]) await act(async () => root.render(<Screen isReady={isReady} />))
  expect(openLink.mock.calls).toEqual([[letter]])
  await act(async () => tap())
  expect(openLink.mock.calls).toEqual([[letter], [letter]])
})
