/** @jest-environment jsdom */
import { Activity, act } from 'react'
import { useDraft } from './use-draft'

jest.mock('expo-router', () => ({ useIsFocused: () => true }))
const { createRoot } = require('react-dom/client')

const forms: Record<string, ReturnType<typeof useDraft<{ title: string }>>> = {}
function Form({ at, known }: { at: string; known: string }) {
  forms[at] = useDraft('draft:twice', { title: known })
  return `${at}: ${forms[at].value.title}. `
}

test('a form that is opened once more above itself is one and the same, until its last screen is left', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const page = document.createElement('div')
  const root = createRoot(page)
  /** The last one lies over all others, which rest. */
  const show = async (...screens: [at: string, known: string][]) => {
    const shown = screens.map(([at, known], place) => (
      <Activity key={at} mode={place === screens.length - 1 ? 'visible' : 'hidden'}>
        <Form at={at} known={known} />
      </Activity>
    ))
    await act(async () => root.render(shown))
    return page.textContent
  }
  await show(['below', ''])
  await act(async () => forms.below?.change({ title: 'Half' }))
  expect(await show(['below', ''], ['above', ''])).toBe('above: Half. ')
  await act(async () => forms.above?.change({ title: 'Half and whole' }))
  expect(await show(['below', ''])).toBe('below: Half and whole. ')

  // Pressed on both screens, it is sent once.
  await show(['below', ''], ['above', ''])
  const { promise, resolve } = Promise.withResolvers<{ ok: true }>()
  const write = jest.fn(() => promise)
  const answers = await act(async () => {
    const pressed = [forms.below?.save(write), forms.above?.save(write)]
    resolve({ ok: true })
    return Promise.all(pressed)
  })
  expect([answers, write.mock.calls.length]).toEqual([[{ ok: true }, { ok: true }], 1])
  expect(page.textContent).toBe('above: . ')

  // What it begins with may be stored otherwise by now.
  expect(await show(['below', ''], ['later', 'Stored'])).toBe('later: Stored. ')
  await act(async () => forms.later?.change({ title: 'Typed' }))
  expect(await show(['below', ''], ['last', 'Stored since'])).toBe('last: Typed. ')

  // Left on its way and opened anew, it is the same one: other words would cross the first.
  const slow = Promise.withResolvers<{ ok: true }>()
  let sent: unknown
  await act(async () => {
    sent = forms.last?.save(() => slow.promise)
  })
  await act(async () => root.render([]))
  expect(await show(['again', ''])).toBe('again: Typed. ')
  expect(forms.again?.saving).toBe(true)
  await act(async () => {
    slow.resolve({ ok: true })
    await sent
  })
  expect(page.textContent).not.toContain('Typed')
  act(() => root.unmount())
})
