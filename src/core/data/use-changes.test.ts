/** @jest-environment jsdom */
import { act, createElement } from 'react'
import { useChanges } from './use-changes'

jest.mock('expo-router', () => ({ useIsFocused: () => true }))
const { createRoot } = require('react-dom/client')

type Person = { name: string; city: string }
let form: ReturnType<typeof useChanges<Person>>
function Form(row: Person) {
  const opened = useChanges('draft:friend', row)
  form = opened
  return `${opened.value.name}, ${opened.value.city}. Elsewhere: ${Object.keys(opened.elsewhere)}`
}

test('a screen shows what is typed over what is loaded, and comes to rest once it is stored', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const page = document.createElement('div')
  const root = createRoot(page)
  const loaded = async (name: string, city: string) => {
    await act(async () => root.render(createElement(Form, { name, city })))
    return page.textContent
  }
  await loaded('Ann', 'Lahore')
  await act(async () => form.change({ name: 'Anna' }))
  expect(await loaded('Ann', 'Multan')).toBe('Anna, Multan. Elsewhere: ')
  expect(await loaded('Annie', 'Multan')).toBe('Anna, Multan. Elsewhere: name')
  await act(async () => form.settle({ name: 'Anna' }))
  await act(async () => void (await form.save(async () => ({ state: 'ready', value: null }))))
  expect(page.textContent).toBe('Anna, Multan. Elsewhere: ')
  expect(await loaded('Anna', 'Multan')).toBe('Anna, Multan. Elsewhere: ')
  expect(await loaded('Annie', 'Multan')).toBe('Annie, Multan. Elsewhere: ')
  act(() => root.unmount())
})

const forms: Record<string, ReturnType<typeof useChanges<{ note: string }>>> = {}
function Note({ at, note }: { at: string; note: string }) {
  forms[at] = useChanges('draft:twice', { note })
  return null
}

test('a page below another one, which still knows an older row, changes nothing that is written above it', async () => {
  const root = createRoot(document.createElement('div'))
  const show = (below: string, above?: string) => {
    const pages = Object.entries({ below, above }).flatMap(([at, note]) => (note === undefined ? [] : { at, note }))
    return act(async () => root.render(pages.map((page) => createElement(Note, { key: page.at, ...page }))))
  }
  await show('Tea')
  await show('Tea', 'Tea')
  await act(async () => forms.above?.change({ note: 'Coffee' }))
  await act(async () => void (await forms.above?.save(async () => ({ state: 'ready', value: null }))))
  await show('Tea', 'Coffee')
  await act(async () => forms.above?.change({ note: 'Coffee, black' }))
  expect([forms.below?.value, forms.below?.elsewhere]).toEqual([{ note: 'Coffee, black' }, {}])
  // Back to the first words.
  await act(async () => forms.above?.change({ note: 'Tea' }))
  expect(forms.above?.changes).toEqual({ note: 'Tea' })
  await show('Tea')
  expect([forms.below?.changes, forms.below?.elsewhere]).toEqual([{ note: 'Tea' }, {}])
  await show('Milk')
  expect(forms.below?.elsewhere).toEqual({ note: 'Milk' })
  act(() => root.unmount())
})
