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
