/** @jest-environment jsdom */
import { act, createElement } from 'react'

const mockScreen = { isFocused: () => true }
jest.mock('expo-router', () => ({ useNavigation: () => mockScreen }))
jest.mock('@/core/use-visit', () => ({ useVisit: () => undefined }))

const { createRoot } = require('react-dom/client')
// What draws the notes asks for both as soon as it is read, and jsdom has neither.
Object.assign(window, { matchMedia: () => ({ matches: false }) })
Object.assign(document, { adoptedStyleSheets: [] })
const { toast } = require('../motion/toast') as typeof import('../motion/toast')
const { useAction } = require('./use-action') as typeof import('./use-action')
const { useLeftNote } = require('./use-left-note') as typeof import('./use-left-note')

let action: ReturnType<typeof useAction>
let noteIfLeft: ReturnType<typeof useLeftNote>
function Page() {
  action = useAction()
  noteIfLeft = useLeftNote()
  return ['name', 'search'].map((id) => createElement('input', { key: id, id }))
}

test.each([
  ['nobody writes', null, null, true],
  ['the form is still in hand', 'name', 'name', true],
  ['somebody put the keyboard away', 'name', null, true],
  ['somebody began to write', null, 'search', false],
  ['somebody went on to another field', 'name', 'search', false],
])('what a press opens comes unless the person writes elsewhere by then: %s', async (_, before, after, opens) => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const page = document.body.appendChild(document.createElement('div'))
  const root = createRoot(page)
  act(() => root.render(createElement(Page)))
  const writeIn = (id: string | null) => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    page.querySelector<HTMLElement>(`#${id}`)?.focus()
  }
  let answer = () => {}
  const saved = new Promise<boolean>((done) => {
    answer = () => done(true)
  })
  const open = jest.fn()
  writeIn(before)
  let ended: Promise<boolean> = saved
  act(() => {
    ended = action.run('join', () => saved, { open })
  })
  writeIn(after)
  await act(async () => {
    answer()
    await ended
  })
  expect(open).toHaveBeenCalledTimes(opens ? 1 : 0)
  act(() => root.unmount())
  page.remove()
})

test.each([
  ['who pressed', false, 2],
  ['somebody else, at the sign-in page', true, 0],
])('what fails once its page was left is told to nobody but its person: %s', async (_, hasLeft, notes) => {
  const note = jest.spyOn(toast, 'show').mockReturnValue(undefined as never)
  note.mockClear()
  const root = createRoot(document.createElement('div'))
  act(() => root.render(createElement(Page)))
  await act(async () => {
    await action.run('add', async () => {
      root.unmount()
      if (hasLeft) toast.leave()
      return false
    })
  })
  noteIfLeft('Not saved.')
  expect(note).toHaveBeenCalledTimes(notes)
})
