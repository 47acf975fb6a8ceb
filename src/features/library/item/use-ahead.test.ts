/** @jest-environment jsdom */
import { act, createElement } from 'react'
import { useAhead } from './use-ahead'

const { createRoot } = require('react-dom/client')

type Thing = { rating: number; labels: string[] }
type Loaded = { value: Thing; askedAt: number }
let thing: ReturnType<typeof useAhead<Thing>>
function Page(loaded: Loaded) {
  const ahead = useAhead(loaded)
  thing = ahead
  return `${ahead.value?.rating} ${ahead.value?.labels}`
}

test('changes show at once, outlast loads that began before them, and each is taken back alone', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const page = document.createElement('div')
  const root = createRoot(page)
  const load = async (rating: number, askedAt: number) => {
    await act(async () => root.render(createElement(Page, { value: { rating, labels: [] }, askedAt })))
    return page.textContent
  }
  const write = async (show: (now: Thing) => Thing) => {
    let answer = (_done: boolean) => {}
    await act(async () => {
      void thing.whileWriting(show, () => new Promise((done) => (answer = done)))
    })
    return (done: boolean) => act(async () => answer(done))
  }
  await load(1, 0)
  const rated = await write((now) => ({ ...now, rating: 4 }))
  const labelled = await write((now) => ({ ...now, labels: [...now.labels, 'slow'] }))
  expect(page.textContent).toBe('4 slow')
  expect(thing.stored?.rating).toBe(1)
  await rated(true)
  expect(thing.stored?.rating).toBe(4)
  await labelled(false)
  expect(page.textContent).toBe('4 ')
  // Asked before the rating had arrived, and after it.
  expect(await load(1, Date.now() - 5000)).toBe('4 ')
  expect(await load(3, Date.now() + 5000)).toBe('3 ')
  act(() => root.unmount())
})
